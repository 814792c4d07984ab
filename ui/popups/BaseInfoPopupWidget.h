#pragma once

#include "platform/Routine.h"
#include "ui/popups/PopupComponents.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

#include <QQmlComponent>

namespace Code {

// A popup on the screen, laid out by its description. Its template gives the box, the places for texts and buttons, and
// a component for each kind of row.
class BaseInfoPopupWidget : public UIWidget, public IInfoPopupWidget
{
    Q_OBJECT
    Q_PROPERTY(Code::CanvasGroup* _bodyCanvasGroup MEMBER _bodyCanvasGroup)
    Q_PROPERTY(Code::CanvasGroup* _blackoutCanvasGroup MEMBER _blackoutCanvasGroup)
    Q_PROPERTY(QQuickItem* _bodyTransform MEMBER _bodyTransform)
    Q_PROPERTY(QQuickItem* _buttonsRoot MEMBER _buttonsRoot)
    Q_PROPERTY(QQuickItem* _contentRoot MEMBER _contentRoot)
    Q_PROPERTY(Code::PopupContent* _title MEMBER _title)
    Q_PROPERTY(bool _alwaysShowCloseButton MEMBER _alwaysShowCloseButton)
    Q_PROPERTY(QQmlComponent* _primaryButton MEMBER _primaryButton)
    Q_PROPERTY(QQmlComponent* _secondaryButton MEMBER _secondaryButton)
    Q_PROPERTY(QQmlComponent* _currencyButton MEMBER _currencyButton)
    Q_PROPERTY(QQmlComponent* _content MEMBER _content)
    Q_PROPERTY(QQmlComponent* _smallContent MEMBER _smallContent)
    Q_PROPERTY(QQmlComponent* _scrollContent MEMBER _scrollContent)
    Q_PROPERTY(QQmlComponent* _uidContent MEMBER _uidContent) // may be missing
    Q_PROPERTY(bool hasErrorTitle READ HasErrorTitle NOTIFY built)
    Q_PROPERTY(bool hasTopCloseButton READ HasTopCloseButton NOTIFY built)
    QML_NAMED_ELEMENT(BaseInfoPopupWidgetBehaviour)
public:
    // Asked when closing begins: may the blackout go too? One refusal keeps it for the next popup.
    Event<bool()> OnHiding;

    ~BaseInfoPopupWidget() override;
    void Construct(IconsService& iconsService, ILocalizationManager& localization);

    void Build(std::shared_ptr<InfoPopupDesc> description);

    bool IsShown() const override { return _isShown; }
    Task<> Show() override;
    Task<> Hide() override { return _isClosed ? Finished() : Hide(true); }
    // Told the queue and the player's callback, it goes with its animation, once, whatever fails on the way.
    void Close() override;
    Task<> WaitForClose() override;
    void CloseFinallyForce() { UIElement::Close(); }

    PopupButton* TryGetButton(const QString& entry) const;
    PopupAnimationParams GetAnimationParams() const;

signals:
    void built();

protected:
    void Awake() override;

private:
    bool HasErrorTitle() const { return _desc && _desc->Title && _desc->Title->Type == PopupTitleType::Error; }
    bool HasTopCloseButton() const { return _alwaysShowCloseButton || (_desc && _desc->IsTopCloseButton); }

    void AddText(QQmlComponent* look, const LocalizedString& text);
    void AddButton(QQmlComponent* look, const std::shared_ptr<PopupButtonDesc>& button);
    template <class T>
    T& AddComponent(QQmlComponent& look, QQuickItem& root);
    void OnButtonClick(const PopupButtonDesc& button);

    Task<> Hide(bool hideBlackout);
    Task<> CloseInOrder();

    CanvasGroup* _bodyCanvasGroup = nullptr;
    CanvasGroup* _blackoutCanvasGroup = nullptr;
    QQuickItem* _bodyTransform = nullptr;
    QQuickItem* _buttonsRoot = nullptr;
    QQuickItem* _contentRoot = nullptr;
    PopupContent* _title = nullptr;
    bool _alwaysShowCloseButton = false;
    QQmlComponent* _primaryButton = nullptr;
    QQmlComponent* _secondaryButton = nullptr;
    QQmlComponent* _currencyButton = nullptr;
    QQmlComponent* _content = nullptr;
    QQmlComponent* _smallContent = nullptr;
    QQmlComponent* _scrollContent = nullptr;
    QQmlComponent* _uidContent = nullptr;

    IconsService* _iconsService = nullptr;
    ILocalizationManager* _localization = nullptr;
    std::shared_ptr<InfoPopupDesc> _desc;
    std::vector<PopupButton*> _buttons;
    Subscriptions _clicks;
    bool _isOnScreen = false; // some of it may be seen
    bool _isShown = false;
    bool _isClosed = false;
    bool _isGone = false;
    Routine _animating;
};

// The application's own popup, on the overlay canvas.
struct BaseInfoPopupWidgetFactory : OverlayUIFactory<BaseInfoPopupWidget>
{
};

} // namespace Code
