/*
 * Turns a description into rows of texts and buttons, then takes the popup through showing, hiding
 * and closing. Construct and Build must come before Show, which uses the description and its
 * animation. Show and Hide share one animation routine and set the final state themselves once it
 * has run. Closing happens once: it asks about the blackout, calls the description's callback,
 * hides the popup and only then ends it through the base class.
 */
#include "ui/popups/BaseInfoPopupWidget.h"

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "ui/screens/LetLook.h"

#include <QQmlContext>

namespace Code {

namespace {

void Guarded(const std::function<void()>& work)
{
    try {
        work();
    } catch (const std::exception& error) {
        Log::Error(error.what());
    }
}

} // namespace

BaseInfoPopupWidget::~BaseInfoPopupWidget()
{
    // Set before the animation stops, so that a closing which goes on from there doesn't call the
    // base class on a widget that is being destroyed.
    _isGone = true;
    _animating.Stop();
}

void BaseInfoPopupWidget::Construct(IconsService& iconsService, ILocalizationManager& localization)
{
    _iconsService = &iconsService;
    _localization = &localization;
}

void BaseInfoPopupWidget::Awake()
{
    _bodyCanvasGroup->SetShown(false);
    _blackoutCanvasGroup->SetShown(false);
}

void BaseInfoPopupWidget::Build(std::shared_ptr<InfoPopupDesc> description)
{
    _isClosed = false;
    _desc = std::move(description);
    if (_desc->IsBlackouted && _desc->IsBlackoutedOnBuild) {
        // The blackout is seen before Show has run, so the popup counts as on screen and Hide
        // won't return early.
        _blackoutCanvasGroup->SetShown(true);
        _isOnScreen = true;
    }
    if (_desc->Title)
        _title->SetUp(_desc->Title->Text, *_localization);

    // Closing buttons wait here until the other rows are done and so come last: Close, Primary is
    // laid out as Primary, Close. They use the secondary button's template.
    std::vector<std::shared_ptr<PopupButtonDesc>> closeButtons;
    for (const auto& row : _desc->Rows) {
        if (const auto* content = std::get_if<PopupContentDesc>(&row))
            AddText(content->Type == PopupContentType::Small ? _smallContent : _content, content->Text);
        else if (const auto* scroll = std::get_if<PopupScrollDesc>(&row))
            AddText(_scrollContent, scroll->Text);
        else if (const auto* uid = std::get_if<PopupUidDesc>(&row))
            AddText(_uidContent, ToConstantLocalizedString(uid->Text()));
        else if (const auto& button = std::get<std::shared_ptr<PopupButtonDesc>>(row);
            button->Type == PopupButtonType::Close)
            closeButtons.push_back(button);
        else
            AddButton(button->Type == PopupButtonType::Primary     ? _primaryButton
                      : button->Type == PopupButtonType::Secondary ? _secondaryButton
                                                                   : _currencyButton,
                button);
    }
    for (const auto& button : closeButtons)
        AddButton(_secondaryButton, button);
    emit built();
}

template <class T>
T& BaseInfoPopupWidget::AddComponent(QQmlComponent& look, QQuickItem& root)
{
    // The parents are set between the two halves of the creation, so that the component has its
    // place when it completes. The cast gives null both for a failed creation and for a wrong
    // type.
    auto* made = look.beginCreate(qmlContext(this));
    auto* component = qobject_cast<T*>(made);
    if (!component)
        throw std::runtime_error("a row of the popup's template is no " + std::string(TypeName<T>()));
    component->setParent(this);
    component->setParentItem(&root);
    look.completeCreate();
    return *component;
}

void BaseInfoPopupWidget::AddText(QQmlComponent* look, const LocalizedString& text)
{
    // A template without this component leaves the row out.
    if (look)
        AddComponent<PopupContent>(*look, *_contentRoot).SetUp(text, *_localization);
}

void BaseInfoPopupWidget::AddButton(QQmlComponent* look, const std::shared_ptr<PopupButtonDesc>& desc)
{
    auto& button = AddComponent<PopupButton>(*look, *_buttonsRoot);
    button.SetUp(*_iconsService, *_localization, desc);
    _clicks += button.OnClick.Subscribe([this](const PopupButtonDesc& pressed) { OnButtonClick(pressed); });
    _buttons.push_back(&button);
}

void BaseInfoPopupWidget::OnButtonClick(const PopupButtonDesc& button)
{
    // Hide and closing switch this off, so a press during the way out does nothing.
    if (!_bodyCanvasGroup->IsInteractable())
        return;
    if (button.Type == PopupButtonType::Close)
        Close();
    else if (const auto callback = button.Callback)
        Guarded([&] { callback(*this); });
}

Task<> BaseInfoPopupWidget::Show()
{
    if (_isShown || _isClosed)
        co_return;
    // Each run gets its own stop token. A second Show during the animation begins it anew, as
    // _isShown is set only at the end.
    const auto stop = _animating.Restart();
    _isOnScreen = true;
    _bodyCanvasGroup->SetInteractable(true);
    _bodyCanvasGroup->SetBlocksTaps(true);
    _blackoutCanvasGroup->SetBlocksTaps(true);
    Forget(LetLook(*_bodyTransform, UntilPopupIsSeen, stop));
    if (co_await IsCancelled(_desc->PopupAnimation->ShowAnimation(GetAnimationParams(), _desc->IsBlackouted, stop)))
        co_return; // hidden or gone meanwhile
    // The end state is set here because an animation need not reach it: NoneAnimation moves
    // nothing at all.
    _bodyCanvasGroup->SetAlpha(1);
    _bodyTransform->setScale(1);
    if (_desc->IsBlackouted)
        _blackoutCanvasGroup->SetAlpha(1);
    _isShown = true;
}

Task<> BaseInfoPopupWidget::Hide(bool hideBlackout)
{
    if (!_isOnScreen)
        co_return;
    const auto stop = _animating.Restart();
    _bodyCanvasGroup->SetInteractable(false);
    // A cancelled hiding leaves the flags as they are, so the popup still counts as on screen.
    if (co_await IsCancelled(_desc->PopupAnimation->HideAnimation(GetAnimationParams(), hideBlackout, stop)))
        co_return;
    _bodyCanvasGroup->SetShown(false);
    if (hideBlackout)
        _blackoutCanvasGroup->SetShown(false);
    _isShown = _isOnScreen = false;
}

void BaseInfoPopupWidget::Close()
{
    if (!_isClosed)
        Forget(CloseInOrder());
}

Task<> BaseInfoPopupWidget::CloseInOrder()
{
    // Set before anything is called: a callback that closes the popup again finds it closed
    // already, Show refuses from now on, and WaitForClose can finish without waiting for the
    // animation.
    _isClosed = true;
    _bodyCanvasGroup->SetInteractable(false);
    bool hideBlackout = true;
    // Answers of true and false give a count of 1 and keep the blackout; no refusal gives 0 and
    // lets it go. If asking throws, it goes too.
    Guarded([&] { hideBlackout = !std::ranges::count(OnHiding(), false); });
    if (const auto onClose = _desc->OnClose)
        Guarded([&] { onClose(*this); });
    // Guarded takes plain functions and can't await, so this step catches for itself. The popup
    // must end even when its animation fails.
    try {
        co_await Hide(hideBlackout);
    } catch (const std::exception& error) {
        LogFailure("BaseInfoPopupWidget", error);
    }
    if (!_isGone)
        UIElement::Close();
}

Task<> BaseInfoPopupWidget::WaitForClose()
{
    return Settled(WaitUntil([this] { return _isClosed; }));
}

PopupButton* BaseInfoPopupWidget::TryGetButton(const QString& entry) const
{
    // The first match in the order of adding, so closing buttons are found last.
    const auto found = std::ranges::find(_buttons, entry, &PopupButton::Entry);
    return found == _buttons.end() ? nullptr : *found;
}

PopupAnimationParams BaseInfoPopupWidget::GetAnimationParams() const
{
    return {*_bodyCanvasGroup, *_blackoutCanvasGroup, *_bodyTransform, *_buttonsRoot};
}

} // namespace Code
