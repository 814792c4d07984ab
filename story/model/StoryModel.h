/*
 * Holds the two shapes of a story: the records with the server's field names, described for
 * reflection, and the models that the rest of the game reads. A stat goes the same way, from
 * StatDto or from bundle data to StatModel. Models are shared by pointer in a Stories list, so a
 * story is completed by putting another model in its place.
 */
#pragma once

#include "story/model/LayerTree.h"
#include "story/model/Models.h"

namespace Code {

// Named only through a reference or a shared pointer here, so their header isn't needed. Code that
// looks inside a card config has to include it.
struct StoryCardConfig;
struct StatData;

// Any number of the server's is taken over, also one that has no name here.
enum class StoryStatusEnum
{
    // Zero is a real status: a value-initialised one reads as Soon, not as None.
    Soon = 0,
    New = 1,
    InProgress = 2,
    Finish = 3,
    None = 4
};

struct StatDto
{
    int id = 0;
    QString name{};
    int order = 0;
    int character = 0;
    QString file{};
    bool is_non_negative = false;
    bool is_persistent = false;
};
// Reflection sees just the members listed here, under these names. A field added to the struct but
// not to this list stays invisible to code that walks the description.
BOOST_DESCRIBE_STRUCT(StatDto, (), (id, name, order, character, file, is_non_negative, is_persistent))

struct StoryDto
{
    int id = 0;
    int order = 0;
    bool enabled = false;
    QString name{};
    QString banner{};
    QString banner_low{};
    QString end_banner{};
    QString title_banner{};
    QString title_banner_low{};
    QString description{};
    bool can_change_hero_name = false;
    bool new_wardrobe = false;
    bool has_choice_appearance = false;
    bool supports_favourite_wardrobe = false;
    bool is_custom_ui = false;
    int ui_source_story_id = 0;
    bool migrated_from_legacy_height = false;
    std::vector<QString> main_tags{};
    std::vector<QString> card_tags{};
    bool finished = false;
    bool supports_glossary = false;
    bool supports_accessories = false;
    bool supports_makeup = false;
    bool is_special = false;
    // A plain number, so that a value unknown to StoryStatusEnum still fits. Empty means that no
    // status is given, which differs from 0, the number of Soon.
    std::optional<int> status{};
    bool is_fresh = false;
    // No list and an empty list are different things here, and StoryModel::stats can keep them
    // apart too.
    std::optional<std::vector<StatDto>> stats{};
    QString wardrobe_music{};
    QString wardrobe_background{};
    std::vector<SlideBackgroundConditionDto> backgrounds_conditions{};
    std::vector<SlideNodeDto> background_node{};
};
// As with StatDto, a new field must be added here as well. The nested records in stats have a
// description of their own.
BOOST_DESCRIBE_STRUCT(StoryDto, (),
    (id, order, enabled, name, banner, banner_low, end_banner, title_banner, title_banner_low, description,
        can_change_hero_name, new_wardrobe, has_choice_appearance, supports_favourite_wardrobe, is_custom_ui,
        ui_source_story_id, migrated_from_legacy_height, main_tags, card_tags, finished, supports_glossary,
        supports_accessories, supports_makeup, is_special, status, is_fresh, stats, wardrobe_music, wardrobe_background,
        backgrounds_conditions, background_node))

// A relation meter of a story; its value is the player's points with the character.
class StatModel
{
public:
    // Gives a stat with zero ids and no names, for which GetName returns an empty text.
    StatModel() = default;
    StatModel(const StatDto& dto, const QString& imagePath);
    explicit StatModel(const StatData& data);

    // The stat's own name, else the one in the given language, else an empty text.
    QString GetName(const QString& locale) const;

    int Id = 0;
    int Order = 0;
    int Character = 0;
    bool IsNotNegative = false;
    bool IsPersistent = false;
    QString ImagePath;

private:
    // Set only from a server record, and it wins over the names below whenever it isn't empty.
    QString _name;
    // Locale to name, filled only from bundle data.
    OrderedMap<QString, QString> _localizedNames;
};

// A story of the catalogue. (SaverSystem::StoryModel is what a save slot holds of it.)
struct StoryModel
{
    int id = 0;
    bool isEnabled = false;
    QString name;
    QString bannerPath;
    QString endBannerPath;
    QString titleBannerPath;
    QString description;
    bool canChangeHeroName = false;
    bool isCompositeWardrobe = false;
    bool hasChoiceAppearance = false;
    bool supportsCharactersWardrobe = false;
    bool isCustomUI = false;
    bool supportsGlossary = false;
    bool supportsAccessories = false;
    bool supportsMakeup = false;
    bool isSpecial = false;
    int customUiSourceStoryId = 0;
    bool migratedFromLegacyHeight = false;
    std::vector<QString> mainTags;
    std::vector<QString> cardTags;
    std::optional<StoryStatusEnum> status;
    bool isFresh = false;
    std::optional<std::vector<StatModel>> stats;
    QString wardrobeBackground;
    std::vector<SlideGroupModel> wardrobeBackgroundNodes;
    QString wardrobeMusic;
    // Also the mark of a complete story: StoriesModelsStorage::GetWhole returns a story that has
    // it at once, and replaces only those that don't.
    Shared<StoryCardConfig> CardConfig; // with content in bundles
};
using Stories = std::vector<Shared<StoryModel>>;

} // namespace Code
