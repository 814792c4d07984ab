#include "platform/Taps.h"

#include "platform/Button.h"
#include "platform/Layout.h"

#include <QLineF>

namespace Code {

namespace {

constexpr quint64 Remembered = 3000; // milliseconds

// A list that it draws along.
bool IsDrag(const QMouseEvent& release)
{
    const auto* holder = qobject_cast<const QQuickItem*>(release.exclusivePointGrabber());
    return holder && holder->keepMouseGrab();
}

} // namespace

Taps::Taps()
{
    QCoreApplication::instance()->installEventFilter(this);
}

Taps& Taps::Shared()
{
    static Taps taps;
    return taps;
}

double Taps::Scatter(const QWindow& window)
{
    return 8 * Millimetre(window);
}

bool Taps::eventFilter(QObject* receiver, QEvent* event)
{
    const bool isPress = event->type() == QEvent::MouseButtonPress;
    if (receiver->isWindowType() && (isPress || event->type() == QEvent::MouseButtonRelease)) {
        const double scatter = Scatter(static_cast<QWindow&>(*receiver));
        (this->*(isPress ? &Taps::Press : &Taps::Lift))(static_cast<QMouseEvent&>(*event), scatter);
    }
    return false;
}

void Taps::Press(const QMouseEvent& press, double scatter)
{
    const auto now = press.timestamp();
    _scatter = scatter;
    std::erase_if(_last, [now](const Tap& tap) { return now >= tap.time + Remembered; });
    const auto place = press.scenePosition();
    const auto isNear = [&](const Tap& tap) { return QLineF(tap.thumb, place).length() < scatter; };
    const auto newestFirst = _last | std::views::reverse;
    const auto before = std::ranges::find_if(newestFirst, isNear);
    const auto thumb = before == newestFirst.end() ? place : (2 * before->thumb + place) / 3;
    _last.push_back({now, place, thumb, press.pointingDevice()});
    NoteReading(press.pointingDevice());
    Coming();
}

// Who draws a list along doesn't tap.
void Taps::Lift(const QMouseEvent& release, double scatter)
{
    const auto newestFirst = _last | std::views::reverse;
    const auto pressed = std::ranges::find(newestFirst, release.pointingDevice(), &Tap::finger);
    const bool isFar =
        pressed != newestFirst.end() && QLineF(pressed->place, release.scenePosition()).length() >= scatter;
    if (isFar)
        _last.erase(std::prev(pressed.base()));
    if (_reader == release.pointingDevice() && (isFar || IsDrag(release)))
        _readOn = _readBefore;
}

void Taps::NoteButton(Button& button, const QMouseEvent& press)
{
    for (auto& tap : _last)
        if (tap.time == press.timestamp() && tap.place == press.scenePosition())
            tap.button = &button;
}

// What has waited for a long frame came after the time that the loop still has.
void Taps::NoteReading(const QPointingDevice* finger)
{
    if (!FrameLoop::Exists())
        return;
    auto& loop = FrameLoop::Current();
    _reader = finger;
    _readBefore = std::exchange(_readOn, loop.RealTime());
    loop.Post([this, &loop, noted = _readOn] {
        for (auto* time : {&_readOn, &_readBefore})
            if (*time == noted)
                *time = loop.RealTime();
    });
}

// What was tapped during the last frame may still wait for it to end.
bool Taps::IsPause(Seconds since)
{
    constexpr Seconds pause = 2s;
    const auto& loop = FrameLoop::Current();
    const auto passed = loop.RealTime() - since;
    return passed - Seconds(loop.RealDeltaTime()) >= pause || passed < 0s; // that was in another loop
}

// Whoever reads on moves up to twice as far as a thumb scatters.
bool Taps::HasComeFromElsewhere() const
{
    if (_last.empty()) // the press came by itself
        return false;
    const auto& now = _last.back();
    return std::none_of(_last.begin(), std::prev(_last.end()),
        [&](const Tap& tap) { return QLineF(tap.place, now.place).length() < 2 * _scatter; });
}

void Taps::NotePageTurned()
{
    _readOn = _readBefore = FrameLoop::Current().RealTime();
}

void Taps::NoteTaken(bool pays)
{
    if (!_last.empty())
        _last.back().hasPaid = pays;
    if (pays || !FrameLoop::Exists() || IsPause(_readBefore) || HasComeFromElsewhere())
        _readOn = _readBefore;
}

} // namespace Code
