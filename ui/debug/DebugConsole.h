/*
 * An overlay widget that shows two buttons and turns their clicks into events, so whoever creates
 * it decides which panels they open.
 */
#pragma once

#include "platform/Button.h"
#include "platform/CanvasGroup.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

// The buttons of debug builds, over everything else.
class DebugConsole : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(DebugConsoleBehaviour)
    Q_PROPERTY(CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(Button* _requestStatusPanelButton MEMBER _requestStatusPanelButton)
    Q_PROPERTY(Button* _bundlesStatusPanelButton MEMBER _bundlesStatusPanelButton)
public:
    struct Factory : OverlayUIFactory<DebugConsole>
    {
    };

    Event<> OpenRequestStatusPanelEvent;
    Event<> OpenBundlesStatusPanelEvent;

    // Works through the canvas group and leaves the widget itself in place, so its subscriptions
    // stay as they are.
    void SetVisibility(bool isVisible) { _canvasGroup->SetShown(isVisible); }

protected:
    void Awake() override;

private:
    CanvasGroup* _canvasGroup = nullptr;
    // Both buttons are set from QML and must be there before Awake, which uses them unchecked.
    Button* _requestStatusPanelButton = nullptr;
    Button* _bundlesStatusPanelButton = nullptr;
    Subscriptions _clicks;
};

} // namespace Code
