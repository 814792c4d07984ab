/*
 * Plays a phone's store without taking money: prices come from a file, a sheet asks how the
 * purchase shall end, and the sales are kept on disk. A sale goes from Deferred to Paid to
 * Confirmed and is saved at each step; the results reach the game as events, not as return values.
 * Connect has to come first, as it loads the prices and earlier sales, then FetchProducts, since a
 * product missing from either list can't be bought.
 */
#include "economy/purchases/practice/PracticeMobileStore.h"

#include "core/ServerAddresses.h"
#include "economy/purchases/practice/PracticeFiles.h"
#include "platform/FrameLoop.h"

#include <QUuid>

namespace Code {

namespace {

// How long a deferred purchase waits before it is paid by itself.
constexpr Seconds TimeToAgree = 20s;

int DaysOf(const QString& subscription)
{
    // The part after the last underscore: "premium_30" gives 30. An id that doesn't end in a
    // number gives 0.
    return subscription.section('_', -1).toInt(); // "premium_30"
}

} // namespace

PracticeMobileStore::PracticeMobileStore() : _file(PracticeFile("store")) {}

void PracticeMobileStore::Construct(const ServerAddresses& addresses, const AppSettingsConfig& settings,
    const IAPDataSettings& catalogue, PracticeSheet::Factory& sheets)
{
    _addresses = &addresses;
    _settings = &settings;
    _catalogue = &catalogue;
    _sheets = &sheets;
}

Task<> PracticeMobileStore::Connect()
{
    if (!_addresses->IsThisMachine())
        throw std::runtime_error("This machine has no store.");
    _prices = ReadPracticePrices();
    _sales = ReadPracticeFile<std::vector<Sale>>(_file);
    co_await NextFrame();
    Connected();
}

void PracticeMobileStore::FetchProducts(std::vector<ProductDefinition> products)
{
    _products = std::move(products);
    // Raised a frame later, so the caller has returned from this call before the answer comes.
    NextFrame().WhenDone([this] { ProductsFetched(); });
}

void PracticeMobileStore::FetchPurchases()
{
    // Paid sales are pending until the game confirms them, so one that was cut off by the end of
    // the game is offered again at the next fetch. Confirmed ones are listed each time.
    Orders confirmed, pending;
    for (auto& sale : _sales) {
        if (sale.State == State::Deferred) // whoever had to agree has done so meanwhile
            sale.State = State::Paid;
        (sale.State == State::Paid ? pending : confirmed).push_back(ToOrder(sale));
    }
    Save();
    PurchasesFetched(confirmed, pending);
}

void PracticeMobileStore::PurchaseProduct(const QString& id, const QString& accountMark)
{
    Forget(Sell(id, accountMark));
}

Task<> PracticeMobileStore::Sell(QString id, QString accountMark)
{
    const auto product = GetProductById(id);
    const auto innerId = _catalogue->GetInnerIdByStoreId(id, _settings->ReleaseStoreName);
    if (!product || !innerId)
        co_return PurchaseFailed(id, StoreFailure::ProductUnavailable);
    // Deferred and Paid both block a second purchase of the same product; once confirmed, it can
    // be bought again.
    const auto isOpen = [&](const Sale& sale) { return sale.Product == id && sale.State != State::Confirmed; };
    if (std::ranges::any_of(_sales, isOpen))
        co_return PurchaseFailed(id, StoreFailure::ExistingPurchasePending);

    const auto answer =
        co_await _sheets->Create({*_catalogue->GetById(*innerId), product->LocalizedPriceString}).Answer();
    if (answer == PracticeAnswer::NotNow)
        co_return PurchaseFailed(id, StoreFailure::UserCancelled);
    if (answer == PracticeAnswer::Declined)
        co_return PurchaseFailed(id, StoreFailure::PaymentDeclined);

    // Even a purchase paid at once starts as Deferred, because Pay moves a sale on from that state
    // alone. It is saved before any event, so the sale is on disk when the game hears of it.
    const auto transaction = QUuid::createUuid().toString(QUuid::WithoutBraces);
    _sales.push_back({transaction, id, accountMark, State::Deferred, FrameLoop::Current().Now()});
    Save();
    if (answer == PracticeAnswer::Pay)
        co_return Pay(transaction);
    PurchaseDeferred(ToOrder(*Find(transaction)));
    co_await DelayRealtime(TimeToAgree);
    // Passed by id and looked up again: other sales may have been added during the wait, which can
    // move the elements of _sales.
    Pay(transaction);
}

// Expects a transaction that is in _sales. If FetchPurchases has already turned the sale to Paid
// during the wait, nothing happens here, and the order isn't announced twice.
void PracticeMobileStore::Pay(const QString& transaction)
{
    auto* sale = Find(transaction);
    if (sale->State != State::Deferred)
        return;
    sale->State = State::Paid;
    Save();
    PurchasePending(ToOrder(*sale));
}

// An unknown transaction is passed over without an event.
void PracticeMobileStore::ConfirmPurchase(const StoreOrder& order)
{
    auto* sale = Find(order.TransactionId);
    if (!sale)
        return;
    sale->State = State::Confirmed;
    Save();
    PurchaseConfirmed(order);
}

// PurchasesFetched is raised before onCompleted, so the orders are known by the time success is
// reported.
void PracticeMobileStore::RestoreTransactions(std::function<void(bool, const QString&)> onCompleted)
{
    FetchPurchases();
    onCompleted(true, {});
}

// Needs both a price and a definition from the last FetchProducts; empty otherwise.
std::optional<StoreProduct> PracticeMobileStore::GetProductById(const QString& id) const
{
    const auto price = _prices.find(id);
    if (price == _prices.end() || !std::ranges::count(_products, id, &ProductDefinition::Id))
        return {};
    return StoreProduct{id, price->second, "RUB"};
}

// The pointer holds until _sales next grows or is loaded anew; null when there is no such sale.
PracticeMobileStore::Sale* PracticeMobileStore::Find(const QString& transaction)
{
    const auto found = std::ranges::find(_sales, transaction, &Sale::Transaction);
    return found == _sales.end() ? nullptr : &*found;
}

StoreOrder PracticeMobileStore::ToOrder(const Sale& sale) const
{
    const auto product = std::ranges::find(_products, sale.Product, &ProductDefinition::Id);
    const bool isSubscription = product != _products.end() && product->Type == ProductType::Subscription;
    // Counted from the day of sale: "premium_30" bought on 1 May runs until the same time on 31
    // May.
    const bool isRunning = sale.Date.addDays(DaysOf(sale.Product)) > FrameLoop::Current().Now();
    // The payload is JSON written as a string inside the receipt's own JSON, so a reader has to
    // parse twice. Its orderId equals the receipt's TransactionID.
    const auto payload = Json::Write(Json::Value::Object({{"productId", sale.Product}, {"orderId", sale.Transaction}}));
    const auto receipt = Json::Write(Json::Value::Object({
        {"Store", NameOf(_settings->ReleaseStoreName)},
        {"TransactionID", sale.Transaction},
        {"Payload", QString::fromUtf8(payload)},
    }));
    return {.TransactionId = sale.Transaction,
        .Receipt = receipt,
        .AccountMark = sale.AccountMark,
        .Items = {sale.Product},
        .PurchasedProducts = {{sale.Product,
            isSubscription ? std::optional(StoreSubscription{.IsSubscribed = isRunning}) : std::nullopt}}};
}

void PracticeMobileStore::Save() const
{
    WritePracticeFile(_file, _sales);
}

} // namespace Code
