/*
 * Sends a store receipt to the backend and turns the answer into a verdict. PurchaseVerification
 * drives it: Verify unpacks and posts the receipt, ReadAnswer sorts the reply, and then the
 * balances are read again or an error is shown and logged. The caller gets only the result; the
 * message goes to the log. While an error popup is noted in _errorWidget, a further failure opens
 * none.
 */
#include "economy/purchases/PurchaseVerificationService.h"

#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "platform/services/IMobileStore.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

namespace {

constexpr auto IAP_VERSION = "5.2.1";
// Appended to the backend URL as it is, with no slash put in between.
constexpr auto ADD_PURCHASE_URL = "user/purchase/add";
constexpr auto NOT_DATA_RESPONSE_ERROR = "not data";
constexpr auto NOT_AVAILABLE_RESPONSE_ERROR = "action is not available";
constexpr auto PURCHAS_ALREADY_EXISTS_ERROR = "purchase already exists";
constexpr Seconds RefreshDelay = 1s;
// The delay before the account request counts too: of these five seconds one is over before the
// request starts.
constexpr Seconds RefreshPatience = 5s;

// All three amounts have to be numbers: an answer with only two of them is no balance, nor is one
// that raises a JsonError.
bool IsBalance(const QString& text)
{
    try {
        const auto answer = Json::Read<Json::Value>(text).value_or(nullptr);
        return answer["amountCoffee"].IsNumber() && answer["amountDonut"].IsNumber() && answer["amountStar"].IsNumber();
    } catch (const JsonError&) {
        return false;
    }
}

} // namespace

void PurchaseVerificationService::Construct(IRequestService& requestService, IAppServerService& appServerService,
    IAccountService& accountService, IPopupBuilderService& popupBuilderService)
{
    _requestService = &requestService;
    _appServerService = &appServerService;
    _accountService = &accountService;
    _popupBuilderService = &popupBuilderService;
}

Task<VerificationResult> PurchaseVerificationService::PurchaseVerification(StoreOrder order, bool isShowPopupWithError)
{
    const auto verdict = co_await Verify(std::move(order));
    // An unclear result is returned without popup or log entry, whatever the flag says, and a
    // certain failure is logged only if the flag asks for the popup.
    if (IsCredited(verdict.Result))
        co_await SettledWithin(RefreshPatience, RefreshBalances());
    else if (isShowPopupWithError && !IsUnclear(verdict.Result))
        SendEventError(verdict);
    co_return verdict.Result;
}

PurchaseVerificationService::Receipt PurchaseVerificationService::GetReceiptDataForAndroid(const QString& json)
{
    if (json.isEmpty())
        return {.Error = "Receipt json is null or empty!"};
    try {
        // A receipt without a payload field ends in the same error as broken json. One with an
        // empty payload passes here and is stopped in Verify.
        if (const auto receipt = Json::Read<ReceiptData>(json); receipt && receipt->Payload)
            return {receipt->Payload->toUtf8().toBase64(), receipt->Store};
    } catch (const JsonError&) { // its message may quote the receipt
    }
    return {.Error = "Failed to deserialize json in ReceiptData!"};
}

PurchaseVerificationService::Receipt PurchaseVerificationService::GetReceiptDataForIos(const AppleOrderInfo& order)
{
    return {order.JwsRepresentation, order.StoreName};
}

Task<PurchaseVerificationService::Verdict> PurchaseVerificationService::Verify(StoreOrder order)
{
    using enum VerificationResult;
    const auto [payload, store, error] = GetReceiptDataForAndroid(order.Receipt);
    // The error has to be looked at first: a failed reading leaves the payload empty as well and
    // would be taken for EmptyPayloadError.
    if (!error.isEmpty())
        co_return {Error, error};
    if (payload.isEmpty())
        co_return {EmptyPayloadError, "Payload is empty."};
    if (store.isEmpty())
        co_return {Error, "Store name is empty."};

    // An empty transaction id is sent as no value, not as an empty string.
    const PurchaseVerificationData data{.Payload = payload,
        .Store = store,
        .IapVersion = IAP_VERSION,
        .TransactionID = order.TransactionId.isEmpty() ? std::nullopt : std::optional(order.TransactionId)};
    auto request = RequestData::Post(_appServerService->GetBackendURL() + ADD_PURCHASE_URL, data);
    request.FailedBefore = 0; // the player waits for it: it leaves now or not at all
    // Whether an error is shown is decided in PurchaseVerification, so the request is told not to.
    request.IsNeedShowError = false;
    co_return ReadAnswer(co_await _requestService->SendWebRequest(std::move(request)));
}

PurchaseVerificationService::Verdict PurchaseVerificationService::ReadAnswer(const RequestResponse& response)
{
    using enum VerificationResult;
    const auto& text = response.Response;
    // The known texts are looked for before the status, so that a failed request which names its
    // reason keeps its own result instead of a general Error.
    if (text.contains(NOT_DATA_RESPONSE_ERROR))
        return {IncorrectSKUError, "Incorrect purchase SKU!"};
    if (text.contains(NOT_AVAILABLE_RESPONSE_ERROR))
        return {NotValidatedError, "Purchase not validated by store!"};
    if (text.contains(PURCHAS_ALREADY_EXISTS_ERROR))
        return {RepeatPurchaseError, "Purchas already exists!"};
    // A refusal is told apart from silence: the first gives Error, any other incomplete request
    // ErrorNoResponse.
    if (!response.IsCompleted())
        return {response.IsRefused() ? Error : ErrorNoResponse, QString("Code %1").arg(response.ResponseCode)};
    if (text.isEmpty())
        return {ErrorNoResponse, "An empty or null response came from the server!"};
    if (!IsBalance(text))
        return {FailedToParseResponse, "Failed to deserialize response from server!"};
    return {Success};
}

Task<> PurchaseVerificationService::RefreshBalances()
{
    co_await Delay(RefreshDelay);
    co_await OrLogged(_accountService->UpdateAccount());
}

void PurchaseVerificationService::SendEventError(const Verdict& verdict)
{
    Forget(CreatePurchaseVerificationErrorWidget());
    Log::Error(QString("VerificationResult: %1. %2")
            .arg(boost::describe::enum_to_string(verdict.Result, ""), verdict.Message));
}

Task<> PurchaseVerificationService::CreatePurchaseVerificationErrorWidget()
{
    // Set when the popup has been shown and cleared when it closes, so the next failure after that
    // can show one again.
    if (_errorWidget)
        co_return;
    auto popup = _popupBuilderService->NewAnimatedPopup("CreatePurchaseVerificationErrorWidget");
    popup.WithTopCloseButton()
        .WithErrorTitle("Settings.Error.Exclamation")
        .AddContent("PurchaseVerificationErrorWidget.Header")
        .AddSmallContent("PurchaseVerificationErrorWidget.Description");
    AddCopyUidButton(popup, *_accountService).OnClose([this](IInfoPopupWidget&) { _errorWidget = nullptr; });
    _errorWidget = co_await popup.CreateAndShow();
}

} // namespace Code
