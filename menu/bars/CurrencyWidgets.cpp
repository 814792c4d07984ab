/*
 * Shows a balance from the moment Construct runs and follows it from Start on. The base does this
 * for each currency through virtual getters, and the soft currency adds a countdown on top.
 */
#include "menu/bars/CurrencyWidgets.h"

#include "economy/SoftCurrencyService.h"
#include "economy/promotions/TimeLeft.h"

namespace Code {

void CurrencyWidget::Construct(IconsService& iconsService, ICurrencyDisplayService& currencyDisplayService)
{
    _iconsService = &iconsService;
    _currencyDisplayService = &currencyDisplayService;
    // Balance and IconType are answered by the derived class, and Balance reads
    // _currencyDisplayService, so the services must be stored first.
    SetValue(Balance());
    SetIcon();
}

void CurrencyWidget::Start()
{
    _subscriptions += Balance().Watch([this](int amount) { SetValue(amount); });
    _subscriptions += Highlight().Subscribe([this] { emit shine(); });
}

void CurrencyWidget::SetIcon()
{
    _icon = _iconsService->GetGeneralIcon(IconType());
    emit iconChanged();
}

void CurrencyWidget::SetValue(int amount)
{
    _amount = amount;
    emit amountChanged();
}

void SoftCurrencyWidget::Construct(IconsService& iconsService, ICurrencyDisplayService& currencyDisplayService,
    SoftCurrencyService& softCurrencyService)
{
    _softCurrencyService = &softCurrencyService;
    CurrencyWidget::Construct(iconsService, currencyDisplayService);
}

void SoftCurrencyWidget::Start()
{
    CurrencyWidget::Start();
    _subscriptions += _softCurrencyService->RemainMilliSeconds().Watch(
        [this](qint64 milliseconds) { OnRemainMilliSecondsWaitCoffee(milliseconds); });
}

void SoftCurrencyWidget::OnRemainMilliSecondsWaitCoffee(qint64 milliseconds)
{
    // Zero means that nothing is awaited, and gives an empty text instead of a formatted zero.
    _countdown = milliseconds ? FormatHours(milliseconds) : "";
    emit countdownChanged();
}

} // namespace Code
