#pragma once

#include "platform/FrameLoop.h"

#include <QColor>
#include <QEasingCurve>

namespace Code {

template <class T>
T Between(const T& from, const T& to, double part)
{
    return from + (to - from) * part;
}
QColor Between(const QColor& from, const QColor& to, double part);

// Values that change over time, written the way one would say it:
//
//     _fade = Tween(0, 1, 300ms, [this](double alpha) { _group->SetAlpha(alpha); })
//                 .And(20, 0, 500ms, [this](double y) { setY(y); }, QEasingCurve::OutBack)
//                 .Wait(2s)
//                 .Then([this] { Close(); })
//                 .Start(Life());
//
// It is started once, runs in game time whether or not the handle is kept, and can be awaited. What begins at once, and
// a tween without duration as a whole, happens within Start.
class Tween
{
public:
    // Nothing: to be followed by other parts, or assigned later.
    Tween();
    template <class T, class U>
    Tween(T from, U to, Seconds duration, auto set, QEasingCurve ease = QEasingCurve::OutCubic) : Tween()
    {
        using Value = std::conditional_t<std::is_arithmetic_v<T>, double, T>;
        AddPart(duration, [from = Value(from), to = Value(to), set, ease](
                              double part) { set(part < 1 ? Between(from, to, ease.valueForProgress(part)) : to); });
    }
    explicit Tween(std::function<void()> call);

    // After all that was said before; takes what a Tween is made of, or a whole one.
    template <class... Part>
    Tween& Then(Part&&... part)
    {
        return Add(Tween(std::forward<Part>(part)...), Duration());
    }
    // Beginning together with what was said last.
    template <class... Part>
    Tween& And(Part&&... part)
    {
        return Add(Tween(std::forward<Part>(part)...), LastStart());
    }
    Tween& Wait(Seconds duration);
    // All that was said before happens again and again, until it is killed or completed.
    Tween& Forever();

    // Killed when `life` stops. When `skip` stops, it jumps to its end.
    Tween& Start(std::stop_token life, std::stop_token skip = {});

    bool IsRunning() const;
    // Jumps to the end: all that was still to come happens now, the calls included.
    void Complete();
    // Stops where it stands; nothing after that happens, and whoever awaits it is cancelled.
    void Kill();

    // Done at the end, Cancelled when killed.
    Task<> Ended() const;

private:
    struct State;

    void AddPart(Seconds duration, std::function<void(double)> apply);
    Tween& Add(const Tween& other, Seconds start);
    Seconds Duration() const;
    Seconds LastStart() const;

    std::shared_ptr<State> _state;
};

} // namespace Code
