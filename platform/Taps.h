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
        QPointF place, thumb; // a thumb lies amid its taps
        const QPointingDevice* finger = nullptr;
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
        return _last | std::views::filter([time](const Tap& tap) { return tap.time < time; });
    }
    void NoteButton(Button& button, const QMouseEvent& press);

    // Whether the last tap that only read on was two seconds ago: one that turned a page, met something closed or came
    // too early for a button.
    bool HasPaused() const { return IsPause(_readOn); }
    // A button has taken the last tap. That was meant for it if it pays, if the player had paused before, or if the
    // finger came from elsewhere. Otherwise it was one more tap of a thumb that reads on.
    void NoteTaken(bool pays);
    // However long or far the finger went: this was reading.
    void NotePageTurned();

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    Taps();
    void Press(const QQuickWindow& window, const QMouseEvent& press);
    void Lift(const QMouseEvent& release);
    void NoteTap(Tap tap);
    void NoteReading(const QPointingDevice* finger);
    static bool IsPause(Seconds since);
    bool HasComeFromElsewhere() const;

    std::vector<Tap> _last;
    // By the loop's real time.
    Seconds _readOn{-1h}, _readBefore = _readOn;
    double _scatter = 0;                      // in the window's pixels
    const QPointingDevice* _reader = nullptr; // the finger that came last
};

} // namespace Code
