/*
 * Turns the operation words of the content into enum values, compares points by them and builds
 * the condition models from their records. The single tests all end in Holds, where the left side
 * is the value handed in and the right side the threshold or the second person's points. Only the
 * two slide conditions with IsGreater have a rule of their own for a missing or unknown word.
 */
#include "story/model/Conditions.h"

namespace Code {

// The words are matched exactly and with case, so "GT" gives None just as an unknown word does.
// Nothing is reported; the effect shows only when the condition is tested.
ConditionOperation ConditionOperationUtils::ParseToEnum(const QString& condition)
{
    if (condition == u"gt")
        return ConditionOperation::GreaterThan;
    if (condition == u"lt")
        return ConditionOperation::LessThan;
    if (condition == u"ge")
        return ConditionOperation::GreaterThanOrEqualTo;
    if (condition == u"le")
        return ConditionOperation::LessThanOrEqualTo;
    if (condition == u"eq")
        return ConditionOperation::EqualTo;
    if (condition == u"neq")
        return ConditionOperation::NotEqualTo;
    return ConditionOperation::None;
}

bool ConditionOperationUtils::Holds(ConditionOperation operation, int left, int right)
{
    // There is no default label, so a compiler that checks switches over enums can point out a new
    // operation that lacks its case.
    switch (operation) {
    case ConditionOperation::GreaterThan: return left > right;
    case ConditionOperation::LessThan: return left < right;
    case ConditionOperation::GreaterThanOrEqualTo: return left >= right;
    case ConditionOperation::LessThanOrEqualTo: return left <= right;
    case ConditionOperation::EqualTo: return left == right;
    case ConditionOperation::NotEqualTo: return left != right;
    case ConditionOperation::None: return false;
    }
    // Reached only by a value outside the enum, which fails like None.
    return false;
}

using ConditionOperationUtils::Holds;
using ConditionOperationUtils::ParseToEnum;

ConditionModel::ConditionModel(const ConditionDto& dto)
    : CharId(dto.charId), CharName(dto.charName), Operation(ParseToEnum(dto.operation)), Points(dto.points)
{
}

bool ConditionModel::IsPassCondition(int comparePoints) const
{
    // With "ge" and Points 5, 5 passes and 4 fails. An unknown word makes the condition fail for
    // all points.
    return Holds(Operation, comparePoints, Points);
}

// The lists of clothes are copied without a check, and an empty one stays empty.
SlideConditionModel::SlideConditionModel(const SlideConditionDto& dto)
    : CharId(dto.charId), CharName(dto.charName), IsGreater(dto.isGreater), Operation(ParseToEnum(dto.operation)),
      Points(dto.points), Costumes(dto.costumes), HairStyles(dto.hairstyles), Appearances(dto.appearances),
      Accessories(dto.accessories), Makeup(dto.makeups), FavouriteId(dto.favourite_id),
      FavouriteCostumes(dto.favourite_costumes), FavouriteHairStyles(dto.favourite_hairstyles),
      FavouriteAccessories(dto.favourite_accessories), FavouriteMakeup(dto.favourite_makeup)
{
}

bool SlideConditionModel::IsPassCondition(int comparePoints) const
{
    // The comparison of two bools turns the test around: with Points 10, IsGreater passes from 10
    // upwards and its absence passes up to 9. A misspelt operation word ends up here, too.
    if (Operation == ConditionOperation::None)
        return IsGreater == (comparePoints >= Points);
    return Holds(Operation, comparePoints, Points);
}

SlideConditionTwoRelationsModel::SlideConditionTwoRelationsModel(const SlideConditionTwoRelationsDto& dto)
    : CharId(dto.charId), CharName(dto.charName), IsGreater(dto.isGreater), Operation(ParseToEnum(dto.operation)),
      CharIdTwo(dto.charId_two), CharNameTwo(dto.charName_two)
{
}

bool SlideConditionTwoRelationsModel::IsPassCondition(int firstCharPoints, int secondCharPoints) const
{
    // Unlike in a condition on one person, IsGreater doesn't turn the test around here: the first must have more
    // points, and with IsGreater as many are enough.
    if (Operation == ConditionOperation::None)
        return IsGreater ? firstCharPoints >= secondCharPoints : firstCharPoints > secondCharPoints;
    // A known word overrides IsGreater. The order of the arguments matters: with "gt", 7 and 5
    // pass, 5 and 7 don't.
    return Holds(Operation, firstCharPoints, secondCharPoints);
}

SlideOtherStoryConditionModel::SlideOtherStoryConditionModel(const SlideOtherStoryConditionDto& dto)
    : StoryId(dto.story_id), CharId(dto.charId), CharName(dto.charName), Operation(ParseToEnum(dto.operation)),
      Points(dto.points)
{
}

bool SlideOtherStoryConditionModel::IsPassCondition(int comparePoints) const
{
    // There is no IsGreater to fall back on, so without a known word this fails.
    return Holds(Operation, comparePoints, Points);
}

// The background is an argument of its own, so the caller can hand in an address in place of the
// text in the record.
SlideBackgroundConditionModel::SlideBackgroundConditionModel(
    QString background, const std::vector<ConditionDto>& conditions)
    : Background(std::move(background)), Conditions(conditions.begin(), conditions.end())
{
}

// Building the vector from a range constructs each model directly from its record, which works
// although the constructor of ConditionModel is explicit.
ConditionsForAppearanceModel::ConditionsForAppearanceModel(const ConditionsForAppearanceDto& dto)
    : Appearance(dto.appearance), Conditions(dto.conditions.begin(), dto.conditions.end())
{
}

ConditionsForBodyVariantModel::ConditionsForBodyVariantModel(const ConditionsForBodyVariantDto& dto)
    : BodyVariant(dto.body_type), Conditions(dto.conditions.begin(), dto.conditions.end())
{
}

// FavouriteId stays optional, so a missing id can still be told from 0.
WardrobeConditionModel::WardrobeConditionModel(const WardrobeConditionDto& dto)
    : Costumes(dto.costumes), Hairstyles(dto.hairstyles), Accessories(dto.accessories), Makeups(dto.makeups),
      FavouriteId(dto.favourite_id)
{
}

} // namespace Code
