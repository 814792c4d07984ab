#pragma once

#include "platform/Event.h"

#include <QObject>
#include <QPointF>

class QQuickWindow;

namespace Code {

// Tells in the next frame when a finger, or the mouse's button, was lifted, whatever it hit.
class InputBroadcaster : public QObject
{
    Q_OBJECT
public:
    void ListenTo(QQuickWindow& window);

    // Until the subscription ends.
    Subscription RegisterCallback(std::function<void()> callback) { return _callback.Subscribe(std::move(callback)); }
    // Where in the window that was.
    QPointF Place() const { return _place; }

protected:
    bool eventFilter(QObject* window, QEvent* event) override;

private:
    void Tick();

    bool _isLifted = false;
    QPointF _place;
    Event<> _callback;
    Subscription _ticks;
};

} // namespace Code
