#pragma once

#include "platform/Task.h"

#include <QString>

namespace Code {

class IAccountService;
class IAppReview;
class IAppServerService;
class IRequestService;
class PlayerPreferences;
class Preferences;

// Remembers whether this device has been asked for stars, and brings what players write to the server.
class RatingService
{
public:
    void Construct(Preferences& preferences, PlayerPreferences& player, IAccountService& account,
        IAppServerService& appServerService, IRequestService& requestService, IAppReview& appReview);

    bool IsAllowShowRatingPopup() const;
    void SaveSetRating();
    // Opens the game's page in the phone's store, or else in the browser.
    Task<> RateAndReview();

    // The text stays on the device until the server has it.
    Task<> SendReview(QString text);
    Task<> SendKeptReview();

private:
    Preferences* _preferences = nullptr;
    PlayerPreferences* _player = nullptr;
    IAccountService* _account = nullptr;
    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    IAppReview* _appReview = nullptr;
};

} // namespace Code
