#pragma once

#include "platform/Json.h"
#include "ui/popups/PopupWidget.h"
#include "ui/screens/UIFactory.h"

namespace Code {

class IconsService;

// What a code was worth.
struct PromoCodeResponseData
{
    int donuts = 0, coffee = 0, stars = 0;
};
BOOST_DESCRIBE_STRUCT(PromoCodeResponseData, (), (donuts, coffee, stars))

// Hands the player the gift of a code.
class PromocodeActivatedWidget : public PopupWidget
{
    Q_OBJECT
    Q_PROPERTY(QVariantList gifts READ Gifts CONSTANT) // icon and amount of each currency
    QML_NAMED_ELEMENT(PromocodeActivatedWidgetBehaviour)
public:
    struct Factory : OverlayUIFactory<PromocodeActivatedWidget, PromoCodeResponseData>
    {
    };

    void Construct(const PromoCodeResponseData& gift, IconsService& iconsService);

private:
    QVariantList Gifts() const;

    PromoCodeResponseData _gift;
    IconsService* _iconsService = nullptr;
};

} // namespace Code
