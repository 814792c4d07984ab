#pragma once

#include "server/INetworkWarningManager.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

class AuthUserPrefs;

class NetworkWarningManager : public INetworkWarningManager
{
public:
    void Construct(IAccountService& account, IPopupBuilderService& popups, AuthUserPrefs& userPrefs);

    void ToggleState(bool isVisible) override;
    bool ShowRequestErrorWidget(int count) override;
    Task<> CreateErrorPopup() override;
    Task<> CreateUserBannedPopup() override;
    void CloseErrorPopup() override;

private:
    Task<> ShowWarning(std::stop_token wanted);
    PopupBuilder NewRequestErrorPopup(const QString& uniqueSlag);

    IAccountService* _accountService = nullptr;
    IPopupBuilderService* _popupBuilder = nullptr;
    AuthUserPrefs* _authUserPrefs = nullptr;

    PopupBuilder::Popup _warningWidget;
    std::stop_source _warning;
    PopupBuilder::Popup _errorPopup;
    std::stop_source _error;
    bool _isWarningVisible = false;
    bool _isRequestErrorVisible = false;
    bool _isUserBannedVisible = false;
};

} // namespace Code
