#pragma once

#include "economy/store/OnlineShopPrice.h"
#include "platform/Event.h"
#include "platform/Task.h"

namespace Code {

struct AppSettingsConfig;
struct IAPDataSettings;
class IAppServerService;
class IRequestService;

// What things cost in the web shop. Builds for RuStore and those without a store show these prices.
class ProductPriceManager
{
public:
    void Construct(const AppSettingsConfig& settings, IAppServerService& appServerService,
        IRequestService& requestService, const IAPDataSettings& iapDataSettings);

    Event<> PricesRead;

    // Only where they are shown. A list that can't be read leaves the last one as it is.
    Task<> PullDownPricesOnProducts();
    // The same, unless there is a list already.
    Task<> PullDownMissingPrices() { return _onlineShopPrice ? Finished() : PullDownPricesOnProducts(); }
    const OnlineShopPriceData* GetPriceData(const QString& onlineId) const;
    const OnlineShopPriceData* GetPriceDataByInnerId(const QString& innerId) const;

private:
    const AppSettingsConfig* _settings = nullptr;
    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    const IAPDataSettings* _iapDataSettings = nullptr;
    std::optional<OnlineShopPrice> _onlineShopPrice;
};

} // namespace Code
