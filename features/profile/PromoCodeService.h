#pragma once

#include "features/profile/PromocodeActivatedWidget.h"
#include "platform/Task.h"

namespace Code {

class IAccountService;
class IAppServerService;
class IMainAudioSource;
class IPopupBuilderService;
class IRequestService;

// Trades a code for a gift. Once it is sent, the player is told what came of it and gets the new balances, wherever
// they are by then.
class PromoCodeService
{
public:
    static constexpr int MAX_CHARACTERS_NUMBER = 20;

    void Construct(IRequestService& requestService, IAppServerService& appServerService,
        IPopupBuilderService& builderService, IAccountService& accountService,
        PromocodeActivatedWidget::Factory& widgetFactory, IMainAudioSource* sounds);

    // True when the code was accepted.
    Task<bool> SendCode(QString code);

private:
    static std::optional<PromoCodeResponseData> ReadGift(const QString& response);
    void ShowErrorPopup(const QString& key);
    Task<> UpdateBalances();

    IRequestService* _requestService = nullptr;
    IAppServerService* _appServerService = nullptr;
    IPopupBuilderService* _builderService = nullptr;
    IAccountService* _accountService = nullptr;
    PromocodeActivatedWidget::Factory* _widgetFactory = nullptr;
    IMainAudioSource* _sounds = nullptr;
};

} // namespace Code
