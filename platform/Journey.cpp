#include "platform/Journey.h"

#include "platform/BackKey.h"
#include "platform/Button.h"
#include "platform/CanvasGroup.h"
#include "platform/Layout.h"
#include "platform/Taps.h"

#include <QCoreApplication>
#include <QMouseEvent>
#include <QtGui/private/qeventpoint_p.h>
#include <QtQuick/private/qquickitem_p.h>
#include <QtQuick/private/qquickwindow_p.h>

#include <ranges>

namespace Code {

namespace {

struct Wrong : std::runtime_error
{
    explicit Wrong(const QString& what) : std::runtime_error(what.toStdString()) {}
};

// Whether an item can be seen; if not, nothing within it can. Lists keep rows that have left, to use them again
// (`culled`).
bool IsShown(const QQuickItem& item)
{
    return item.isVisible() && item.opacity() >= 0.05 && !QQuickItemPrivate::get(&item)->culled;
}

bool IsInWindow(const QQuickItem& item, const QQuickWindow& window)
{
    const auto place = item.mapRectToScene(item.boundingRect());
    return place.intersects(QRectF({}, window.size())) && !place.isEmpty();
}

// A field's own text lacks the word that is still being typed.
QString TextOf(const QQuickItem& item)
{
    const auto typed = item.property("displayText");
    return (typed.isValid() ? typed : item.property("text")).toString();
}

bool Answers(const QQuickItem& item, const QString& target)
{
    if (item.objectName() == target)
        return true;
    static const QRegularExpression markup("<[^>]*>");
    constexpr QChar thinSpace(0x2009);
    const auto text = TextOf(item).replace(QChar::Nbsp, ' ').replace(thinSpace, ' ');
    return !text.isEmpty() && (text == target || (text.contains('<') && QString(text).remove(markup) == target));
}

// Waits before looking again, as searching the window takes longer than all other work of a frame. What has come in
// this frame starts in the next one, so that is waited for, too.
Task<> UntilNextLook()
{
    co_await DelayRealtime(35ms);
    co_await NextFrame();
}

bool IsAny(const QQuickItem&)
{
    return true;
}
bool IsOpenToTaps(const QQuickItem& item)
{
    return !IsCovered(item);
}

// The topmost item in the window that has this name or text, and for which `isMeant` is true.
QQuickItem* Find(
    QQuickItem& within, const QString& target, const QQuickWindow& window, bool (*isMeant)(const QQuickItem&) = IsAny)
{
    const auto children = TopmostLast(within);
    for (auto* child : children | std::views::reverse)
        if (auto* found = IsShown(*child) ? Find(*child, target, window, isMeant) : nullptr)
            return found;
    return Answers(within, target) && IsInWindow(within, window) && isMeant(within) ? &within : nullptr;
}

// All texts in the window, for the message when a step finds nothing.
QStringList Texts(const QQuickItem& within, const QQuickWindow& window)
{
    QStringList texts;
    const auto text = TextOf(within);
    if (!text.isEmpty() && IsInWindow(within, window))
        texts << text;
    for (const auto* child : within.childItems())
        if (IsShown(*child))
            texts << Texts(*child, window);
    return texts;
}

QPointF Middle(const QQuickItem& item)
{
    return item.mapRectToScene(item.boundingRect()).center();
}

quint64 Milliseconds()
{
    return quint64(FrameLoop::Current().RealTime() / 1ms);
}

// Whether a tap there would work now. Some buttons don't take one so soon after another, and a list that runs on by
// itself would only stop.
bool TakesTap(const QQuickWindow& window, QPointF at)
{
    if (Taps::StopsList(window, at))
        return false;
    const auto* button = qobject_cast<const Button*>(TakerAt(window, at));
    return !button || button->Takes(at, Milliseconds());
}

// Without a time lists measure the speed of a drag by their own clock.
void SendMouse(QQuickWindow& window, QEvent::Type type, QPointF at, QPointF pressedAt, quint64 time = 0)
{
    const auto button = type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton;
    const auto held = type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton;
    QMouseEvent event(type, at, window.mapToGlobal(at), button, held, Qt::NoModifier);
    event.setTimestamp(time);
    // Lists measure a drag from the place of its press.
    QMutableEventPoint::setGlobalPressPosition(event.point(0), window.mapToGlobal(pressedAt));
    QCoreApplication::sendEvent(&window, &event);
}

} // namespace

Task<> Journey::Play(QString steps)
{
    int number = 0;
    for (const auto& line : steps.split('\n')) {
        ++number;
        const auto step = line.section('#', 0, 0).simplified();
        if (step.isEmpty())
            continue;
        try {
            if (!step.startsWith("again ")) {
                co_await PlayStep(step.section(' ', 0, 0), step.section(' ', 1));
                continue;
            }
            co_await PlayStep(step.section(' ', 1, 1), step.section(' ', 2));
            co_await Play(steps.section('\n', 0, number - 2));
        } catch (const std::exception& error) {
            throw Wrong(QString("line %1 (%2): %3").arg(number).arg(step, error.what()));
        }
    }
}

Task<> Journey::PlayStep(QString word, QString arguments)
{
    if (word == "tap")
        return Tap(arguments);
    // The name may have spaces: numbers stand at the end.
    static const QRegularExpression hold("^(.+) ([\\d.]+)$"), drag("^(.+?) (-?\\d+) (-?\\d+)( [\\d.]+)?$");
    if (const auto said = hold.match(arguments); word == "hold" && said.hasMatch())
        return Hold(said.captured(1), Seconds(said.captured(2).toDouble()));
    if (const auto said = drag.match(arguments); word == "drag" && said.hasMatch())
        return Drag(said.captured(1), {said.captured(2).toDouble(), said.captured(3).toDouble()},
            said.hasCaptured(4) ? Seconds(said.captured(4).toDouble()) : Seconds(0.3));
    if (word == "type")
        return Type(arguments);
    if (word == "back")
        return arguments.isEmpty() ? PressBack(false) : Leave(arguments);
    if (word == "home")
        return PressBack(true);
    if (word == "see")
        return [](Task<QQuickItem*> seen) -> Task<> { co_await seen; }(WaitFor(arguments));
    if (word == "gone")
        return WaitUntilGone(arguments);
    if (word == "wait")
        return DelayRealtime(Seconds(arguments.toDouble()));
    if (word == "picture")
        return Picture(arguments);
    if (word == "size") {
        _window->resize(arguments.section(' ', 0, 0).toInt(), arguments.section(' ', 1).toInt());
        return NextFrame();
    }
    if (const auto handler = _handlers.find(word); handler != _handlers.end())
        return handler->second(arguments);
    throw Wrong("there is no such step");
}

Task<QQuickItem*> Journey::WaitFor(QString target)
{
    const auto start = FrameLoop::Current().RealTime();
    while (true) {
        if (auto* found = Find(*_window->contentItem(), target, *_window))
            co_return found;
        if (FrameLoop::Current().RealTime() - start > _patience)
            throw Wrong("it never appeared among: " + Texts(*_window->contentItem(), *_window).join(" | "));
        co_await UntilNextLook();
    }
}

Task<> Journey::WaitUntilGone(QString target)
{
    const auto start = FrameLoop::Current().RealTime();
    while (Find(*_window->contentItem(), target, *_window)) {
        if (FrameLoop::Current().RealTime() - start > _patience)
            throw Wrong("it stayed");
        co_await UntilNextLook();
    }
}

Task<> Journey::Tap(QString target)
{
    return Hold(target, 80ms);
}

Task<> Journey::Hold(QString target, Seconds time)
{
    const auto place = co_await WaitForPlaceToTouch(target);
    SendMouse(*_window, QEvent::MouseButtonPress, place, place, Milliseconds());
    co_await DelayRealtime(time);
    SendMouse(*_window, QEvent::MouseButtonRelease, place, place, Milliseconds());
    co_await NextFrame();
}

Task<> Journey::Drag(QString target, QPointF by, Seconds time)
{
    const auto place = co_await WaitForPlaceToTouch(target);
    SendMouse(*_window, QEvent::MouseButtonPress, place, place);
    const auto start = FrameLoop::Current().RealTime();
    for (double done = 0; done < 1;) {
        co_await NextFrame();
        done = std::min(1., (FrameLoop::Current().RealTime() - start) / time);
        SendMouse(*_window, QEvent::MouseMove, place + by * done, place);
    }
    SendMouse(*_window, QEvent::MouseButtonRelease, place + by, place);
    co_await NextFrame();
}

// Things slide in and out, so a finger lands only where they have come to rest and nothing lies over them any more. The
// clock of a test runs ahead of the drawing, so everything is put in its place first.
Task<QPointF> Journey::WaitForPlaceToTouch(QString target)
{
    const auto start = FrameLoop::Current().RealTime();
    for (QPointF last;; co_await DelayRealtime(50ms)) {
        co_await WaitFor(target);
        QQuickWindowPrivate::get(_window)->polishItems();
        const auto* item = Find(*_window->contentItem(), target, *_window, IsOpenToTaps);
        const auto now = item ? Middle(*item) : QPointF();
        if (std::exchange(last, now) == now && item && item->isEnabled() && TakesTap(*_window, now))
            co_return now;
        if (FrameLoop::Current().RealTime() - start > _patience)
            throw Wrong("it can be seen, but not tapped");
    }
}

Task<> Journey::Type(QString text)
{
    constexpr int numbers = Qt::ImhDigitsOnly | Qt::ImhFormattedNumbersOnly;
    for (const auto letter : text) {
        auto* const field = _window->activeFocusItem();
        if (!field)
            throw Wrong("nothing has the focus");
        if (field->inputMethodQuery(Qt::ImHints).toInt() & numbers) {
            QKeyEvent press(QEvent::KeyPress, 0, Qt::NoModifier, letter);
            QCoreApplication::sendEvent(_window, &press);
        } else {
            const auto word = field->property("preeditText").toString() + letter;
            QInputMethodEvent event(letter.isSpace() ? QString() : word, {});
            event.setCommitString(letter.isSpace() ? word : QString());
            QCoreApplication::sendEvent(field, &event);
        }
        co_await NextFrame();
    }
}

Task<> Journey::Leave(QString page)
{
    const auto start = FrameLoop::Current().RealTime();
    const auto leadsOut = [&](const QQuickItem& left) {
        const auto* way = BackKey::WayOut(*_window);
        return way && (way == &left || left.isAncestorOf(way));
    };
    while (!leadsOut(*co_await WaitFor(page))) {
        if (FrameLoop::Current().RealTime() - start > _patience)
            throw Wrong("the back key doesn't lead out of it");
        co_await NextFrame();
    }
    co_await PressBack(false);
    co_await WaitUntilGone(page);
}

Task<> Journey::PressBack(bool isTheSystems)
{
    QKeyEvent press(QEvent::KeyPress, Qt::Key_Back, Qt::NoModifier);
    QCoreApplication::sendEvent(_window, &press);
    if (press.isAccepted() == isTheSystems)
        throw Wrong(isTheSystems ? "the game keeps it" : "the system gets it, and ends the game");
    return NextFrame();
}

Task<> Journey::Picture(QString name)
{
    co_await NextFrame();
    if (_pictures.isEmpty())
        co_return;
    constexpr int quick = 80; // to write, and hardly larger
    const auto path = _pictures + "/" + name + ".png";
    if (!QDir().mkpath(_pictures) || !_window->grabWindow().save(path, "png", quick))
        throw Wrong("can't write " + path);
}

} // namespace Code
