#pragma once

#include "content/Translated.h"
#include "story/model/OrderedImagePath.h"

namespace Code {

// What the content server tells of outfits, packs, their sale and the fortune wheel. Where there are `files`, the
// single `file` doesn't count.

struct CostumeDto
{
    int outfit_id = 0;
    QString file{};
    std::vector<OrderedImagePathDto> files{};
};
BOOST_DESCRIBE_STRUCT(CostumeDto, (), (outfit_id, file, files))

struct HairstyleDto
{
    int hair_id = 0;
    QString file{};
    std::vector<OrderedImagePathDto> files{};
};
BOOST_DESCRIBE_STRUCT(HairstyleDto, (), (hair_id, file, files))

struct WardrobeAccessoryDto
{
    int accessory_id = 0;
    std::vector<OrderedImagePathDto> files{};
};
BOOST_DESCRIBE_STRUCT(WardrobeAccessoryDto, (), (accessory_id, files))

struct WardrobeEntityDto
{
    static constexpr std::array Needed{"id"};
    int id = 0;
    int story = 0;
    std::optional<int> chapter{};
    int character = 0;
    bool main = false;
    QString name{};
    std::optional<WardrobeAccessoryDto> wardrobe_accessory{};
    std::vector<WardrobeAccessoryDto> wardrobe_accessories{}; // the first one counts where the above is missing
    std::optional<CostumeDto> costume{};
    std::vector<HairstyleDto> hairstyles{}; // the first one counts
    std::optional<int> wardrobe_makeup{};
    QString face_file{};
    std::vector<OrderedImagePathDto> face_files{};
    QString body_file{};
    std::vector<OrderedImagePathDto> body_files{};
    QString character_name{};

    // With content from bundles: the address of the record that names the pictures, in place of the files.
    QString Published{};
};
BOOST_DESCRIBE_STRUCT(WardrobeEntityDto, (),
    (id, story, chapter, character, main, name, wardrobe_accessory, wardrobe_accessories, costume, hairstyles,
        wardrobe_makeup, face_file, face_files, body_file, body_files, character_name))
template <>
inline constexpr auto OfLanguage<WardrobeEntityDto> =
    std::tuple{&WardrobeEntityDto::name, &WardrobeEntityDto::character_name};

struct PackWardrobeEntityDto
{
    static constexpr std::array Needed{"id"};
    int id = 0;
    QString name{};
    QString icon_file{};
    QString icon_wardrobe_file{};
};
BOOST_DESCRIBE_STRUCT(PackWardrobeEntityDto, (), (id, name, icon_file, icon_wardrobe_file))
template <>
inline constexpr auto OfLanguage<PackWardrobeEntityDto> = std::tuple{&PackWardrobeEntityDto::name};

enum class WardrobePackType
{
    None = 0,
    Entity = 1,
    Pack = 2
};

struct ShopWardrobeEntityDto
{
    static constexpr std::array Needed{"id|pack"};
    bool IsOnSale() const { return is_visible_in_shop || is_visible_to_all || is_visible_to_subscribers; }

    int id = 0; // the outfit's, unless it is a pack
    int price = 0;
    bool is_visible_in_shop = false;
    bool is_visible_to_all = false;
    bool is_visible_to_subscribers = false;
    bool is_visible_in_new = false;
    int order = 0;
    int pack = 0;
    WardrobePackType pack_type = WardrobePackType::None;
    std::vector<int> pack_items{};
};
BOOST_DESCRIBE_STRUCT(ShopWardrobeEntityDto, (),
    (id, price, is_visible_in_shop, is_visible_to_all, is_visible_to_subscribers, is_visible_in_new, order, pack,
        pack_type, pack_items))

struct WheelBoxDto
{
    struct Item
    {
        int id = 0; // an outfit's
        int drop_chance = 0;
    };
    int id = 0;
    QString img{};
    std::vector<Item> items{};
};
BOOST_DESCRIBE_STRUCT(WheelBoxDto::Item, (), (id, drop_chance))
BOOST_DESCRIBE_STRUCT(WheelBoxDto, (), (id, img, items))

} // namespace Code
