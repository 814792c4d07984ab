/*
 * Turns the amounts of a gift into a list for QML, one map of icon and amount per currency in a
 * fixed order; a currency worth 0 keeps its entry.
 */
#include "features/profile/PromocodeActivatedWidget.h"

#include "ui/parts/IconsService.h"

namespace Code {

void PromocodeActivatedWidget::Construct(const PromoCodeResponseData& gift, IconsService& iconsService)
{
    _gift = gift;
    _iconsService = &iconsService;
}

QVariantList PromocodeActivatedWidget::Gifts() const
{
    const auto gift = [this](IconTypeEnum icon, int amount) {
        return QVariantMap{{"icon", _iconsService->GetGeneralIcon(icon)}, {"amount", amount}};
    };
    return {gift(IconTypeEnum::Donut, _gift.donuts), gift(IconTypeEnum::Coffee, _gift.coffee),
        gift(IconTypeEnum::Star, _gift.stars)};
}

} // namespace Code
