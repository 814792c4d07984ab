/*
 * Keeps two things in two stores: a flag in the device's preferences that the rating was given,
 * and the text of an unsent review in the player's preferences. A review is written there first
 * and then sent from there, so a failed sending can be repeated later by calling SendKeptReview
 * alone. The key is removed only once the server has settled the matter.
 */
#include "features/rating/RatingService.h"

#include "core/Settings.h"
#include "platform/Preferences.h"
#include "platform/services/IAppReview.h"
#include "save/PlayerPreferences.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"

#include <QDesktopServices>

namespace Code {

namespace {

constexpr auto SetRatingKey = "SetRatingKey", ReviewKey = "UnsentReview";
constexpr int SetRatingValue = 1;

struct ReviewDto
{
    int data_type = 1; // a review
    QString data;
};
BOOST_DESCRIBE_STRUCT(ReviewDto, (), (data_type, data))

} // namespace

void RatingService::Construct(Preferences& preferences, PlayerPreferences& player, IAccountService& account,
    IAppServerService& appServerService, IRequestService& requestService, IAppReview& appReview)
{
    _preferences = &preferences;
    _player = &player;
    _account = &account;
    _appServerService = &appServerService;
    _requestService = &requestService;
    _appReview = &appReview;
}

bool RatingService::IsAllowShowRatingPopup() const
{
    return _preferences->GetInt(SetRatingKey) != SetRatingValue;
}

void RatingService::SaveSetRating()
{
    _preferences->SetInt(SetRatingKey, SetRatingValue);
    _preferences->Save();
}

Task<> RatingService::RateAndReview()
{
    if (!co_await _appReview->Launch())
        QDesktopServices::openUrl(Settings::StorePageUrl());
}

Task<> RatingService::SendReview(QString text)
{
    // There is one slot, so a newer text replaces one still waiting.
    _player->SetString(ReviewKey, text);
    return SendKeptReview();
}

Task<> RatingService::SendKeptReview()
{
    const auto text = _player->GetString(ReviewKey), author = _account->GetUId();
    if (text.isEmpty())
        co_return;
    auto request = RequestData::Post(_appServerService->GetBackendURL() + "user/save_data", ReviewDto{.data = text});
    request.FailedBefore = 0; // it is sent again with the next menu
    const auto response = co_await _requestService->SendWebRequest(request);
    // A refusal settles it as well, so the same text is not sent again and again.
    const bool isSettled = response.IsCompleted() || response.IsRefused();
    // Account and text may have changed during the wait: if "A" was sent and "B" stored meanwhile,
    // "B" stays.
    if (isSettled && _account->GetUId() == author && _player->GetString(ReviewKey) == text)
        _player->DeleteKey(ReviewKey);
}

} // namespace Code
