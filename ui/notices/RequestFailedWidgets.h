#pragma once

#include "platform/Button.h"
#include "platform/Task.h"
#include "ui/popups/PopupWindowSystem.h"

namespace Code {

class IAccountService;
class ILocalizationManager;

// Tells that the connection or a request failed, and lets the player copy their id for support. Only the gallery shows
// its two kinds: the game tells of both by popups (NetworkWarningManager).
class BaseRequestFailedWidget : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(Code::Button* _button MEMBER _button)
    Q_PROPERTY(QQuickItem* _popupContainer MEMBER _popupContainer)
public:
    static constexpr const char* UIDCopiedKey = "UIDCopied";

    void Construct(IAccountService& accountService, ILocalizationManager& localizationManager,
        PopupWindowSystem::Factory& popupWindowFactory);

protected:
    void Start() override;

private:
    Task<> OnClickAsync();

    Button* _button = nullptr;
    QQuickItem* _popupContainer = nullptr;
    IAccountService* _accountService = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
    PopupWindowSystem::Factory* _popupWindowFactory = nullptr;
    Ref<PopupWindowSystem> _popup;
    bool _isBusy = false;
    Subscription _clicks;
};

class NetworkFailedWidget : public BaseRequestFailedWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(NetworkFailedWidgetBehaviour)
public:
    struct Factory : OverlayUIFactory<NetworkFailedWidget>
    {
    };
};

class RequestErrorWidget : public BaseRequestFailedWidget
{
    Q_OBJECT
    Q_PROPERTY(Code::Button* _supportButton MEMBER _supportButton)
    QML_NAMED_ELEMENT(RequestErrorWidgetBehaviour)
public:
    struct Factory : OverlayUIFactory<RequestErrorWidget>
    {
    };
    static constexpr const char* SupportPage = "https://lamplight.example/support";

protected:
    void Awake() override;

private:
    Button* _supportButton = nullptr;
    Subscription _supportClicks;
};

} // namespace Code
