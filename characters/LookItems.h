#pragma once

#include "characters/BaseWardrobeItemModel.h"
#include "platform/Json.h"
#include "story/model/OrderedImagePath.h"

namespace Code {

// What characters are put together from: the records as the content server sends them, and what the game makes of them.
// The images of a model can be loaded from their paths.

struct BasePartCharacterData
{
    int id = 0;
    QString name;
    int price = 0;
    bool excluded = false;
    bool is_canonical = false;
    int character = 0;
    std::vector<ConditionDto> conditions;
    int characterId = 0;
    QString characterName;
    int characterPoints = 0;
};
BOOST_DESCRIBE_STRUCT(BasePartCharacterData, (),
    (id, name, price, excluded, is_canonical, character, conditions, characterId, characterName, characterPoints))

// A costume in a story whose people are whole pictures: one for each emotion.
struct CostumeData
{
    int emotion = 0;
    QString sprite;
};
BOOST_DESCRIBE_STRUCT(CostumeData, (), (emotion, sprite))

struct CostumesDto : BasePartCharacterData
{
    std::optional<std::vector<CostumeData>> sprites;
    bool main = false;
};
BOOST_DESCRIBE_STRUCT(CostumesDto, (BasePartCharacterData), (sprites, main))

// A costume or a hairstyle where people are drawn in layers.
struct CompositePartCharacterDto : BasePartCharacterData
{
    QString sprite; // when there are no sprites
    std::vector<OrderedImagePathDto> sprites;
    bool main = false;
};
BOOST_DESCRIBE_STRUCT(CompositePartCharacterDto, (BasePartCharacterData), (sprite, sprites, main))

struct HairStylesDto : CompositePartCharacterDto
{
};
BOOST_DESCRIBE_STRUCT(HairStylesDto, (CompositePartCharacterDto), ())

struct MakeupDto
{
    int id = 0;
    QString name;
    int character = 0;
    int price = 0;
    int currency = 0;
    bool excluded = false;
    bool main = false;
    std::vector<ConditionDto> conditions;
};
BOOST_DESCRIBE_STRUCT(MakeupDto, (), (id, name, character, price, currency, excluded, main, conditions))

struct EmotionDto
{
    int id = 0;
    QString sprite;
    std::vector<OrderedImagePathDto> sprites;
    bool main = false;
    int emotion = 0;
    int character = 0;
    std::optional<int> makeup;
};
BOOST_DESCRIBE_STRUCT(EmotionDto, (), (id, sprite, sprites, main, emotion, character, makeup))

struct BodyDto
{
    int id = 0;
    bool main = false;
    QString sprite;
    std::vector<OrderedImagePathDto> sprites;
    int character = 0;
    int body_variant = 0;
};
BOOST_DESCRIBE_STRUCT(BodyDto, (), (id, main, sprite, sprites, character, body_variant))

struct AppearanceDto
{
    int id = 0;
    QString name;
    bool main = false;
    bool is_hidden = false;
    bool is_canonical = false;
    std::vector<int> face;
    std::vector<int> body;
    bool has_stat = false;
    std::optional<int> stat_id;
    QString stat_name;
    int stat_value = 0;
};
BOOST_DESCRIBE_STRUCT(
    AppearanceDto, (), (id, name, main, is_hidden, is_canonical, face, body, has_stat, stat_id, stat_name, stat_value))

struct AccessoryDto
{
    int id = 0;
    QString name;
    int price = 0;
    bool excluded = false;
    bool is_canonical = false;
    int character = 0;
    std::vector<ConditionDto> conditions;
    std::vector<OrderedImagePathDto> sprites;
    bool main = false;
};
BOOST_DESCRIBE_STRUCT(AccessoryDto, (), (id, name, price, excluded, is_canonical, character, conditions, sprites, main))

struct BaseCostumeModel : BaseWardrobeItemModel
{
    // Buying it brings the player these points with that character; 0 for nobody.
    int CharacterId = 0;
    int CharacterPoints = 0;
    QString CharacterName;
};

struct PartCostumeModel
{
    int emotion = 0;
    QString imagePath;
};

struct CostumesModel : BaseCostumeModel
{
    std::vector<PartCostumeModel> sprites;
    bool Main = false; // worn when nothing is saved; so in all kinds
};

struct CompositeCostumeModel : BaseCostumeModel
{
    std::vector<OrderedImagePath> images;
    bool main = false;
};

// Wearing it chooses among the faces.
struct MakeupModel : BaseWardrobeItemModel
{
    bool IsMain = false;
};

struct EmotionModel
{
    int id = 0;
    QString imagePath; // only for favourites from bundles
    std::vector<OrderedImagePath> images;
    bool main = false;
    int emotion = 0; // the expression, which several faces can share
    int character = 0;
    std::optional<int> makeupId; // the makeup that it belongs to
};
BOOST_DESCRIBE_STRUCT(EmotionModel, (), (id, imagePath, images, main, emotion, character, makeupId))

struct BodyModel
{
    int id = 0;
    bool main = false;
    QString imagePath; // only for favourites from bundles
    std::vector<OrderedImagePath> images;
    int character = 0;
    int variant = 0;
};
BOOST_DESCRIBE_STRUCT(BodyModel, (), (id, main, imagePath, images, character, variant))

struct AppearanceStat
{
    int Id = 0;
    QString Name;
    int Value = 0;
};

// The faces and bodies that go together.
struct AppearanceModel : BaseWardrobeItemModel
{
    bool Main = false;
    std::vector<int> FaceList;
    std::vector<int> BodyList;
    std::optional<AppearanceStat> Stat; // the relation that choosing it sets
};

struct AccessoryModel : BaseWardrobeItemModel
{
    std::vector<OrderedImagePath> Images;
    bool Main = false;
};

} // namespace Code
