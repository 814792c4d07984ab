/*
 * Small behaviours that react to a button or a frame. Those for clicks subscribe in Awake and keep
 * the subscription in a member; UIClickTint follows the pressed state instead, and SetDirty acts
 * in Update.
 */
#include "ui/parts/SmallButtons.h"

#include "ui/screens/UIElement.h"

namespace Code {

void CloseWidgetButton::Awake()
{
    _clicks = _closeButton->Clicked.Subscribe([this] { OnClose(); });
}

void CloseWidgetButton::OnClose()
{
    // Climbs from the parent and closes only the nearest UIElement; with none above, the click
    // does nothing.
    for (auto* item = parentItem(); item; item = item->parentItem())
        if (auto* element = qobject_cast<UIElement*>(item))
            return element->Close();
}

void HidePopupButton::Awake()
{
    for (auto* button : std::as_const(_buttons))
        _clicks += button->Clicked.Subscribe([this] {
            // The pointer turns null when the popup is destroyed, after which the buttons do
            // nothing.
            if (_popup)
                _popup->SetActive(false);
        });
}

void PassClickButton::Awake()
{
    _clicks = _button->Clicked.Subscribe([this] {
        if (_passClickButton)
            _passClickButton->Click();
    });
}

void UIClickTint::Start()
{
    // Tint pairs colours and pictures by index, so _childImages must keep its order and length
    // after this.
    for (auto* image : std::as_const(_childImages))
        _originalColors << image->property("color");
    connect(_button, &Button::pressedChanged, this, &UIClickTint::Tint);
}

void UIClickTint::Tint()
{
    for (qsizetype i = 0; i < _childImages.size(); ++i)
        _childImages[i]->setProperty("color", _button->IsPressed() ? QVariant(_tintColor) : _originalColors[i]);
}

void SetDirty::Update()
{
    if (_graphic)
        _graphic->update();
}

void ToggleButtonUI::Awake()
{
    _clicks = _button->Clicked.Subscribe([this] {
        SetState(!_state);
        // Raised after SetState, so listeners already read the new state.
        ChangedState();
    });
}

void ToggleButtonUI::SetState(bool isOn)
{
    _state = isOn;
    emit stateShown();
}

} // namespace Code
