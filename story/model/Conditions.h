/*
 * Defines the conditions by which the content reacts to a reader's relations and clothes, first as
 * records, then as models. The records mirror the delivered fields and are described to Boost for
 * generic code; a model is built from its record once, with the operation word already parsed.
 * Tests on points go through IsPassCondition, which is given the current values and looks nothing
 * up. Backgrounds, appearances and body variants carry a list of such conditions, and how their
 * results are combined is up to the owner.
 */
#pragma once

#include <QString>

#include <boost/describe.hpp>

#include <optional>
#include <vector>

namespace Code {

// Conditions of the content: relation points against a threshold, and what people wear. The models only compare values
// that are handed to them; whoever owns a condition looks the values up.
enum class ConditionOperation
{
    // Stands for a missing or unknown word as well. The slide conditions that have IsGreater then
    // go by that; the others fail.
    None,
    GreaterThan,
    LessThan,
    GreaterThanOrEqualTo,
    LessThanOrEqualTo,
    EqualTo,
    NotEqualTo
};

namespace ConditionOperationUtils {
// Knows gt, lt, ge, le, eq and neq; anything else becomes None without an error.
ConditionOperation ParseToEnum(const QString& condition);
// None never holds.
bool Holds(ConditionOperation operation, int left, int right);
} // namespace ConditionOperationUtils

// The basic record: one person, an operation word and a threshold. Backgrounds, appearances and
// body variants below reuse it in their lists.
struct ConditionDto
{
    int charId = 0;
    QString charName{};
    QString operation{};
    int points = 0;
};
// The names listed here are what generic code sees, so renaming a member changes the name under
// which its value is looked for.
BOOST_DESCRIBE_STRUCT(ConditionDto, (), (charId, charName, operation, points))

struct SlideConditionDto
{
    int charId = 0;
    QString charName{};
    bool isGreater = false;
    QString operation{};
    int points = 0;
    std::vector<int> costumes{}, hairstyles{}, appearances{}, accessories{}, makeups{};
    // Here 0 means that there is no such character, whereas the wardrobe condition below uses an
    // optional for it.
    int favourite_id = 0;
    std::vector<int> favourite_costumes{}, favourite_hairstyles{}, favourite_accessories{}, favourite_makeup{};
};
BOOST_DESCRIBE_STRUCT(SlideConditionDto, (),
    (charId, charName, isGreater, operation, points, costumes, hairstyles, appearances, accessories, makeups,
        favourite_id, favourite_costumes, favourite_hairstyles, favourite_accessories, favourite_makeup))

struct SlideConditionTwoRelationsDto
{
    int charId = 0;
    QString charName{};
    bool isGreater = false;
    QString operation{};
    int charId_two = 0;
    QString charName_two{};
};
BOOST_DESCRIBE_STRUCT(
    SlideConditionTwoRelationsDto, (), (charId, charName, isGreater, operation, charId_two, charName_two))

struct SlideOtherStoryConditionDto
{
    int story_id = 0;
    int charId = 0;
    QString charName{};
    QString operation{};
    int points = 0;
};
BOOST_DESCRIBE_STRUCT(SlideOtherStoryConditionDto, (), (story_id, charId, charName, operation, points))

struct SlideBackgroundConditionDto
{
    QString background{};
    std::vector<ConditionDto> conditions{};
};
BOOST_DESCRIBE_STRUCT(SlideBackgroundConditionDto, (), (background, conditions))

struct ConditionsForAppearanceDto
{
    int appearance = 0;
    std::vector<ConditionDto> conditions{};
};
BOOST_DESCRIBE_STRUCT(ConditionsForAppearanceDto, (), (appearance, conditions))

struct ConditionsForBodyVariantDto
{
    int body_type = 0;
    std::vector<ConditionDto> conditions{};
};
BOOST_DESCRIBE_STRUCT(ConditionsForBodyVariantDto, (), (body_type, conditions))

struct WardrobeConditionDto
{
    std::vector<int> costumes{}, hairstyles{}, accessories{}, makeups{};
    std::optional<int> favourite_id{};
};
BOOST_DESCRIBE_STRUCT(WardrobeConditionDto, (), (costumes, hairstyles, accessories, makeups, favourite_id))

struct ConditionModel
{
    ConditionModel() = default;
    explicit ConditionModel(const ConditionDto& dto);
    // `comparePoints` is the left side: the person's points are compared with Points, not the
    // other way round.
    bool IsPassCondition(int comparePoints) const;

