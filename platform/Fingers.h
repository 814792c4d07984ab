#pragma once

#include <QObject>
#include <QPointer>
#include <QPointingDevice>
#include <QQuickWindow>

#include <list>

namespace Code {

// Makes a mouse of every finger on a touch screen, where Qt does so with one finger only. So whatever takes taps and
// drags needs to know the mouse alone, and no finger keeps another one from it. An item gets one finger at a time: the
// next one that lands on it waits until the first has left or rests. A list, with all that lies in it, follows the
// finger that moves. Fingers that land or swipe together are a gesture of the phone's, and tap nothing.
class Fingers : public QObject
{
public:
    // Called by all buttons and drag areas. The first call begins it, for all windows.
    static void Watch();

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    using Lists = std::vector<QPointer<QQuickItem>>;
    struct Finger
    {
        int id;
        const QPointingDevice& mouse;
        QPointF from, at;              // in the scene
        QPointer<QQuickItem> wanted{}; // the item that it landed on
        Lists lists{};                 // that may follow it, the innermost first
        quint64 since = 0;
        QPointF rest = from; // where it was when it last moved
        quint64 moved = 0;
        bool isAccompanied = false; // by one that came or moved at the same time
        bool isWaiting = false;     // until what it wants is free
        bool isAside = false;       // another finger has that item, or draws a list around it
        bool isLate = false;        // it may still drag, but not tap
    };

    Fingers();
    void Press(QQuickWindow& window, const QEventPoint& point, quint64 now);
    void Meet(QQuickWindow& window, Finger& finger, quint64 now);
    void LetIn(QQuickWindow& window, quint64 now);
    void Move(QQuickWindow& window, Finger& finger, quint64 now);
    void Lift(QQuickWindow& window, Finger finger, quint64 now);
    void NoteCompany(Finger& finger, quint64 now);
    bool IsHeld(const QQuickItem* item, quint64 now) const;
    Lists::const_iterator Drawn(const Finger& finger, quint64 now) const;
    void LayAside(Finger& finger, const Finger& comer, const QQuickItem* wanted, quint64 now);
    const QPointingDevice& FreeMouse() const;

    std::list<Finger> _fingers;
    // When and where the last finger landed; long ago at first.
    std::pair<quint64, QPointF> _last{std::numeric_limits<quint64>::max() / 2, {}};
};

} // namespace Code
