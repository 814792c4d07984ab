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

// The last taps on all windows, of any finger, whatever took them. By these buttons tell a tap that is meant for them
// from one that only reads on in the story.
class Taps : public QObject
{
public:
    // How far apart the taps of one thumb on one place may lie, in the window's pixels. A finger that moves farther is
    // swiping, and doesn't tap.
    static double Scatter(const QWindow& window);

    struct Tap
    {
        quint64 time = 0;
        QPointF place, thumb;                    // where it fell; about where that thumb rests, by its last taps
        const QPointingDevice* finger = nullptr; // null once it has left
        Seconds read{};                          // by the loop's real time
        bool readsOn = true;
        bool isFromElsewhere = false; // no other tap fell near it since the last pause
        bool isSwipe = false, drawsList = false;
        QPointer<Button> button{};
        bool hasPaid = false;
    };

    static Taps& Shared();

    Event<> Coming; // a finger has landed, and nothing in the window knows of it yet

    // Whether a finger that lands there only stops a list that is running on by itself. It taps nothing, and can draw
    // the list on.
    static bool StopsList(const QQuickWindow& window, QPointF place);

    auto Before(quint64 time) const
    {
        return _last | std::views::filter([time](const Tap& tap) { return tap.time < time && !tap.isSwipe; });
    }
    void NoteButton(Button& button, const QMouseEvent& press);

    // Whether the last tap that only read on was two seconds ago or more: one that turned a page, met something closed
    // or came too early for a button.
    bool HasPaused() const { return HasPausedBefore(nullptr); }
    // A button has taken the last tap. That was meant for it if it pays, if the player had paused before, or if the
    // finger came from elsewhere. Otherwise it was one more tap of a thumb that reads on.
    void NoteTaken(bool pays);
    // Says that the player is reading on just now, though no tap tells so: a finger lies on a dark button, or has just
    // left one.
    void NoteReading();

    // Whether a finger lies on any window, perhaps to tap something there.
    bool IsTouched() const { return std::ranges::any_of(_last, &Tap::finger); }
    // Whether a finger lies on the item, and hides it.
    bool LieOn(const QQuickItem& item) const;
    // The finger has gone, and no release will tell of it.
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
