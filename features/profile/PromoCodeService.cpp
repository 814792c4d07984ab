/*
 * Redeems a code with the server and shows the player what came of it. SendCode posts the code,
 * sorts the answer into unsent, refused, unreadable or a gift, and returns true for a gift alone.
 * Refusals become keys for an error popup, while a gift opens its own widget, with a sound if
 * there is a source for it. Popups and the refresh of the balances run on their own, so the caller
 * doesn't wait for them.
 */
#include "features/profile/PromoCodeService.h"

#include "content/IMainAudioSource.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

namespace {

constexpr auto UNEXPECTED_ERROR_KEY = "PromoCode.UnexpectedError";

// The body of the request. Boost.Describe makes the member known by its name, so renaming it
// changes what generic code finds.
struct PromoCodeRequestData
{
    QString code;
};
BOOST_DESCRIBE_STRUCT(PromoCodeRequestData, (), (code))

// Why the server refuses a code; the first that its answer contains counts.
constexpr std::pair<const char*, const char*> Refusals[] = {
    {"PROMO_NOT_FOUND", "PromoCode.NotFoundError"},
    {"PROMO_DISABLED", "PromoCode.DisabledError"},
    {"PROMO_EXPIRED", "PromoCode.ExpiredError"},
    {"PROMO_NO_ACCESS", "PromoCode.NoAccessError"},
    {"PROMO_ALREADY_USED", "PromoCode.AlreadyUsedError"},
};

// Gives the key of a text, not the text. The table counts for status 400 alone: there
// "PROMO_EXPIRED" in the answer leads to PromoCode.ExpiredError, while the same words under status
// 500 are logged and lead to the general error.
QString ReasonOf(const RequestResponse& response)
{
    if (MeaningOf(response.ResponseCode) == AnswerMeaning::Login) // the new login took too long to send the code again
        return "PromoCode.LoginError";
    if (response.ResponseCode == 400)
        for (const auto& [answer, key] : Refusals)
            if (response.Response.contains(answer))
                return key;
    Log::Error(response.Response.isEmpty() ? QString("Response is null or empty.") : "Response: " + response.Response);
    return UNEXPECTED_ERROR_KEY;
}

} // namespace

void PromoCodeService::Construct(IRequestService& requestService, IAppServerService& appServerService,
    IPopupBuilderService& builderService, IAccountService& accountService,
    PromocodeActivatedWidget::Factory& widgetFactory, IMainAudioSource* sounds)
{
    _requestService = &requestService;
    _appServerService = &appServerService;
    _builderService = &builderService;
    _accountService = &accountService;
    _widgetFactory = &widgetFactory;
    _sounds = sounds;
}

Task<bool> PromoCodeService::SendCode(QString code)
{
    // Remembered because the account can change during the wait. The answer then belongs to
    // somebody else's session, and neither a popup nor a gift is shown.
    const auto player = _accountService->GetUId();
    auto request = RequestData::Post(_appServerService->GetBackendURL() + "user/promo/use", PromoCodeRequestData{code});
    request.FailedBefore = 0; // the player waits: it leaves now or not at all
    const auto response = co_await _requestService->SendWebRequest(request);
    if (player != _accountService->GetUId())
        co_return false;

    // Has to precede the refresh below: a code that hasn't left can't have changed the balances.
    if (response.Status == RequestProcessStatus::Unsent) {
        Forget(NewUnsentPopup(*_builderService).CreateAndShow());
        co_return false;
    }
    Forget(UpdateBalances()); // the code may have counted, whatever came back: now, before or on another device
    if (!response.IsCompleted()) {
        ShowErrorPopup(ReasonOf(response));
        co_return false;
    }
    // The request succeeded, yet its content may be unreadable. The player then sees an error, but
    // the refresh begun above still brings in whatever was credited.
    const auto gift = ReadGift(response.Response);
    if (!gift) {
        ShowErrorPopup(UNEXPECTED_ERROR_KEY);
        co_return false;
    }
    _widgetFactory->Create(*gift);
    if (_sounds)
        _sounds->PlayPaymentSound();
    co_return true;
}

// Both kinds of failure end in nullopt: an exception is logged with its own message first, an
// empty result goes straight to the general one. JsonError thus doesn't reach SendCode.
std::optional<PromoCodeResponseData> PromoCodeService::ReadGift(const QString& response)
{
    try {
        if (const auto gift = Json::Read<PromoCodeResponseData>(response))
            return gift;
    } catch (const JsonError& error) {
        Log::Error(error.what());
    }
    Log::Error("Error deserializing response.");
    return std::nullopt;
}

// Waits a moment, so that the counters rise when the gift has been looked at.
Task<> PromoCodeService::UpdateBalances()
{
    // SendCode doesn't await this coroutine, so the delay holds up neither the widget nor an error
    // popup.
    co_await Delay(1s);
    co_await _accountService->UpdateAccount();
}

void PromoCodeService::ShowErrorPopup(const QString& key)
{
    // Forget lets the popup live on by itself, so SendCode can return false before the player has
    // closed it.
    Forget(_builderService->NewAnimatedPopup("ShowErrorPopup")
            .WithTopCloseButton()
            .WithErrorTitle("Settings.Error.Exclamation")
            .AddContent(key)
            .CreateAndShow());
}

} // namespace Code
