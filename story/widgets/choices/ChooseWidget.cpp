#include "story/widgets/choices/ChooseWidget.h"

#include "platform/Log.h"
#include "story/gameplay/ChoicesService.h"
#include "story/widgets/choices/CurrencyButton.h"

namespace Code {

using PriceKind = StoryCurrencyPanel::CurrencyType;

void ChooseWidget::Construct(ChoiceModel choice, ChoicesService& choicesService, IconsService& iconsService)
{
    _iconsService = &iconsService;
    _choice = std::move(choice);
    _text = _choice.text;
    if (!IsPaid())
        return;
    _price = QString::number(choicesService.IsChoicePurchased(_choice) ? 0 : *_choice.price);
    _priceIcon = IconOf(_choice.currencyType, iconsService);
    _isKnownPrice = IsKnown(_choice.currencyType);
    if (!_isKnownPrice)
        Log::Error(QString("[ChooseWidget] Choice %1 has a price of the unknown kind %2, and can't be chosen.")
                .arg(_choice.id)
                .arg(int(_choice.currencyType)));
}

void ChooseWidget::SetPrice(int price, PriceKind currency)
{
    _choice.price = price;
    _choice.currencyType = currency;
    _priceIcon = IconOf(currency, *_iconsService);
    Show(_price, QString::number(price));
}

void ChooseWidget::Awake()
{
    _button->SetInteractable(_isKnownPrice);
    _clicks = _button->Clicked.Subscribe([this] { Clicked(); });
    if (_hintWidget)
        Forget(_hintWidget->Init(_choice.relationChanges), "ChooseWidget");
}

QString ChooseWidget::Kind() const
{
    return !IsPaid() ? "choice" : _choice.currencyType == PriceKind::Stat ? "stat" : "berry";
}

} // namespace Code
