#include "ui/screens/SafeAreaView.h"

#include "platform/FrameLoop.h"

#include <QQuickWindow>
#include <QScreen>
#include <qpa/qplatformwindow.h>

namespace Code {

void SafeAreaView::Start()
{
    if (!_rectTransform)
        _rectTransform = this;
    if (auto* place = _rectTransform->parentItem()) {
        connect(place, &QQuickItem::widthChanged, this, &SafeAreaView::Refresh);
        connect(place, &QQuickItem::heightChanged, this, &SafeAreaView::Refresh);
    }
    Refresh();
    Forget(Watch());
}

Task<> SafeAreaView::Watch()
{
    for (;; co_await Delay(Seconds(_timeInterval)))
        if (window() && window()->screen()->orientation() != _deviceOrientation)
            Refresh();
}

QRectF SafeAreaView::Anchors(QSizeF screen, QMarginsF covered)
{
    const QRectF safe = QRectF(QPointF(), screen).marginsRemoved(covered);
    return {safe.x() / screen.width(), safe.y() / screen.height(), safe.width() / screen.width(),
        safe.height() / screen.height()};
}

void SafeAreaView::Refresh()
{
    const auto* place = _rectTransform->parentItem();
    if (!window() || !window()->handle() || !place)
        return;
    _deviceOrientation = window()->screen()->orientation();
    const auto anchors = Anchors(window()->size(), window()->handle()->safeAreaMargins());
    _rectTransform->setPosition({place->width() * anchors.x(), place->height() * anchors.y()});
    _rectTransform->setSize({place->width() * anchors.width(), place->height() * anchors.height()});
}

} // namespace Code
