#pragma once

#include "outfits/OutfitRecords.h"
#include "story/model/CharacterOutfitModel.h"

#include <algorithm>

namespace Code {

// A piece of a story's own wardrobe. Outfits consist of such pieces.
struct ClothesDto
{
    static constexpr std::array Needed{"id"};
    int id = 0;
    int character = 0; // 0: anybody's
    bool main = false; // people begin in this piece; it may have no picture, such as no jewels
    QString sprite{};
    std::vector<OrderedImagePathDto> sprites{};
};
BOOST_DESCRIBE_STRUCT(ClothesDto, (), (id, character, main, sprite, sprites))

inline const WardrobeAccessoryDto* AccessoryOf(const WardrobeEntityDto& record)
{
    if (record.wardrobe_accessory)
        return &*record.wardrobe_accessory;
    return record.wardrobe_accessories.empty() ? nullptr : &record.wardrobe_accessories.front();
}

// All but its pictures and its sale.
inline CharacterOutfitModel OutfitOf(const WardrobeEntityDto& record)
{
    CharacterOutfitModel outfit;
    outfit.Id = record.id;
    outfit.StoryId = record.story;
    outfit.ChapterId = record.chapter.value_or(0);
    outfit.CharacterId = record.character;
    outfit.IsMain = record.main;
    outfit.EntityName = record.name;
    outfit.CharacterName = record.character_name;
    outfit.OutfitId = record.costume ? record.costume->outfit_id : 0;
    outfit.HairId = record.hairstyles.empty() ? 0 : record.hairstyles.front().hair_id;
    outfit.MakeupId = record.wardrobe_makeup.value_or(0);
    if (const auto* accessory = AccessoryOf(record))
        outfit.AccessoryId = accessory->accessory_id;
    return outfit;
}

struct OutfitPiece
{
    const char* Table; // of the story's wardrobe
    int CharacterOutfitModel::* Id;
    bool HasPicture = true;
};
inline constexpr std::array OutfitPieces{
    OutfitPiece{"outfits", &CharacterOutfitModel::OutfitId}, OutfitPiece{"Hairstyles", &CharacterOutfitModel::HairId},
    OutfitPiece{"Accessories", &CharacterOutfitModel::AccessoryId},
    OutfitPiece{"Makeups", &CharacterOutfitModel::MakeupId, false}, // it chooses among the faces
};

// The piece that is put on for this part of the outfit; null when the story hasn't got it, or when it can't be seen.
// `clothes` are the whole table.
inline const ClothesDto* FindWorn(
    const OutfitPiece& piece, const CharacterOutfitModel& outfit, const std::vector<ClothesDto>& clothes)
{
    const auto isNamed = [](const OrderedImagePathDto& image) { return !image.sprite.isEmpty(); };
    const auto found = std::ranges::find_if(clothes, [&](const ClothesDto& one) {
        return one.id == outfit.*piece.Id && (one.character == 0 || one.character == outfit.CharacterId) &&
               (!piece.HasPicture || one.main || !one.sprite.isEmpty() || std::ranges::any_of(one.sprites, isNamed));
    });
    return found == clothes.end() ? nullptr : &*found;
}

} // namespace Code
