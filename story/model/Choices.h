/*
 * Holds the answers a reader can pick, plain ones and those for an item, each as a record and a
 * model. The records carry the field names of the delivered data and are described to Boost, so
 * that generic code can walk their fields. The models are built from them, with operation words
 * and currency numbers turned into enums.
 */
#pragma once

#include "story/model/Conditions.h"
#include "story/model/Relations.h"
#include "story/model/StoryCurrencyType.h"

namespace Code {

// Serves two kinds of test: one person's points against `points`, or those of `charId` against
// those of `charId_two`. The optional fields tell a missing value from 0.
struct ChoiceConditionDto
{
    int charId = 0;
    QString charName{};
    std::optional<int> points{};
    std::optional<int> charId_two{};
    QString charName_two{};
    QString operation{};
};
// A new field has to be added here as well, or code that goes by the description won't see it.
BOOST_DESCRIBE_STRUCT(ChoiceConditionDto, (), (charId, charName, points, charId_two, charName_two, operation))

struct ChoiceDto
{
    int id = 0;
    QString text{};
    QString plate{};
    int slide = 0;
    std::vector<RelationChangeDto> relationChanges{};
    std::optional<int> price{};
    int currency_type = 0;
    std::optional<int> stat_id{};
    std::vector<ChoiceConditionDto> conditions{};
    std::vector<ChoiceConditionDto> character_conditions{};
};
BOOST_DESCRIBE_STRUCT(ChoiceDto, (),
    (id, text, plate, slide, relationChanges, price, currency_type, stat_id, conditions, character_conditions))

struct ChoiceConditionModel
{
    ChoiceConditionModel() = default;
    explicit ChoiceConditionModel(const ChoiceConditionDto& dto);
    bool IsPassCondition(int comparePoints) const;
    // Which overload is called decides the kind of test; the condition doesn't check that it was
    // meant for that kind.
    bool IsPassCondition(int charOnePoints, int charTwoPoints) const;

    int CharId = 0;
    QString CharName;
    std::optional<int> Points;
    std::optional<int> CharIdTwo;
    QString CharNameTwo;
    // None never holds, so a condition made by default passes in neither overload.
    ConditionOperation Operation = ConditionOperation::None;
};

struct ChoiceModel
{
    ChoiceModel() = default;
    // The position isn't in the record: whoever walks the slide's choices has to count it.
    ChoiceModel(const ChoiceDto& dto, int position);

    int id = 0;
    int num = 0; // position among the slide's choices, from 0
    QString text;
    QString plate;
    int slide = 0;
    // The changes stay in the form of their records, copied as they are.
    std::vector<RelationChangeDto> relationChanges;
    std::optional<int> price; // none or 0: free
    StoryCurrencyPanel::CurrencyType currencyType = StoryCurrencyPanel::CurrencyType::None;
    std::optional<int> characterId; // whose stat pays, for a price in Stat
    std::vector<ChoiceConditionModel> conditions;
    std::vector<ChoiceConditionModel> characterConditions;
};

// One option of an item choice.
struct ItemChoiceDto
{
    int id = 0;
    int item_id = 0;
    QString text{};
    QString plate{};
    int slide = 0;
    std::vector<RelationChangeDto> relationChanges{};
    std::optional<int> price{};
    int currency_type = 0;
    std::optional<int> stat_id{};
};
BOOST_DESCRIBE_STRUCT(
    ItemChoiceDto, (), (id, item_id, text, plate, slide, relationChanges, price, currency_type, stat_id))

struct ItemChoiceModel
{
    ItemChoiceModel() = default;
    explicit ItemChoiceModel(const ItemChoiceDto& dto);

    int Id = 0;
    int ItemId = 0;
    QString Text;
    QString Plate;
    int Slide = 0;
    std::vector<RelationChangeDto> RelationChanges;
    // A plain number, unlike in ChoiceModel: a record without a price ends up as 0 here.
    int Price = 0;
    StoryCurrencyPanel::CurrencyType CurrencyType = StoryCurrencyPanel::CurrencyType::None;
    std::optional<int> StatId;
};

} // namespace Code
