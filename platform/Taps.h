#pragma once

#include "platform/Event.h"
#include "platform/FrameLoop.h"

#include <QMouseEvent>
#include <QPointer>
#include <QPointingDevice>

#include <ranges>

namespace Code {

class Button;

// The last taps on windows, of any finger, whatever took them.
class Taps : public QObject
{
public:
    static constexpr double Scatter = 8;     // of a thumb, in millimetres
    static constexpr quint64 Longest = 3000; // milliseconds, for which a tap is remembered

    struct Tap
    {
        quint64 time = 0;
        QPointF place, thumb; // a thumb lies amid its taps
        const QPointingDevice* finger = nullptr;
        QPointer<Button> button;
    };

    static Taps& Shared();

    Event<> Coming; // a finger, and nothing has met it yet

    auto Before(quint64 time) const
    {
        return _last | std::views::filter([time](const Tap& tap) { return tap.time < time; });
    }
    void NoteButton(Button& button, const QMouseEvent& press);

    // Whoever reads on turns pages, meets what is closed or comes too early, until they pause.
    bool HasPaused() const { return IsPause(_readOn); }
    // What a button takes doesn't begin that; but where the thumb lies anyway it goes on with it, unless it was meant
    // for sure.
    void NoteTaken(bool isSure);
    // However long or far the finger went: this was reading.
    void NotePageTurned();

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    Taps();
    void Press(const QMouseEvent& press, double scatter);
    void Lift(const QMouseEvent& release, double scatter);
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
