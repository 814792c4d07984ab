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
public:
    struct Factory : OverlayUIFactory<DebugConsole>
    {
    };

    Event<> OpenRequestStatusPanelEvent;

    void SetVisibility(bool isVisible) { _canvasGroup->SetShown(isVisible); }

protected:
    void Awake() override;

private:
    CanvasGroup* _canvasGroup = nullptr;
    Button* _requestStatusPanelButton = nullptr;
    Subscription _clicks;
};

} // namespace Code
