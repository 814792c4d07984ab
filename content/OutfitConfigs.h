/*
 * Plain records that carry no logic beyond choosing a text by language through ValueIn. Their
 * fields are also listed for Boost.Describe, which makes them visible to code that goes through
 * members by name.
 */
#pragma once

#include "content/LocalizedFields.h"
#include "story/model/OrderedImagePath.h"

#include <optional>

namespace Code {

// Outfits and packs in the bundle catalogue, with texts in every language and the addresses of their pictures.

struct OutfitPartConfig
{
    int Id = 0; // of the costume, the hairstyle or the accessory
    std::vector<OrderedImagePathDto> OrderedAssets{};
};
// A new field has to be added here, too, or reflection passes over it.
BOOST_DESCRIBE_STRUCT(OutfitPartConfig, (), (Id, OrderedAssets))

struct OutfitSetConfig
{
    // For "de" the entries "de", "en" and "ru" are tried in turn, and blank ones are passed over.
    // Empty when none has a text.
    QString GetOutfitName(const QString& locale) const { return ValueIn(OutfitNames, locale); }
    QString GetCharacterName(const QString& locale) const { return ValueIn(CharacterNames, locale); }

    int Id = 0;
    bool IsMain = false;
    int StoryId = 0;
    int ChapterId = 0;
    int CharacterId = 0;
    int MakeupId = 0;
    std::vector<OrderedImagePathDto> FacesOrderedAssets{};
    std::vector<OrderedImagePathDto> BodiesOrderedAssets{};
    // At most one costume, and perhaps none, while hairstyles and accessories are lists.
    std::optional<OutfitPartConfig> CostumeData{};
    std::vector<OutfitPartConfig> HairstylesData{};
    std::vector<OutfitPartConfig> AccessoriesData{};
    std::vector<LocalizedFieldString> OutfitNames{};
    std::vector<LocalizedFieldString> CharacterNames{};
};
BOOST_DESCRIBE_STRUCT(OutfitSetConfig, (),
    (Id, IsMain, StoryId, ChapterId, CharacterId, MakeupId, FacesOrderedAssets, BodiesOrderedAssets, CostumeData,
        HairstylesData, AccessoriesData, OutfitNames, CharacterNames))

struct OutfitPackConfig
{
    QString GetPackName(const QString& locale) const { return ValueIn(PackNames, locale); }

    int Id = 0;
    QString IconAssetAddress{};
    QString PreviewAssetAddress{};
    std::vector<LocalizedFieldString> PackNames{};
};
BOOST_DESCRIBE_STRUCT(OutfitPackConfig, (), (Id, IconAssetAddress, PreviewAssetAddress, PackNames))

} // namespace Code
