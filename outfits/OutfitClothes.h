#pragma once

#include "outfits/OutfitRecords.h"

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

// The ids of what an outfit consists of; 0 for none.
inline int CostumeIdOf(const WardrobeEntityDto& outfit)
{
    return outfit.costume ? outfit.costume->outfit_id : 0;
}
inline int HairstyleIdOf(const WardrobeEntityDto& outfit)
{
    return outfit.hairstyles.empty() ? 0 : outfit.hairstyles.front().hair_id;
}
inline int AccessoryIdOf(const WardrobeEntityDto& outfit)
{
    if (outfit.wardrobe_accessory)
        return outfit.wardrobe_accessory->accessory_id;
    return outfit.wardrobe_accessories.empty() ? 0 : outfit.wardrobe_accessories.front().accessory_id;
}
inline int MakeupIdOf(const WardrobeEntityDto& outfit)
{
    return outfit.wardrobe_makeup.value_or(0);
}

struct OutfitPiece
{
    const char* Table; // of the story's wardrobe
    int (*IdIn)(const WardrobeEntityDto& outfit);
    bool HasPicture = true;
};
inline constexpr std::array OutfitPieces{
    OutfitPiece{"outfits", CostumeIdOf}, OutfitPiece{"Hairstyles", HairstyleIdOf},
    OutfitPiece{"Accessories", AccessoryIdOf}, OutfitPiece{"Makeups", MakeupIdOf, false}, // it chooses among the faces
};

// The piece that is put on for this part of the outfit; null when the story hasn't got it, or when it can't be seen.
// `clothes` are the whole table.
inline const ClothesDto* FindWorn(
    const OutfitPiece& piece, const WardrobeEntityDto& outfit, const std::vector<ClothesDto>& clothes)
{
    const auto isNamed = [](const OrderedImagePathDto& image) { return !image.sprite.isEmpty(); };
    const auto found = std::ranges::find_if(clothes, [&](const ClothesDto& one) {
        return one.id == piece.IdIn(outfit) && (one.character == 0 || one.character == outfit.character) &&
               (!piece.HasPicture || one.main || !one.sprite.isEmpty() || std::ranges::any_of(one.sprites, isNamed));
    });
    return found == clothes.end() ? nullptr : &*found;
}

} // namespace Code
