/*
 * Stacks the canvases in one item that follows the size of the window's content, and gives them a
 * common size and scale. A size change runs through setSize and geometryChange to RescaleCanvas,
 * which gets the size in canvas units from CanvasSize.
 */
#include "ui/screens/UIScreenService.h"

#include "ui/screens/UIElement.h"

#include <QQuickWindow>

namespace Code {

UIScreenService::UIScreenService()
{
    for (auto* canvas : All()) {
        canvas->setParentItem(this);
        // Scaling from the top left keeps a canvas in its parent's corner; from the default
        // origin, the centre, it would shift.
        canvas->setTransformOrigin(TopLeft);
        canvas->setSize(UICanvas::ReferenceResolution);
    }
}

void UIScreenService::ShowIn(QQuickWindow& window)
{
    setParentItem(window.contentItem());
    const auto fill = [this, &window] { setSize(window.contentItem()->size()); };
    connect(window.contentItem(), &QQuickItem::widthChanged, this, fill);
    connect(window.contentItem(), &QQuickItem::heightChanged, this, fill);
    fill();
}

QSizeF UIScreenService::CanvasSize(QSizeF window)
{
    const auto reference = UICanvas::ReferenceResolution;
    if (window.isEmpty())
        return reference;
    // A window of 1000 by 2000 has the quotient 2 and gives 1080 by 2160; one of 2000 by 1000 has
    // 0.5 and gives 3840 by 1920.
    const double quotient = window.height() / window.width();
    if (quotient <= ASPECT_RATIO_WIDE_THRESHOLD)
        return {reference.height() / quotient, reference.height()};
    return {reference.width(), reference.width() * quotient};
}

void UIScreenService::RescaleCanvas()
{
    if (size().isEmpty())
        return;
    const auto canvasSize = CanvasSize(size());
    for (auto* canvas : All()) {
        canvas->setSize(canvasSize);
        // CanvasSize keeps the window's proportions in both cases, so the factor taken from the
        // width fits the height too.
        canvas->setScale(width() / canvasSize.width());
    }
}

bool UIScreenService::IsWideScreen(QSizeF screen)
{
    return screen.height() < screen.width() * ASPECT_RATIO_WIDE_THRESHOLD;
}

void UIScreenService::Dispose()
{
    const std::array<QQuickItem*, 7> places{&_uiCanvas.Container(), &_uiCanvasElement.Container(),
        &_canvasOverlay.Container(), &_canvasOverlay.AboveEverythingContainer(), &_uiCanvas, &_uiCanvasElement,
        &_canvasOverlay};
    for (auto* place : places)
        for (auto* item : place->childItems())
            if (auto* element = qobject_cast<Behaviour*>(item))
                element->DestroyNow();
}

void UIScreenService::geometryChange(const QRectF& now, const QRectF& old)
{
    QQuickItem::geometryChange(now, old);
    RescaleCanvas();
}

} // namespace Code
