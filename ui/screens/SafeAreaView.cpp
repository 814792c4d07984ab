/*
 * Places an item within its parent so that it avoids the window's covered margins, and shifts it
 * up for the keyboard. Start connects the size signals and begins a repeated look at the margins;
 * Update moves the lift along. Both end in Refresh, which computes the whole geometry anew from
 * the parent and the lift, so it may be called at any time.
 */
#include "ui/screens/SafeAreaView.h"

#include "platform/FrameLoop.h"
#include "ui/screens/AboveKeyboard.h"

#include <QQuickWindow>
#include <qpa/qplatformwindow.h>

namespace Code {

namespace {

constexpr auto Pretended = "covered";

} // namespace

void SafeAreaView::Start()
{
    if (!_rectTransform)
        _rectTransform = this;
    if (auto* place = _rectTransform->parentItem()) {
        connect(place, &QQuickItem::widthChanged, this, &SafeAreaView::Refresh);
        connect(place, &QQuickItem::heightChanged, this, &SafeAreaView::Refresh);
    }
    if (window())
        connect(window(), &QWindow::visibleChanged, this, &SafeAreaView::Refresh);
    Refresh();
    Forget(Watch());
}

// Softly, also after what still moves by itself.
void SafeAreaView::Update()
{
    const double left = AboveKeyboard::Lift(*_rectTransform, _lifted) - _lifted;
    if (left == 0)
        return;
    // A fifth of the way each time: of 100 it goes 20, then 16. Less than 1 is done at once, or it
    // would never quite arrive.
    _lifted += std::abs(left) < 1 ? left : left / 5;
    Refresh();
}

Task<> SafeAreaView::Watch()
{
    // Margins can change without a signal that is connected here, hence the repeated look.
    for (;; co_await Delay(Seconds(_timeInterval)))
        Refresh();
}

void SafeAreaView::Pretend(QQuickWindow& window, QMarginsF covered)
{
    window.setProperty(Pretended, QVariant::fromValue(covered));
}

QRectF SafeAreaView::Anchors(QSizeF screen, QMarginsF covered)
{
    // A surface of 1000 by 2000 with 100 covered above and 50 below gives x 0, y 0.05, width 1 and
    // height 0.925.
    const QRectF safe = QRectF(QPointF(), screen).marginsRemoved(covered);
    return {safe.x() / screen.width(), safe.y() / screen.height(), safe.width() / screen.width(),
        safe.height() / screen.height()};
}

void SafeAreaView::Refresh()
{
    const auto* place = _rectTransform->parentItem();
    if (!place)
        return;
    QRectF anchors(0, 0, 1, 1);
    if (window() && window()->handle()) {
        const QMarginsF covered = window()->handle()->safeAreaMargins();
        // Pretended margins are added to the real ones; without the property they are zero.
        anchors = Anchors(window()->size(), covered + window()->property(Pretended).value<QMarginsF>());
    }
    // What the item leaves free itself is taken off: 96 covered and 40 free leave 56, and never
    // less than 0.
    const double above = std::max(0., place->height() * anchors.top() - _freeAbove);
    const double below = std::max(0., place->height() * (1 - anchors.bottom()) - _freeBelow);
    // The lift changes only the position; the height stays, so nothing inside is laid out anew.
    _rectTransform->setPosition({place->width() * anchors.x(), above - _lifted});
    _rectTransform->setSize({place->width() * anchors.width(), place->height() - above - below});
}

} // namespace Code
