/*
 * Collects titles, rows, buttons and settings in one shared description, which Create passes to
 * the queue together with the factory that makes the popup. CreateAndShow adds the showing once
 * the queue has delivered. The free functions below start from a service's builder and fill in
 * common shapes, among them a button that copies the player's id and then changes its own look.
 * The order of the calls matters for rows, which are laid out as they were added, save that
 * closing buttons go last.
 */
#include "platform/Log.h"
#include "server/AnalyticsEvent.h"
#include "server/IAccountService.h"
#include "ui/popups/BaseInfoPopupWidget.h"
#include "ui/popups/IPopupBuilderService.h"

#include <QClipboard>
#include <QGuiApplication>

namespace Code {

PopupBuilder::PopupBuilder(IInfoPopupsQueue& popupsQueue, InfoPopupFactory factory, QString uniqueSlag,
    std::shared_ptr<IPopupAnimation> animation)
    : _popupsQueue(&popupsQueue), _factory(std::move(factory)),
      _desc(std::make_shared<InfoPopupDesc>(std::move(uniqueSlag)))
{
    // Goes through the setter so that a null animation becomes NoneAnimation: the popup calls its
    // animation without a check.
    WithAnimation(std::move(animation));
}

PopupBuilder& PopupBuilder::WithTitle(LocalizedString text, PopupTitleType type)
{
    _desc->Title = PopupTitleDesc{std::move(text), type};
    return *this;
}

PopupBuilder& PopupBuilder::AddContent(LocalizedString text)
{
    // Only an empty key is dropped; an empty constant still makes a row.
    if (text.IsConstant() || !text.Entry().isEmpty())
        _desc->Rows.push_back(PopupContentDesc{std::move(text)});
    return *this;
}

PopupBuilder& PopupBuilder::AddSmallContent(LocalizedString text)
{
    // No check for an empty key here, unlike AddContent.
    _desc->Rows.push_back(PopupContentDesc{std::move(text), PopupContentType::Small});
    return *this;
}

PopupBuilder& PopupBuilder::AddScroll(LocalizedString text)
{
    _desc->Rows.push_back(PopupScrollDesc{std::move(text)});
    return *this;
}

PopupBuilder& PopupBuilder::AddUidContent(QString userId)
{
    _desc->Rows.push_back(PopupUidDesc{std::move(userId)});
    return *this;
}

PopupBuilder& PopupBuilder::AddPrimaryButton(LocalizedString title, PopupCallback callback)
{
    return AddButton(std::move(title), PopupButtonType::Primary, std::move(callback));
}

PopupBuilder& PopupBuilder::AddSecondaryButton(LocalizedString title, PopupCallback callback)
{
    return AddButton(std::move(title), PopupButtonType::Secondary, std::move(callback));
}

PopupBuilder& PopupBuilder::AddDefaultCloseButton(LocalizedString title)
{
    return AddButton(std::move(title), PopupButtonType::Close);
}

PopupBuilder& PopupBuilder::AddCurrencyButton(
    LocalizedString title, PopupCurrencyIconType icon, QString amount, PopupCallback callback)
{
    // Capturing by reference and moving out of the arguments works because the function is called
    // once, before AddButton returns.
    return AddButton([&](PopupButtonBuilder& button) {
        button.WithTitle(std::move(title))
            .OfType(PopupButtonType::Currency)
            .WithCurrency(icon, std::move(amount))
            .OnClick(std::move(callback));
    });
}

PopupBuilder& PopupBuilder::AddButton(LocalizedString title, PopupButtonType type, PopupCallback callback)
{
    // Disabled stands for no icon: the overload below passes on only other values.
    return AddButton(std::move(title), {type, PopupIconType::Disabled, PopupIconType::Disabled}, std::move(callback));
}

PopupBuilder& PopupBuilder::AddButton(LocalizedString title, ButtonIconArgs icons, PopupCallback callback)
{
    return AddButton([&](PopupButtonBuilder& button) {
        button.WithTitle(std::move(title)).OfType(icons.PopupButtonType).OnClick(std::move(callback));
        if (icons.LeftIconType != PopupIconType::Disabled)
            button.WithLeftIcon(icons.LeftIconType);
        if (icons.RightIconType != PopupIconType::Disabled)
            button.WithRightIcon(icons.RightIconType);
    });
}

PopupBuilder& PopupBuilder::AddButton(const std::function<void(PopupButtonBuilder&)>& configure)
{
    PopupButtonBuilder button;
    configure(button);
    // The row shares the button's description instead of copying it, so a later change to that
    // object is seen through the row as well.
    _desc->Rows.push_back(button.Desc);
    return *this;
}

PopupBuilder& PopupBuilder::WithCloseButtons(std::optional<LocalizedString> title, bool withTopCloseButton)
{
    // Without a title no button is added, and only the setting for the top button changes.
    if (title)
        AddDefaultCloseButton(*title);
    return WithTopCloseButton(withTopCloseButton);
}

PopupBuilder& PopupBuilder::WithTopCloseButton(bool enabled)
{
    _desc->IsTopCloseButton = enabled;
    return *this;
}

PopupBuilder& PopupBuilder::WithoutBlackout(bool isEnabled)
{
    // The argument is the blackout's new state: the default false takes it away, true brings it
    // back.
    _desc->IsBlackouted = isEnabled;
    return *this;
}

PopupBuilder& PopupBuilder::OnClose(PopupCallback callback)
{
    _desc->OnClose = std::move(callback);
    return *this;
}

PopupBuilder& PopupBuilder::WithAnimation(std::shared_ptr<IPopupAnimation> animation)
{
    _desc->PopupAnimation = animation ? std::move(animation) : std::make_shared<NoneAnimation>();
    return *this;
}

Task<PopupBuilder::Popup> PopupBuilder::Create(std::stop_token stop, bool once) const
{
    // Copies of a builder share one description, so a change made through one of them after this
    // call still reaches what was passed to the queue.
    return _popupsQueue->AddPopupToQueueWaitForCreation(_desc, _factory, once, std::move(stop));
}

namespace {

// Takes the task alone, so the builder isn't needed once this has begun. It finishes when the
// popup has been shown, not when it is closed, and passes on an empty result without showing
// anything.
Task<PopupBuilder::Popup> ShowCreated(Task<PopupBuilder::Popup> creation)
{
    const auto popup = co_await creation;
    if (popup)
        co_await popup->Show();
    co_return popup;
}

PopupBuilder NewOkPopup(IPopupBuilderService& service, PopupTitleType type, LocalizedString title,
    LocalizedString content, LocalizedString ok, QString uniqueSlag)
{
    // The chain ends in a reference to a temporary builder, so a copy is returned; it keeps the
    // same description. The button needs its callback to close, because a primary button doesn't
    // do so by itself.
    return service.NewAnimatedPopup(std::move(uniqueSlag))
        .WithTitle(std::move(title), type)
        .AddContent(std::move(content))
        .AddPrimaryButton(std::move(ok), [](IInfoPopupWidget& popup) { popup.Close(); });
}

void CopyUid(IInfoPopupWidget& popup, const QString& userId)
{
    // The text must match the title given in AddCopyUidButton, or the button isn't found and
    // nothing is copied. A popup of another class makes the cast throw.
    auto* button = dynamic_cast<BaseInfoPopupWidget&>(popup).TryGetButton("CopyUID");
    if (!button)
        return Log::Warning("Button with entry CopyUID not fount!");
    QGuiApplication::clipboard()->setText(userId);
    // The popup stays open, so the player sees the new title and the check mark.
    button->Change(
        [](PopupButtonBuilder& copied) { copied.WithTitle("UIDCopied").WithLeftIcon(PopupIconType::Check); });
    AnalyticsEvent::ChangedSettings("UIDCopy", "true");
}

} // namespace

Task<PopupBuilder::Popup> PopupBuilder::CreateAndShow(std::stop_token stop, bool once) const
{
    return ShowCreated(Create(std::move(stop), once));
}

PopupBuilder NewSimpleOkPopup(IPopupBuilderService& service, LocalizedString title, LocalizedString content,
    LocalizedString ok, QString uniqueSlag)
{
    return NewOkPopup(service, PopupTitleType::Default, title, content, ok, uniqueSlag);
}

PopupBuilder NewSimpleErrorOkPopup(IPopupBuilderService& service, LocalizedString title, LocalizedString content,
    LocalizedString ok, QString uniqueSlag)
{
    return NewOkPopup(service, PopupTitleType::Error, title, content, ok, uniqueSlag);
}

PopupBuilder NewUnsentPopup(IPopupBuilderService& service)
{
    return NewSimpleErrorOkPopup(service, "NetworkFailed.Header", "NetworkFailed.NothingDone");
}

PopupBuilder NewWarningPopup(IPopupBuilderService& service, QString uniqueSlag)
{
    // The closing button can be described before the text, as the popup keeps texts and buttons in
    // separate places. The false leaves out the top button, unless the template always shows it.
    return service.NewAnimatedPopup(std::move(uniqueSlag))
        .WithErrorTitle("Resrart.Attention")
        .WithCloseButtons(PopupBuilder::DEFAULT_CLOSE_BUTTON, false)
        .AddContent("Something.Went.Wrong");
}

PopupBuilder& AddCopyUidButton(PopupBuilder& builder, QString userId)
{
    // Without an id there is nothing to copy, so the builder goes back unchanged.
    if (userId.isEmpty())
        return builder;
    // The callback owns the id, since it is pressed long after this function has returned.
    return builder.AddPrimaryButton(
        "CopyUID", [userId = std::move(userId)](IInfoPopupWidget& popup) { CopyUid(popup, userId); });
}

PopupBuilder& AddCopyUidButton(PopupBuilder& builder, const IAccountService& account)
{
    // The id is read now, while the popup is described; a later change of account doesn't alter
    // what the button copies.
    return AddCopyUidButton(builder, account.GetUId());
}

} // namespace Code
