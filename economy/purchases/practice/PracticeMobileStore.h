#pragma once

#include "core/AppSettingsConfig.h"
#include "economy/purchases/practice/PracticeSheet.h"
#include "platform/services/IMobileStore.h"

#include <QDateTime>

namespace Code {

struct IAPDataSettings;
struct ServerAddresses;

// Stands in for the phone's store where there is none. It takes no money, so that it sells only beside the local game
// server. Its orders are kept as a real store keeps them: what is paid and not confirmed is there again at the next
// start.
class PracticeMobileStore : public IMobileStore
{
public:
    PracticeMobileStore();
    void Construct(const ServerAddresses& addresses, const AppSettingsConfig& settings,
        const IAPDataSettings& catalogue, PracticeSheet::Factory& sheets);

    void SetReconnectionAttempts(int) override {}
    void ProcessPendingOrdersOnPurchasesFetched(bool) override {}
    Task<> Connect() override;
    void FetchProducts(std::vector<ProductDefinition> products) override;
    void FetchPurchases() override;
    void PurchaseProduct(const QString& id, const QString& accountMark) override;
    void ConfirmPurchase(const StoreOrder& order) override;
    void RestoreTransactions(std::function<void(bool, const QString&)> onCompleted) override;
    std::optional<StoreProduct> GetProductById(const QString& id) const override;

    enum class State
    {
        Deferred,
        Paid,
        Confirmed
    };
    struct Sale
    {
        QString Transaction, Product, AccountMark;
        PracticeMobileStore::State State = State::Deferred;
        QDateTime Date;
    };

private:
    Task<> Sell(QString id, QString accountMark);
    void Pay(const QString& transaction);
    Sale* Find(const QString& transaction);
    StoreOrder ToOrder(const Sale& sale) const;
    void Save() const;

    const QString _file;
    std::vector<Sale> _sales;
    std::map<QString, QString> _prices;
    std::vector<ProductDefinition> _products;
    const ServerAddresses* _addresses = nullptr;
    const AppSettingsConfig* _settings = nullptr;
    const IAPDataSettings* _catalogue = nullptr;
    PracticeSheet::Factory* _sheets = nullptr;
};
BOOST_DESCRIBE_ENUM(PracticeMobileStore::State, Deferred, Paid, Confirmed)
BOOST_DESCRIBE_STRUCT(PracticeMobileStore::Sale, (), (Transaction, Product, AccountMark, State, Date))

} // namespace Code
