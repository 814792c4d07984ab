#pragma once

#include "economy/purchases/practice/PracticeSheet.h"
#include "platform/services/IRuStorePay.h"

namespace Code {

struct ServerAddresses;

// Stands in for RuStore beside the local game server, which it tells of each payment, as RuStore tells the real one.
class PracticeRuStorePay : public IRuStorePay
{
public:
    PracticeRuStorePay();
    void Construct(const ServerAddresses& addresses, const IAPDataSettings& catalogue, PracticeSheet::Factory& sheets);

    Task<Availability> GetPurchaseAvailability() override;
    Task<std::vector<RuStoreProduct>> GetProducts(std::vector<QString> ids) override;
    Task<RuStorePurchase> PurchaseOneStep(QString productId, QString appUserId, QString developerPayload) override;
    Task<RuStorePurchase> GetPurchase(QString purchaseId) override;

    struct Sale
    {
        QString Purchase, Product, Player;
        RuStorePurchaseStatus Status = RuStorePurchaseStatus::INVOICE_CREATED;
    };

private:
    // Until the server has heard it.
    Task<> TellServer(QString purchase);
    Sale& Find(const QString& purchase);
    void SetStatus(const QString& purchase, RuStorePurchaseStatus status);

    const QString _file;
    std::vector<Sale> _sales;
    std::map<QString, QString> _prices;
    const ServerAddresses* _addresses = nullptr;
    const IAPDataSettings* _catalogue = nullptr;
    PracticeSheet::Factory* _sheets = nullptr;
};
BOOST_DESCRIBE_STRUCT(PracticeRuStorePay::Sale, (), (Purchase, Product, Player, Status))

} // namespace Code
