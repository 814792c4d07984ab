/*
 * Builds the models of answers from their records and tests the conditions on them. Operation
 * words become enum values and prices go through PriceOf, so neither unparsed words nor negative
 * prices get into a model made here.
 */
#include "story/model/Choices.h"

namespace Code {

namespace {

// A price below zero is a writer's mistake: nobody gets money for an answer.
template <class T>
int PriceOf(const T& dto)
{
    // No price becomes 0, so -5 and none both give 0, while 30 stays 30.
    return std::max(0, dto.price.value_or(0));
}

} // namespace

ChoiceConditionModel::ChoiceConditionModel(const ChoiceConditionDto& dto)
    : CharId(dto.charId), CharName(dto.charName), Points(dto.points), CharIdTwo(dto.charId_two),
      CharNameTwo(dto.charName_two), Operation(ConditionOperationUtils::ParseToEnum(dto.operation))
{
}

bool ChoiceConditionModel::IsPassCondition(int comparePoints) const
{
    // Without a threshold there is nothing to be equal to, so only "neq" passes.
    if (!Points)
        return Operation == ConditionOperation::NotEqualTo;
    return ConditionOperationUtils::Holds(Operation, comparePoints, *Points);
}

bool ChoiceConditionModel::IsPassCondition(int charOnePoints, int charTwoPoints) const
{
    // Compares the two people with each other; Points plays no part here.
    return ConditionOperationUtils::Holds(Operation, charOnePoints, charTwoPoints);
}

ChoiceModel::ChoiceModel(const ChoiceDto& dto, int position)
    : id(dto.id), num(position), slide(dto.slide), relationChanges(dto.relationChanges), price(PriceOf(dto)),
      currencyType(StoryCurrencyPanel::CurrencyType(dto.currency_type)), characterId(dto.stat_id),
      conditions(dto.conditions.begin(), dto.conditions.end()),
      characterConditions(dto.character_conditions.begin(), dto.character_conditions.end())
{
}

ItemChoiceModel::ItemChoiceModel(const ItemChoiceDto& dto)
    : Id(dto.id), ItemId(dto.item_id), Slide(dto.slide), RelationChanges(dto.relationChanges), Price(PriceOf(dto)),
      CurrencyType(StoryCurrencyPanel::CurrencyType(dto.currency_type)), StatId(dto.stat_id)
{
}

} // namespace Code
