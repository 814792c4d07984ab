#pragma once

#include "platform/Ref.h"
#include "ui/popups/PopupButtonBuilder.h"

namespace Code {

class BaseInfoPopupWidget;
class IAccountService;

// Makes a new popup on its canvas, not yet laid out.
using InfoPopupFactory = std::function<BaseInfoPopupWidget&()>;

class IInfoPopupsQueue
{
public:
    virtual ~IInfoPopupsQueue() = default;
    // The popup, laid out but not shown, when its turn has come. None when `once` is on and another with the same slag
    // waits, or when the wait was called off.
    virtual Task<Ref<IInfoPopupWidget>> AddPopupToQueueWaitForCreation(
        std::shared_ptr<InfoPopupDesc> description, InfoPopupFactory factory, bool once, std::stop_token stop = {}) = 0;
};

// Describes a popup and hands it to the queue:
//
//     auto popup = co_await _popups->NewAnimatedPopup("ShowReopenAppPopup")
//                      .WithTitle("Reopen.Header")
//                      .AddContent("Reopen.Description")
//                      .AddPrimaryButton("Reopen.Ok", [](auto& popup) { popup.Close(); })
//                      .CreateAndShow();
//
// Buttons other than the closing ones leave the popup open. A text is an entry's key, or
// ToConstantLocalizedString(text).
class PopupBuilder
{
public:
    static constexpr const char* DEFAULT_CLOSE_BUTTON = "Button.Close";
    using Popup = Ref<IInfoPopupWidget>;

    PopupBuilder(IInfoPopupsQueue& popupsQueue, InfoPopupFactory factory, QString uniqueSlag,
        std::shared_ptr<IPopupAnimation> animation = {});

    PopupBuilder& WithTitle(LocalizedString text, PopupTitleType type = PopupTitleType::Default);
    PopupBuilder& WithErrorTitle(LocalizedString text) { return WithTitle(std::move(text), PopupTitleType::Error); }
    // An empty key adds nothing.
    PopupBuilder& AddContent(LocalizedString text);
    PopupBuilder& AddSmallContent(LocalizedString text);
    PopupBuilder& AddScroll(LocalizedString text);
    PopupBuilder& AddUidContent(QString userId);

    PopupBuilder& AddPrimaryButton(LocalizedString title, PopupCallback callback = {});
    PopupBuilder& AddSecondaryButton(LocalizedString title, PopupCallback callback = {});
    PopupBuilder& AddCurrencyButton(
        LocalizedString title, PopupCurrencyIconType icon, QString amount, PopupCallback callback = {});
    PopupBuilder& AddDefaultCloseButton(LocalizedString title);
    PopupBuilder& AddButton(LocalizedString title, PopupButtonType type, PopupCallback callback = {});
    PopupBuilder& AddButton(LocalizedString title, ButtonIconArgs icons, PopupCallback callback = {});
    PopupBuilder& AddButton(const std::function<void(PopupButtonBuilder&)>& configure);

    PopupBuilder& WithCloseButtons(
        std::optional<LocalizedString> title = DEFAULT_CLOSE_BUTTON, bool withTopCloseButton = true);
    PopupBuilder& WithTopCloseButton(bool enabled = true);
    PopupBuilder& WithoutBlackout(bool isEnabled = false);
    PopupBuilder& OnClose(PopupCallback callback);
    PopupBuilder& WithAnimation(std::shared_ptr<IPopupAnimation> animation = {});

    // None when a popup of the same slag already waits, unless `once` is off.
    Task<Popup> Create(bool once = true) const { return Create({}, once); }
    Task<Popup> Create(std::stop_token stop, bool once = true) const;
    Task<Popup> CreateAndShow(bool once = true) const { return CreateAndShow({}, once); }
    Task<Popup> CreateAndShow(std::stop_token stop, bool once = true) const;

    const std::shared_ptr<InfoPopupDesc>& Desc() const { return _desc; }

private:
    IInfoPopupsQueue* _popupsQueue;
    InfoPopupFactory _factory;
    std::shared_ptr<InfoPopupDesc> _desc;
};

// Where every popup of the game begins. They are shown one at a time, first come, first served. "Story" popups use the
// open story's own template, if it has one.
class IPopupBuilderService
{
public:
    virtual ~IPopupBuilderService() = default;
    // One covers the screen.
    virtual bool IsOpen() const { return false; }
    virtual PopupBuilder NewPopup(QString uniqueSlag) = 0;
    virtual PopupBuilder NewAnimatedPopup(QString uniqueSlag) = 0;
    virtual PopupBuilder NewStoryPopup(QString uniqueSlag) = 0;
    virtual PopupBuilder NewStoryAnimatedPopup(QString uniqueSlag) = 0;
};

// Shapes that many screens share.
PopupBuilder NewSimpleOkPopup(IPopupBuilderService& service, LocalizedString title, LocalizedString content,
    LocalizedString ok = "GameUpdateWidget.Ok", QString uniqueSlag = "");
PopupBuilder NewSimpleErrorOkPopup(IPopupBuilderService& service, LocalizedString title, LocalizedString content,
    LocalizedString ok = "GameUpdateWidget.Ok", QString uniqueSlag = "");
// For what has never left the device.
PopupBuilder NewUnsentPopup(IPopupBuilderService& service);
PopupBuilder NewWarningPopup(IPopupBuilderService& service, QString uniqueSlag = "");
// A button that copies the player's id for support, and says so.
PopupBuilder& AddCopyUidButton(PopupBuilder& builder, QString userId);
PopupBuilder& AddCopyUidButton(PopupBuilder& builder, const IAccountService& account);

} // namespace Code
