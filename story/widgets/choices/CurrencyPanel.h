#pragma once

#include "story/widgets/choices/CurrencyButton.h"

#include <QQmlComponent>

namespace Code {

class StoryStore;

// One paid offer on the screen.
struct ChoiceWrapper
{
    int ChoiceId = 0;
    int CharacterId = 0; // whose stat pays
    StoryCurrencyPanel::CurrencyType CurrencyType = StoryCurrencyPanel::CurrencyType::None;
    QImage StatIcon{};
    int StatPoints = 0; // what the player has
};

// What the player can pay with, beside what it buys: each currency and each stat once.
class CurrencyPanel : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QQmlComponent* _currencyButton MEMBER _currencyButton)
    Q_PROPERTY(QQuickItem* _row MEMBER _row)
    QML_NAMED_ELEMENT(CurrencyPanelBehaviour)
public:
    void Construct(StoryStore& store) { _store = &store; }
    void SetCurrency(const std::vector<ChoiceWrapper>& paidChoices);

private:
    CurrencyButton& AddButton();

    StoryStore* _store = nullptr;
    QQmlComponent* _currencyButton = nullptr;
    QQuickItem* _row = nullptr;
    std::vector<CurrencyButton*> _activeButtons;
    Subscriptions _clicks;
};

} // namespace Code
