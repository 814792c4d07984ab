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

bool IsRunning(const QQuickItem& item)
{
    const auto is = [&](const char* state) { return item.property(state).toBool(); };
    return item.inherits("QQuickFlickable") && !is("dragging") && (is("flicking") || is("moving"));
}

// The innermost list around that place, if that or one around it is running.
QQuickItem* ListToStop(const QQuickWindow& window, QPointF place)
{
    QQuickItem* innermost = nullptr;
    for (auto* item = TakerAt(window, place); item; item = item->parentItem()) {
        if (!innermost && item->filtersChildMouseEvents())
            innermost = item;
        if (IsRunning(*item))
            return innermost;
    }
    return nullptr;
}

// What a finger meets that stops a list, in place of whatever lies there. The lists around it see that finger as ever,
// and follow it when it moves.
class Brake : public QQuickItem
{
public:
    Brake(QQuickItem& list, QPointF place) : QQuickItem(&list)
    {
        setAcceptedMouseButtons(Qt::LeftButton);
        setSize({1, 1}); // nothing else is covered
        setPosition(list.mapFromScene(place) - QPointF(0.5, 0.5));
        setZ(std::numeric_limits<float>::max());
        const auto leaveIfNotMet = [this] { _isMet ? void() : Leave(); }; // a quick list takes the finger at once
        QMetaObject::invokeMethod(this, leaveIfNotMet, Qt::QueuedConnection);
    }

protected:
    void mousePressEvent(QMouseEvent* press) override
    {
        press->accept();
        _isMet = true;
    }
    void mouseDoubleClickEvent(QMouseEvent* press) override { press->accept(); }
    void mouseUngrabEvent() override { Leave(); }

private:
    void Leave()
    {
        setVisible(false);
        deleteLater();
    }

    bool _isMet = false;
};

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
    if (!isPress && event->type() != QEvent::MouseButtonRelease)
        return false;
    if (const auto* window = qobject_cast<QQuickWindow*>(receiver); window && isPress)
        Press(*window, static_cast<QMouseEvent&>(*event));
    else if (window)
        Lift(static_cast<QMouseEvent&>(*event));
    return false;
}

bool Taps::StopsList(const QQuickWindow& window, QPointF place)
{
    return ListToStop(window, place);
}

void Taps::Press(const QQuickWindow& window, const QMouseEvent& press)
{
    const auto now = press.timestamp();
    const auto place = press.scenePosition();
    const auto* const finger = press.pointingDevice();
    _scatter = Scatter(window);
    std::erase_if(_last, [now](const Tap& tap) { return now >= tap.time + Remembered; });
    for (auto& tap : _last)
        if (tap.finger == finger)
            tap.finger = nullptr; // has been lifted
    if (_reader == finger)
        _reader = nullptr;
    if (auto* list = ListToStop(window, place))
        new Brake(*list, place); // the list's, until the finger leaves it
    else
        NoteTap({now, place, place, finger});
    Coming();
}

void Taps::NoteTap(Tap tap)
{
    const auto isNear = [&](const Tap& before) { return QLineF(before.thumb, tap.place).length() < _scatter; };
    const auto newestFirst = _last | std::views::reverse;
    const auto before = std::ranges::find_if(newestFirst, isNear);
    if (before != newestFirst.end())
        tap.thumb = (2 * before->thumb + tap.place) / 3;
    NoteReading(tap.finger);
    _last.push_back(std::move(tap));
}

// Who draws a list along doesn't tap.
void Taps::Lift(const QMouseEvent& release)
{
    const auto pressed = std::ranges::find(_last, release.pointingDevice(), &Tap::finger);
    const bool isFar = pressed != _last.end() && QLineF(pressed->place, release.scenePosition()).length() >= _scatter;
    if (isFar)
        _last.erase(pressed);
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
