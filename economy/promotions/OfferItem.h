#pragma once

#include "economy/store/StoreItem.h"

namespace Code {

struct IAPDataSettings;

// A product on offer, with all that it brings, as the list of products says.
class OfferItem : public StoreItem
{
    Q_OBJECT
    QML_ELEMENT
public:
    void Construct(const AppSettingsConfig& settings, IPurchasesService& purchasesService,
        ProductPriceManager& productPriceManager, PurchaseProgress& progress, SignalBus& signalBus,
        const IAPDataSettings& products);

signals:
    // The purchase came to nothing, and another tap wouldn't help. The player has been told.
    void gaveUp();

protected:
    void Awake() override;
    void InitPrice() override;

private:
    const IAPDataSettings* _products = nullptr;
};

} // namespace Code
