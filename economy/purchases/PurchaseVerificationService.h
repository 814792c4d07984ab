#pragma once

#include "economy/purchases/VerificationResult.h"
#include "platform/Ref.h"
#include "platform/Task.h"
#include "ui/popups/IInfoPopupWidget.h"

namespace Code {

struct AppleOrderInfo;
struct RequestResponse;
struct StoreOrder;
class IAccountService;
class IAppServerService;
class IPopupBuilderService;
class IRequestService;

// Shows the server the receipt of an order, which it credits once however often it sees it.
class PurchaseVerificationService
{
public:
    void Construct(IRequestService& requestService, IAppServerService& appServerService,
        IAccountService& accountService, IPopupBuilderService& popupBuilderService);

    // Asks once. After a success the new balances are there, unless the server has gone silent since.
    Task<VerificationResult> PurchaseVerification(StoreOrder order, bool isShowPopupWithError);

    struct Receipt
    {
        QString Payload{}, Store{}, Error{};
    };
    // Reads the receipt of every order, also of Apple's.
    static Receipt GetReceiptDataForAndroid(const QString& json);
    // For the day on which the server reads what Apple's store signs.
    static Receipt GetReceiptDataForIos(const AppleOrderInfo& order);

private:
    struct Verdict
    {
        VerificationResult Result = VerificationResult::Success;
        QString Message{};
    };
    Task<Verdict> Verify(StoreOrder order);
    Task<> RefreshBalances();
    static Verdict ReadAnswer(const RequestResponse& response);
    void SendEventError(const Verdict& verdict);
    Task<> CreatePurchaseVerificationErrorWidget();

    IRequestService* _requestService = nullptr;
    IAppServerService* _appServerService = nullptr;
    IAccountService* _accountService = nullptr;
    IPopupBuilderService* _popupBuilderService = nullptr;
    Ref<IInfoPopupWidget> _errorWidget;
};

} // namespace Code
