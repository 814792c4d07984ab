#pragma once

#include "content/StoryCardConfig.h"
#include "story/model/OrderedImagePath.h"

namespace Code {

// Outfits and packs in the bundle catalogue, with texts in every language and the addresses of their pictures.

struct OutfitPartConfig
{
    int Id = 0; // of the costume, the hairstyle or the accessory
    std::vector<OrderedImagePathDto> OrderedAssets{};
};

struct OutfitSetConfig
{
    QString GetOutfitName(const QString& locale) const { return TextIn(OutfitNames, locale); }
    QString GetCharacterName(const QString& locale) const { return TextIn(CharacterNames, locale); }

    int Id = 0;
    bool IsMain = false;
    int StoryId = 0;
    int ChapterId = 0;
    int CharacterId = 0;
    int MakeupId = 0;
    std::vector<OrderedImagePathDto> FacesOrderedAssets{};
    std::vector<OrderedImagePathDto> BodiesOrderedAssets{};
    std::optional<OutfitPartConfig> CostumeData{};
    std::vector<OutfitPartConfig> HairstylesData{};
    std::vector<OutfitPartConfig> AccessoriesData{};
    std::vector<LocalizedFieldString> OutfitNames{};
    std::vector<LocalizedFieldString> CharacterNames{};
};

struct OutfitPackConfig
{
    QString GetPackName(const QString& locale) const { return TextIn(PackNames, locale); }

    int Id = 0;
    QString IconAssetAddress{};
    QString PreviewAssetAddress{};
    std::vector<LocalizedFieldString> PackNames{};
};

} // namespace Code
