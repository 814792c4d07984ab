#pragma once

#include "platform/Event.h"
#include "platform/FrameLoop.h"

#include <QMouseEvent>
#include <QPointer>
#include <QPointingDevice>
#include <QQuickWindow>

#include <ranges>

namespace Code {

class Button;

// The last taps on windows, of any finger, whatever took them.
class Taps : public QObject
{
public:
    // How far a thumb's taps on one place lie apart, in the window's pixels. Who goes farther doesn't tap.
    static double Scatter(const QWindow& window);

    struct Tap
    {
        quint64 time = 0;
        QPointF place, thumb;                    // a thumb lies amid its taps
        const QPointingDevice* finger = nullptr; // as long as it lies there
        Seconds read{};                          // by the loop's real time
        bool readsOn = true;
        bool isFromElsewhere = false; // nobody has tapped there since the last pause
        bool isSwipe = false, drawsList = false;
        QPointer<Button> button{};
        bool hasPaid = false;
    };

    static Taps& Shared();

    Event<> Coming; // a finger, and nothing has met it yet

    // Whether a finger that lands there only stops a list that is running on by itself. It taps nothing, and can draw
    // the list on.
    static bool StopsList(const QQuickWindow& window, QPointF place);

    auto Before(quint64 time) const
    {
        return _last | std::views::filter([time](const Tap& tap) { return tap.time < time && !tap.isSwipe; });
    }
    void NoteButton(Button& button, const QMouseEvent& press);

    // Whether the last tap that only read on was two seconds ago: one that turned a page, met something closed or came
    // too early for a button.
    bool HasPaused() const { return HasPausedBefore(nullptr); }
    // A button has taken the last tap. That was meant for it if it pays, if the player had paused before, or if the
    // finger came from elsewhere. Otherwise it was one more tap of a thumb that reads on.
    void NoteTaken(bool pays);
    // Whatever the fingers do: somebody reads on just now.
    void NoteReading();

    // Whether a finger hides it.
    bool LieOn(const QQuickItem& item) const;
    // It has left, and hasn't tapped.
    void Forget(const QPointingDevice& finger);

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    Taps();
    void Press(const QQuickWindow& window, const QMouseEvent& press);
    void Move(const QMouseEvent& move);
    void Lift(const QMouseEvent& release);
    void NoteTap(Tap tap);
    Tap* TapOf(const QPointingDevice* finger);
    bool HasPausedBefore(const Tap* tap) const;

    std::vector<Tap> _last;
    Seconds _read{-1h};  // by the loop's real time
    double _scatter = 0; // in the window's pixels
};

} // namespace Code