    int CharId = 0;
    QString CharName;
    ConditionOperation Operation = ConditionOperation::None;
    int Points = 0;
};

// Without an operation word, IsGreater decides: at least, or less than, the points.
struct SlideConditionModel
{
    SlideConditionModel() = default;
    explicit SlideConditionModel(const SlideConditionDto& dto);
    // Tests the points only. The owner has to look at CharId first, since even a condition made by
    // default gives an answer here: with no operation, no IsGreater and Points 0, it passes for
    // points below 0.
    bool IsPassCondition(int comparePoints) const;

    int CharId = 0; // 0: no relation test
    QString CharName;
    bool IsGreater = false;
    ConditionOperation Operation = ConditionOperation::None;
    int Points = 0;
    // IsPassCondition doesn't look at these lists or at the favourite's below; comparing them with
    // what is worn is up to the owner.
    std::vector<int> Costumes, HairStyles, Appearances, Accessories, Makeup;
    int FavouriteId = 0; // 0: no other character
    std::vector<int> FavouriteCostumes, FavouriteHairStyles, FavouriteAccessories, FavouriteMakeup;
};

// Compares two people's points with each other, so there is no threshold.
struct SlideConditionTwoRelationsModel
{
    SlideConditionTwoRelationsModel() = default;
    explicit SlideConditionTwoRelationsModel(const SlideConditionTwoRelationsDto& dto);
    // The first argument belongs to CharId, the second to CharIdTwo; swapping them turns the test
    // around. Without an operation, 5 and 5 pass only with IsGreater.
    bool IsPassCondition(int firstCharPoints, int secondCharPoints) const;

    int CharId = 0;
    QString CharName;
    bool IsGreater = false;
    ConditionOperation Operation = ConditionOperation::None;
    int CharIdTwo = 0;
    QString CharNameTwo;
};

// Like ConditionModel, but the points come from the story named by StoryId, and the caller has to
// fetch them from there.
struct SlideOtherStoryConditionModel
{
    SlideOtherStoryConditionModel() = default;
    explicit SlideOtherStoryConditionModel(const SlideOtherStoryConditionDto& dto);
    bool IsPassCondition(int comparePoints) const;

    int StoryId = 0; // 0: the current story
    int CharId = 0;
    QString CharName;
    ConditionOperation Operation = ConditionOperation::None;
    int Points = 0;
};

// A picture along with the conditions for it. It has no test of its own; each entry in Conditions
// is asked separately.
struct SlideBackgroundConditionModel
{
    SlideBackgroundConditionModel() = default;
    SlideBackgroundConditionModel(QString background, const std::vector<ConditionDto>& conditions);

    QString Background; // where the picture can be loaded from
    std::vector<ConditionModel> Conditions;
};

// Ties the number of an appearance to conditions on relation points.
struct ConditionsForAppearanceModel
{
    ConditionsForAppearanceModel() = default;
    explicit ConditionsForAppearanceModel(const ConditionsForAppearanceDto& dto);

    int Appearance = 0;
    std::vector<ConditionModel> Conditions;
};

// The same for a body variant, which the record calls `body_type`.
struct ConditionsForBodyVariantModel
{
    ConditionsForBodyVariantModel() = default;
    explicit ConditionsForBodyVariantModel(const ConditionsForBodyVariantDto& dto);

    int BodyVariant = 0;
    std::vector<ConditionModel> Conditions;
};

// Holds ids only and has no test: there are neither points nor an operation, so whoever uses it
// compares the lists itself.
struct WardrobeConditionModel
{
    WardrobeConditionModel() = default;
    explicit WardrobeConditionModel(const WardrobeConditionDto& dto);

    std::vector<int> Costumes, Hairstyles, Accessories, Makeups;
    std::optional<int> FavouriteId;
};

} // namespace Code
