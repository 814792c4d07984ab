#pragma once

#include "platform/Button.h"
#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

// Covers the screen while the caches are cleared; then says so, and then that the game has to be started anew. Only the
// gallery shows it: the game has a popup for that.
class ClearCacheWidget : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(ClearCacheWidgetBehaviour)
    Q_PROPERTY(CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(Code::SimpleLoadingScreen* _simpleLoadingScreen MEMBER _simpleLoadingScreen)
    Q_PROPERTY(Code::Button* _okButton MEMBER _okButton)
    Q_PROPERTY(bool needsRestart MEMBER _needsRestart NOTIFY needsRestartChanged)
public:
    struct Factory : OverlayUIFactory<ClearCacheWidget>
    {
    };

    // To be called when the caches are clear.
    void Show();

signals:
    void needsRestartChanged();

protected:
    void Awake() override;

private:
    CanvasGroup* _canvasGroup = nullptr;
    SimpleLoadingScreen* _simpleLoadingScreen = nullptr;
    Button* _okButton = nullptr;
    bool _needsRestart = false;
    Subscription _clicks;
};

} // namespace Code
