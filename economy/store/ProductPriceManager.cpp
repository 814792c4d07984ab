#include "economy/store/ProductPriceManager.h"

#include "economy/purchases/IAPDataSettings.h"
#include "platform/Log.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"

namespace Code {

namespace {

constexpr auto DATA_PREFIX = "data.json";

const OnlineShopPriceData* Find(const std::vector<OnlineShopPriceData>& group, const QString& id)
{
    const auto found = std::ranges::find(group, id, &OnlineShopPriceData::id);
    return found == group.end() ? nullptr : &*found;
}

} // namespace

void ProductPriceManager::Construct(const AppSettingsConfig& settings, IAppServerService& appServerService,
    IRequestService& requestService, const IAPDataSettings& iapDataSettings)
{
    _settings = &settings;
    _appServerService = &appServerService;
    _requestService = &requestService;
    _iapDataSettings = &iapDataSettings;
}

Task<> ProductPriceManager::PullDownPricesOnProducts()
{
    const auto store = _settings->ReleaseStoreName;
    if (store != StoreName::RuStore && store != StoreName::None)
        co_return;
    auto request = RequestData::Get(_appServerService->GetShopUrl() + DATA_PREFIX);
    request.IsResendAfterError = false;
    auto prices = co_await _requestService->Ask<OnlineShopPrice>(std::move(request));
    if (!prices.Record)
        co_return;
    _onlineShopPrice = std::move(prices.Record);
    PricesRead.TellAll("ProductPriceManager");
}

const OnlineShopPriceData* ProductPriceManager::GetPriceData(const QString& onlineId) const
{
    if (!_onlineShopPrice)
        return nullptr;
    const auto& [cards, promos, newbie] = *_onlineShopPrice;
    if (const auto* card = Find(cards, onlineId))
        return card;
    if (const auto* promo = Find(promos, onlineId))
        return promo;
    return newbie && newbie->id == onlineId ? &*newbie : nullptr;
}

const OnlineShopPriceData* ProductPriceManager::GetPriceDataByInnerId(const QString& innerId) const
{
    if (const auto* product = _iapDataSettings->GetById(innerId))
        return GetPriceData(product->OnlineStoreSKU);
    Log::Error("Failed to retrieve online store id: " + innerId);
    return nullptr;
}

} // namespace Code
