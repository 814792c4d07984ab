#include "platform/Taps.h"

#include "platform/Button.h"
#include "platform/Layout.h"

#include <QLineF>

namespace Code {

namespace {

constexpr quint64 Remembered = 3000, ReadersPause = 2000; // milliseconds

// Whether the finger draws a list along.
bool IsDrag(const QMouseEvent& finger)
{
    const auto* holder = qobject_cast<const QQuickItem*>(finger.exclusivePointGrabber());
    return holder && holder->keepMouseGrab();
}

// Whether it is a list that runs on by itself. One that stands at its end may still be `moving`, by parts of a pixel.
bool IsRunning(const QQuickItem& item)
{
    return item.inherits("QQuickFlickable") && item.property("flicking").toBool() &&
           !item.property("dragging").toBool();
}

// The innermost list around that place, if that list or one around it is running on by itself; else null.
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

// Lies under a finger that stops a running list, so that the finger presses nothing else. The lists around it see that
// finger as ever, and follow it when it moves.
class Brake : public QQuickItem
{
public:
    Brake(QQuickItem& list, QPointF place) : QQuickItem(&list)
    {
        setAcceptedMouseButtons(Qt::LeftButton);
        setSize({1, 1}); // other fingers still meet what lies around it
        setPosition(list.mapFromScene(place) - QPointF(0.5, 0.5));
        setZ(std::numeric_limits<float>::max());
        const auto leaveIfNotMet = [this] { _isMet ? void() : Leave(); }; // a quick list may take the finger first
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

// Whether so much time has passed since then that the player has paused. The last frame doesn't count: what was tapped
// during it may not have been told yet.
bool IsPause(Seconds since)
{
    if (!FrameLoop::Exists())
        return true;
    const auto& loop = FrameLoop::Current();
    const auto passed = loop.RealTime() - since;
    return passed - Seconds(loop.RealDeltaTime()) >= ReadersPause * 1ms || passed < 0s; // negative: of another loop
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
    const auto type = event->type();
    if (type != QEvent::MouseButtonPress && type != QEvent::MouseMove && type != QEvent::MouseButtonRelease)
        return false;
    const auto* window = qobject_cast<QQuickWindow*>(receiver);
    if (!window)
        return false;
    const auto& finger = static_cast<QMouseEvent&>(*event);
    if (type == QEvent::MouseButtonPress)
        Press(*window, finger);
    else if (type == QEvent::MouseMove)
        Move(finger);
    else
        Lift(finger);
    return false;
}

bool Taps::StopsList(const QQuickWindow& window, QPointF place)
{
    return ListToStop(window, place);
}

void Taps::Press(const QQuickWindow& window, const QMouseEvent& press)
{
    _scatter = Scatter(window);
    Forget(*press.pointingDevice());
    const auto place = press.scenePosition();
    if (auto* list = ListToStop(window, place))
        new Brake(*list, place); // belongs to the list, and goes when the finger leaves it
    else
        NoteTap({.time = press.timestamp(), .place = place, .thumb = place, .finger = press.pointingDevice()});
    Coming();
}

// Remembers a tap, and forgets the old ones after a pause. Without one, a thumb's last tap is remembered until it comes
// back to its place, however slowly: the player may be reading on with several thumbs.
void Taps::NoteTap(Tap tap)
{
    const auto isOld = [&](const Tap& last) { return !last.finger && tap.time >= last.time + Remembered; };
    const auto isNear = [&](const Tap& last) { return QLineF(last.thumb, tap.place).length() < _scatter; };
    if (_last.empty() || tap.time >= _last.back().time + ReadersPause)
        std::erase_if(_last, isOld);
    // The taps of somebody who reads on lie up to twice as far apart as those of a thumb at rest.
    tap.isFromElsewhere = std::ranges::none_of(
        Before(tap.time + 1), [&](const Tap& last) { return QLineF(last.place, tap.place).length() < 2 * _scatter; });
    const auto newestFirst = _last | std::views::reverse;
    const auto before = std::ranges::find_if(newestFirst, isNear);
    if (before != newestFirst.end())
        tap.thumb = (2 * before->thumb + tap.place) / 3;
    std::erase_if(_last, [&](const Tap& last) { return isOld(last) && isNear(last); });
    if (FrameLoop::Exists()) {
        // During a long frame the loop's clock stands still, so a tap that came meanwhile gets a time that is too
        // early. The next step corrects it.
        auto& loop = FrameLoop::Current();
        tap.read = loop.RealTime();
        loop.Post([this, &loop, noted = tap.read] {
            for (auto& last : _last)
                if (last.read == noted)
                    last.read = loop.RealTime();
        });
    }
    _last.push_back(std::move(tap));
}

Taps::Tap* Taps::TapOf(const QPointingDevice* finger)
{
    const auto tap = std::ranges::find(_last, finger, &Tap::finger);
    return tap == _last.end() ? nullptr : &*tap;
}

void Taps::Forget(const QPointingDevice& finger)
{
    if (auto* tap = TapOf(&finger))
        tap->finger = nullptr;
}

void Taps::Move(const QMouseEvent& move)
{
    if (auto* tap = TapOf(move.pointingDevice()); tap && IsDrag(move))
        tap->drawsList = true;
}

void Taps::Lift(const QMouseEvent& release)
{
    Move(release);
    auto* const tap = TapOf(release.pointingDevice());
    if (!tap)
        return;
    tap->finger = nullptr;
    tap->isSwipe = QLineF(tap->place, release.scenePosition()).length() >= _scatter;
    if (tap->isSwipe || tap->drawsList)
        tap->readsOn = false;
}

void Taps::NoteButton(Button& button, const QMouseEvent& press)
{
    for (auto& tap : _last)
        if (tap.time == press.timestamp() && tap.place == press.scenePosition())
            tap.button = &button;
}

bool Taps::LieOn(const QQuickItem& item) const
{
    return std::ranges::any_of(_last, [&](const Tap& tap) {
        return tap.finger && !tap.drawsList && item.boundingRect().contains(item.mapFromScene(tap.place));
    });
}

bool Taps::HasPausedBefore(const Tap* tap) const
{
    return IsPause(_read) && std::ranges::none_of(_last,
                                 [&](const Tap& last) { return &last != tap && last.readsOn && !IsPause(last.read); });
}

void Taps::NoteReading()
{
    _read = FrameLoop::Current().RealTime();
}

void Taps::NoteTaken(bool pays)
{
    if (_last.empty()) // the press was sent to the button alone, not through a window
        return;
    auto& tap = _last.back();
    tap.hasPaid = pays;
    if (pays || tap.isFromElsewhere || HasPausedBefore(&tap))
        tap.readsOn = false;
}

} // namespace Code
