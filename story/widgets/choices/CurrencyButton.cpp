/*
 * Shows one way to pay: a currency with its live balance, or a stat's picture with its points.
 * Show picks the icon and the balance, passes changes of the balance to QML, and sends a tap on
 * with the currency it stands for. ShowStat sets its values once and follows nothing.
 */
#include "story/widgets/choices/CurrencyButton.h"

#include "economy/ICurrencyService.h"
#include "ui/parts/IconsService.h"

namespace Code {

using PriceKind = StoryCurrencyPanel::CurrencyType;

QString IconOf(PriceKind currency, const IconsService& icons)
{
    switch (currency) {
    // A price that names no currency is taken as one in donuts.
    case PriceKind::None:
    case PriceKind::Donut: return icons.GetStoryIcon(IconTypeEnum::Donut);
    case PriceKind::Coffee: return icons.GetStoryIcon(IconTypeEnum::Coffee);
    case PriceKind::Star: return icons.GetStoryIcon(IconTypeEnum::Star);
    default: return {};
    }
}

void CurrencyButton::Construct(ICurrencyService& currencyService, IconsService& iconsService)
{
    _currencyService = &currencyService;
    _iconsService = &iconsService;
}

// Call it once for a button: a second call would add subscriptions beside the first ones.
void CurrencyButton::Show(PriceKind currency, bool leadsToStore)
{
    _icon = IconOf(currency, *_iconsService);
    _leadsToStore = leadsToStore;
    // Kinds other than coffee and star fall back to the hard currency.
    const auto& balance = currency == PriceKind::Coffee ? _currencyService->softCurrencyProperty()
                          : currency == PriceKind::Star ? _currencyService->trophyCurrencyProperty()
                                                        : _currencyService->hardCurrencyProperty();
    _subscriptions += balance.Watch([this](int amount) {
        _amount = amount;
        emit changed();
    });
    _subscriptions += _button->Clicked.Subscribe([this, currency] { ClickEvent(currency); });
}

void CurrencyButton::ShowStat(const QImage& icon, int points)
{
    _image = icon;
    _amount = points;
    emit changed();
}

} // namespace Code
