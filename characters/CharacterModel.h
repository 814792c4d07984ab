#pragma once

#include "characters/LookItems.h"
#include "story/model/LayerTree.h"
#include "story/model/Models.h"

namespace Code {

struct CharacterWardrobeAppearanceRelationDto
{
    int character_id = 0;
    QString character_name;
    int points = 0;
};
BOOST_DESCRIBE_STRUCT(CharacterWardrobeAppearanceRelationDto, (), (character_id, character_name, points))

struct CharacterWardrobeAppearanceDto
{
    int appearance = 0;
    CharacterWardrobeAppearanceRelationDto character_relation;
};
BOOST_DESCRIBE_STRUCT(CharacterWardrobeAppearanceDto, (), (appearance, character_relation))

// A character of a story as the content server sends it. The maps go from the id of a look item to its own.
struct CharacterDto
{
    int id = 0;
    QString name;
    bool main = false;
    bool composite = false;
    bool supports_wardrobe = false;
    QString height;
    std::vector<int> bodies, faces, costumes, hairstyles;
    std::vector<QString> sprites;
    QString icon_path;
    int default_appearance = 0;
    std::vector<CharacterWardrobeAppearanceDto> wardrobe_appearances;
    std::vector<ConditionsForAppearanceDto> appearance_conditions;
    std::vector<ConditionsForBodyVariantDto> body_type_conditions;
    bool exclude_from_favorites_list = false;
    float text_box_height = 0;
    float top_boundary = 0, bottom_boundary = 0;
    float offset_x = 0, offset_y = 0;
    OrderedMap<int, std::vector<SlideNodeDto>> torso_node, face_node, outfit_node, hair_node, accessory_node;
    OrderedMap<int, std::vector<ConditionDto>> torso_root_conditions, face_root_conditions, hair_root_conditions,
        outfit_root_conditions, accessory_root_conditions;
};
BOOST_DESCRIBE_STRUCT(CharacterDto, (),
    (id, name, main, composite, supports_wardrobe, height, bodies, faces, costumes, hairstyles, sprites, icon_path,
        default_appearance, wardrobe_appearances, appearance_conditions, body_type_conditions,
        exclude_from_favorites_list, text_box_height, top_boundary, bottom_boundary, offset_x, offset_y, torso_node,
        face_node, outfit_node, hair_node, accessory_node, torso_root_conditions, face_root_conditions,
        hair_root_conditions, outfit_root_conditions, accessory_root_conditions))

// Choosing an appearance in the wardrobe can change the points with somebody.
struct CharacterWardrobeAppearanceRelationModel
{
    int CharacterId = 0;
    QString CharacterName;
    int Points = 0;
};
struct CharacterWardrobeAppearanceModel
{
    int AppearanceId = 0;
    CharacterWardrobeAppearanceRelationModel CharacterRelation;
};

struct CharacterModel
{
    // Overlays are drawn over a look item where their conditions hold. An item that has overlays shows its own images
    // only while all of its root conditions hold.
    using Groups = OrderedMap<int, std::vector<SlideGroupModel>>;
    using RootConditions = OrderedMap<int, std::vector<ConditionModel>>;

    int Id = 0;
    QString Name;
    bool Main = false; // the hero
    bool Composite = false;
    bool SupportsWardrobe = false;
    QString Height; // "short", "normal", "tall" or empty
    std::vector<int> Bodies, Faces, Costumes, Hairstyles;
    std::vector<QString> Sprites;
    QString IconPath;
    int DefaultAppearance = 0; // 0: none
    std::vector<CharacterWardrobeAppearanceModel> WardrobeAppearances;
    std::vector<ConditionsForAppearanceModel> ConditionsForAppearances;
    std::vector<ConditionsForBodyVariantModel> ConditionsForBodyVariants;
    bool ExcludeFromFavoritesList = false;
    float TextBoxHeight = 0;
    // Where the person stands, in fractions of the stage; only when TopBoundary is above 0.
    float TopBoundary = 0, BottomBoundary = 0;
    float OffsetX = 0, OffsetY = 0;
    Groups TorsoGroup, FaceGroup, CostumeGroup, HairGroup, AccessoryGroup;
    RootConditions TorsoRootConditions, FaceRootConditions, HairRootConditions, OutfitRootConditions,
        AccessoryRootConditions;
};

// Everything that one character of the current story can look like. The last four are absent where the story doesn't
// have them.
struct CompositeCharacterRelatedModels
{
    Shared<CharacterModel> Character;
    std::vector<Shared<BodyModel>> Bodies;
    std::vector<Shared<EmotionModel>> Faces;
    std::vector<Shared<CompositeCostumeModel>> Costumes;
    std::vector<Shared<CompositeCostumeModel>> HairStyles;
    Models<AccessoryModel> Accessories;
    Models<MakeupModel> MakeupModels;
    Models<AppearanceModel> AllAppearances;      // reduced to this character's faces and bodies
    Models<AppearanceModel> WardrobeAppearances; // those that the wardrobe offers
};

// Faces and bodies from other chapters, of somebody whom the player can dress.
struct FavoriteWardrobeModel
{
    int CharacterId = 0;
    std::vector<Shared<BodyModel>> BodyModels;
    std::vector<Shared<EmotionModel>> EmotionModels;
};

} // namespace Code
