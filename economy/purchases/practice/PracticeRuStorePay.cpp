#include "economy/purchases/practice/PracticeRuStorePay.h"

#include "core/ServerAddresses.h"
#include "economy/purchases/practice/PracticeFiles.h"
#include "platform/HttpRequest.h"

#include <QUrlQuery>
#include <QUuid>

namespace Code {

PracticeRuStorePay::PracticeRuStorePay() : _file(PracticeFile("rustore")) {}

void PracticeRuStorePay::Construct(
    const ServerAddresses& addresses, const IAPDataSettings& catalogue, PracticeSheet::Factory& sheets)
{
    _addresses = &addresses;
    _catalogue = &catalogue;
    _sheets = &sheets;
}

Task<IRuStorePay::Availability> PracticeRuStorePay::GetPurchaseAvailability()
{
    if (!_addresses->IsThisMachine())
        return Finished(Availability{false, "This machine has no RuStore."});
    _prices = ReadPracticePrices();
    _sales = ReadPracticeFile<std::vector<Sale>>(_file);
    for (const auto& sale : _sales)
        if (sale.Status == RuStorePurchaseStatus::PAID)
            Forget(TellServer(sale.Purchase));
    return Finished(Availability{true, {}});
}

Task<std::vector<RuStoreProduct>> PracticeRuStorePay::GetProducts(std::vector<QString> ids)
{
    std::vector<RuStoreProduct> products;
    for (const auto& id : ids)
        if (const auto price = _prices.find(id); price != _prices.end())
            products.push_back({id, price->second, "RUB"});
    return Finished(std::move(products));
}

Task<RuStorePurchase> PracticeRuStorePay::PurchaseOneStep(QString productId, QString appUserId, QString)
{
    const auto id = QUuid::createUuid().toString(QUuid::WithoutBraces);
    _sales.push_back({id, productId, appUserId});
    const auto innerId = _catalogue->GetInnerIdByStoreId(productId, StoreName::RuStore);
    const auto answer = co_await _sheets->Create({*_catalogue->GetById(*innerId), _prices[productId]}).Answer();
    if (answer == PracticeAnswer::Declined) {
        SetStatus(id, RuStorePurchaseStatus::REJECTED);
        throw RuStoreError("RuStorePaymentException", "The bank has declined the payment.");
    }
    if (answer == PracticeAnswer::NotNow) {
        RuStorePurchaseCancelled cancelled("ProductPurchaseCancelled", "The sheet was closed.");
        cancelled.PurchaseId = id;
        throw cancelled;
    }
    SetStatus(id, RuStorePurchaseStatus::PAID);
    Forget(TellServer(id));
    co_return RuStorePurchase{id, productId, RuStorePurchaseStatus::PAID};
}

Task<RuStorePurchase> PracticeRuStorePay::GetPurchase(QString purchaseId)
{
    const auto& sale = Find(purchaseId);
    return Finished(RuStorePurchase{sale.Purchase, sale.Product, sale.Status});
}

Task<> PracticeRuStorePay::TellServer(QString purchase)
{
    const auto sale = Find(purchase);
    const QUrlQuery query{{"uid", sale.Player}, {"id", sale.Product}, {"purchase", purchase}};
    const HttpRequest request{.Url = _addresses->Main + "shop/rustore?" + query.toString(QUrl::FullyEncoded),
        .Method = "POST",
        .ConnectTimeout = 10s};
    while (!(co_await Send(request)).IsSuccess())
        co_await DelayRealtime(2s);
    SetStatus(purchase, RuStorePurchaseStatus::CONFIRMED);
}

PracticeRuStorePay::Sale& PracticeRuStorePay::Find(const QString& purchase)
{
    const auto found = std::ranges::find(_sales, purchase, &Sale::Purchase);
    if (found == _sales.end())
        throw RuStoreError("RuStoreException", "There is no such purchase.");
    return *found;
}

void PracticeRuStorePay::SetStatus(const QString& purchase, RuStorePurchaseStatus status)
{
    Find(purchase).Status = status;
    WritePracticeFile(_file, _sales);
}

} // namespace Code
