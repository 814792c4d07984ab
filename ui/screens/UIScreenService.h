#pragma once

#include "platform/Container.h"
#include "ui/screens/UICanvas.h"

namespace Code {

// What the game's window shows: the three canvases on top of each other, scaled to the window at every change of its
// size. They are 1080 wide and as high as the window allows; in a wide window 1920 high and as wide as it allows.
class UIScreenService : public QQuickItem, public IDisposable
{
    Q_OBJECT
public:
    static constexpr double ASPECT_RATIO_WIDE_THRESHOLD = 1.4;

    UIScreenService();
    void ShowIn(QQuickWindow& window);

    void RescaleCanvas();
    // Where there is room beside things, not only below them. Templates ask by Theme.isWide.
    static bool IsWideScreen(QSizeF screen);
    static QSizeF CanvasSize(QSizeF window);

    std::array<UICanvas*, 3> All() { return {&_uiCanvas, &_uiCanvasElement, &_canvasOverlay}; }
    UICanvas& Canvas() { return _uiCanvas; }
    UICanvasElement& CanvasElement() { return _uiCanvasElement; }
    UICanvasOverlay& CanvasOverlay() { return _canvasOverlay; }

    // The program ends: whatever is still open goes, before the services that it uses.
    void Dispose() override;

protected:
    void geometryChange(const QRectF& now, const QRectF& old) override;

private:
    UICanvas _uiCanvas;
    UICanvasElement _uiCanvasElement;
    UICanvasOverlay _canvasOverlay;
};

} // namespace Code
