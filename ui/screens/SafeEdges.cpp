/*
 * Measures the strips between a canvas and its container and offers them to templates as four
 * distances. The canvas is looked for among the parents on completion and on each later change of
 * scene. From then on the container's moves and resizes lead to Measure, which signals only a real
 * change.
 */
#include "ui/screens/SafeEdges.h"

#include "ui/screens/UICanvas.h"

namespace Code {

void SafeEdges::componentComplete()
{
    QQuickItem::componentComplete();
    FindCanvas();
}

// A screen is made before it is put on its canvas.
void SafeEdges::itemChange(ItemChange change, const ItemChangeData& value)
{
    QQuickItem::itemChange(change, value);
    // Before completion there is no need to look: componentComplete does it.
    if (change == ItemSceneChange && isComponentComplete())
        FindCanvas();
}

void SafeEdges::FindCanvas()
{
    UICanvas* canvas = nullptr;
    for (auto* item = parentItem(); item && !canvas; item = item->parentItem())
        canvas = qobject_cast<UICanvas*>(item);
    if (_canvas != canvas) {
        // The former container must no longer trigger measurements here.
        if (_canvas)
            _canvas->Container().disconnect(this);
        _canvas = canvas;
        if (_canvas)
            for (const auto change :
                {&QQuickItem::xChanged, &QQuickItem::yChanged, &QQuickItem::widthChanged, &QQuickItem::heightChanged})
                connect(&_canvas->Container(), change, this, &SafeEdges::Measure);
    }
    Measure();
}

void SafeEdges::Measure()
{
    // Without a canvas all four stay zero.
    QMarginsF edges;
    if (_canvas) {
        const auto& safe = _canvas->Container();
        // A canvas 1920 high with its container at 80 and 1800 high gives 80 above and 40 below.
        edges = {safe.x(), safe.y(), _canvas->width() - safe.x() - safe.width(),
            _canvas->height() - safe.y() - safe.height()};
    }
    if (std::exchange(_edges, edges) != edges)
        emit changed();
}

} // namespace Code
