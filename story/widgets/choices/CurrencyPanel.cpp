/*
 * Rebuilds the row of balances to match the paid offers on the screen. SetCurrency clears the old
 * buttons, adds one for each currency in use and then one for each paying character's stat.
 * Currency buttons lead to the store on a tap; stat buttons get no click handler. AddButton
 * creates the button from the QML component and keeps it for the next clearing.
 */
#include "story/widgets/choices/CurrencyPanel.h"

#include "story/widgets/choices/StoryStore.h"

#include <QQmlContext>

#include <set>

namespace Code {

using PriceKind = StoryCurrencyPanel::CurrencyType;

void CurrencyPanel::SetCurrency(const std::vector<ChoiceWrapper>& paidChoices)
{
    // Subscriptions to the old buttons end before those are destroyed.
    _clicks.EndAll();
    for (auto* button : std::exchange(_activeButtons, {}))
        button->Destroy();
    const auto pays = [&](PriceKind currency) {
        return std::ranges::any_of(paidChoices, [&](const ChoiceWrapper& choice) {
            return choice.CurrencyType == currency ||
                   (choice.CurrencyType == PriceKind::None && currency == PriceKind::Donut);
        });
    };
    for (const auto currency : {PriceKind::Coffee, PriceKind::Donut, PriceKind::Star})
        if (pays(currency)) {
            auto& button = AddButton();
            button.Show(currency, _store->IsThere());
            _clicks += button.ClickEvent.Subscribe([this](PriceKind clicked) { _store->OpenFor(clicked); });
        }
    std::set<int> characters;
    // A repeated character fails the insert: two choices paid by character 7 give one button, with
    // the first one's icon and points.
    for (const auto& choice : paidChoices)
        if (choice.CurrencyType == PriceKind::Stat && choice.CharacterId != 0 &&
            characters.insert(choice.CharacterId).second)
            AddButton().ShowStat(choice.StatIcon, choice.StatPoints);
}

CurrencyButton& CurrencyPanel::AddButton()
{
    auto* button = qobject_cast<CurrencyButton*>(_currencyButton->beginCreate(qmlContext(_currencyButton)));
    if (!button)
        throw std::runtime_error("the currency panel's button is no CurrencyButton");
    // Parents are set between beginCreate and completeCreate, so they are in place before the
    // button's completion handlers run.
    button->setParent(this);
    button->setParentItem(_row);
    _currencyButton->completeCreate();
    return *_activeButtons.emplace_back(button);
}

} // namespace Code
