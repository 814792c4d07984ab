#pragma once

#include <QObject>
#include <QPointer>
#include <QPointingDevice>
#include <QQuickWindow>

#include <list>

namespace Code {

// Every finger on a touch screen is a mouse of its own. So whatever takes taps and drags goes by the mouse alone, and
// no finger keeps another one from it; Qt makes a mouse of one finger only. An item meets one at a time, the last that
// came. A list, with all that lies in it, follows the one that moves.
class Fingers : public QObject
{
public:
    // From the first item that wants it, in all windows.
    static void Watch();

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    using Lists = std::vector<QPointer<QQuickItem>>;
    struct Finger
    {
        int id;
        const QPointingDevice& mouse;
        QPointF from, at; // in the scene
        Lists lists{};    // that may follow it, the innermost first
        quint64 since = 0;
        QPointF rest = from; // where it was when it last moved
        quint64 moved = 0;
        bool isAside = false; // they follow another one
        bool isLate = false;  // it may still drag, but not tap
    };

    Fingers();
    void Press(QQuickWindow& window, const QEventPoint& point, quint64 now);
    void Move(QQuickWindow& window, Finger& finger, quint64 now);
    void Lift(QQuickWindow& window, const Finger& finger, quint64 now);
    Lists::const_iterator Drawn(const Finger& finger, quint64 now) const;
    void LayAside(QQuickWindow& window, Finger& finger, const Finger& comer, const QQuickItem* wanted, quint64 now);
    const QPointingDevice& FreeMouse() const;

    std::list<Finger> _fingers;
    std::pair<quint64, QPointF> _last; // press
};

} // namespace Code
