/*
 * Holds the state behind one answer's button: text, price, icon and kind, announced by one changed
 * signal. Construct must run before Awake, which fills in the price, picks a layout, passes the
 * button's taps on as events and starts the hint. A price set later goes through the same
 * ShowPrice, so figure, icon and kind stay in step.
 */
#include "story/widgets/choices/ChooseWidget.h"

#include "story/gameplay/ChoicesService.h"
#include "story/widgets/choices/CurrencyButton.h"
#include "story/widgets/choices/StoryOffers.h"
#include "story/widgets/lines/ContainerOptions.h"
#include "ui/kit/Theme.h"

namespace Code {

using PriceKind = StoryCurrencyPanel::CurrencyType;

void ChooseWidget::Construct(
    ChoiceModel choice, ChoicesService& choicesService, IconsService& iconsService, StoryOffers& offers)
{
    _iconsService = &iconsService;
    _offers = &offers;
    // Asked before the choice is moved away, and kept from then on: a later purchase doesn't
    // change it.
    _isPurchased = choicesService.IsChoicePurchased(choice);
    _choice = std::move(choice);
    _text = _choice.text;
}

void ChooseWidget::Awake()
{
    ShowPrice();
    ChooseLayout();
    _subscriptions += _button->Clicked.Subscribe([this] { Clicked(); });
    _subscriptions += _button->ReadOn.Subscribe([this] { ReadOn(); });
    // IsStrucken reads the gold rush directly, so a signal is enough to have it read again.
    _subscriptions += _offers->IsGoldRush.Watch([this](bool) { emit changed(); });
    if (_hintWidget)
        Forget(_hintWidget->Init(_choice.relationChanges));
}

void ChooseWidget::ChangeFontSize(int size)
{
    Show(_fontSize, size);
    ChooseLayout();
}

void ChooseWidget::ChooseLayout()
{
    if (auto* layout = BaseContainerOption::Choose(BaseContainerOption::FindIn<ChooseContainerOption>(*this), _text))
        layout->SetLableText(_text);
}

void ChooseWidget::SetPrice(int price, PriceKind currency)
{
    _choice.price = price;
    _choice.currencyType = currency;
    ShowPrice();
}

void ChooseWidget::ShowPrice()
{
    // An owned answer priced 15 shows 0, while one with no price or a price of 0 shows no figure.
    _price = IsPaid() ? Theme::figure(_isPurchased ? 0 : *_choice.price) : QString();
    _priceIcon = IconOf(_choice.currencyType, *_iconsService);
    emit changed();
}

bool ChooseWidget::IsStrucken() const
{
    return IsPaid() && !_isPurchased && _choice.currencyType == PriceKind::Donut && _offers->IsGoldRush;
}

QString ChooseWidget::Kind() const
{
    return !IsPaid() ? "choice" : _choice.currencyType == PriceKind::Stat ? "stat" : "berry";
}

} // namespace Code
