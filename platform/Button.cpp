#include "platform/Button.h"

#include "platform/Fingers.h"
#include "platform/Layout.h"
#include "platform/Taps.h"

#include <QGuiApplication>
#include <QLineF>
#include <QScopedValueRollback>
#include <QStyleHints>

namespace Code {

namespace {

constexpr double Finger = 7; // millimetres that it can hit

// Who reads on taps again and again in one place, and hasn't read what comes up there. So it is only tapped when no tap
// has fallen there for so many milliseconds, by Meaning.
constexpr quint64 Rests[] = {0, 1000, 1500, 1500};
// Two thumbs that read in turns are never apart for longer than InTurns, but each comes back later than one alone.
constexpr quint64 InTurns = 1000, RestInTurns = 2000;

// Whatever fades in or out can be read from Visible on, and can't be seen at all below Faint.
constexpr double Visible = 0.8, Faint = 0.05;

double OpacityOf(const QQuickItem& item)
{
    double opacity = 1;
    for (const auto* one = &item; one; one = one->parentItem())
        opacity *= one->opacity();
    return opacity;
}

} // namespace

Button::Button(QQuickItem* parent) : QQuickItem(parent)
{
    setAcceptedMouseButtons(Qt::LeftButton);
    Taps::Shared();
    Fingers::Watch();
}

void Button::Click()
{
    Clicked.TellAll("Button");
    emit clicked();
}

void Button::SetMeaning(Meaning meaning)
{
    const bool wantedLight = WantsLight();
    _meaning = meaning;
    if (WantsLight() != wantedLight)
        BeginAnew();
}

void Button::SetInteractable(bool interactable)
{
    if (_interactable == interactable)
        return;
    _interactable = interactable;
    BeginAnew();
    emit interactableChanged();
}

void Button::SetCost(const QString& cost)
{
    if (_cost == cost)
        return;
    _cost = cost;
    BeginAnew();
    emit costChanged();
}

void Button::Rest()
{
    SetPressed(false);
    _covering.End();
    _lighting.Stop();
}

void Button::BeginAnew()
{
    Rest();
    SetLit(!WantsLight());
    if (WantsLight() && isVisible() && isEnabled() && _interactable)
        Forget(LightUp(_lighting.Restart()));
}

void Button::SetLit(bool isLit)
{
    if (_isLit == isLit)
        return;
    _isLit = isLit;
    emit isLitChanged();
}

Task<> Button::LightUp(std::stop_token anew)
{
    constexpr Seconds timeToRead = 0.6s, look = 50ms;
    constexpr Seconds longFrame = 0.2s; // nobody reads during a longer one
    constexpr Seconds purchase = 0.3s;  // its waiting covers the price, too
    constexpr Seconds absence = 2s;     // the phone was put away
    const auto& loop = FrameLoop::Current();
    auto& taps = Taps::Shared();
    co_await NextFrame(anew); // nobody has seen it before
    Seconds read{};
    for (auto last = loop.RealTime(); read < timeToRead || !taps.HasPaused(); last = loop.RealTime()) {
        if (taps.LieOn(*this))
            taps.NoteReading();
        co_await DelayRealtime(std::clamp(timeToRead - read, loop.Frame, look), anew);
        const auto passed = loop.RealTime() - last;
        read = CanBeRead() && passed <= absence ? read + std::min(passed, longFrame) : Seconds();
    }
    _covering = taps.Coming.Subscribe([this] {
        if (IsCovered(*this))
            BeginAnew();
    });
    SetLit(true);
    Seconds unseen{};
    for (auto last = loop.RealTime(); unseen < purchase; last = loop.RealTime()) {
        co_await DelayRealtime(look, anew);
        const auto passed = loop.RealTime() - last;
        unseen = IsCovered(*this) || passed > absence ? unseen + passed : Seconds();
    }
    BeginAnew();
}

bool Button::CanBeRead() const
{
    return window() && OpacityOf(*this) >= Visible && !IsCovered(*this);
}

void Button::itemChange(ItemChange change, const ItemChangeData& now)
{
    QQuickItem::itemChange(change, now);
    if (change == ItemEnabledHasChanged && !now.boolValue)
        Rest(); // what leaves after a purchase doesn't go dark first
    else if (change == ItemEnabledHasChanged || change == ItemVisibleHasChanged)
        BeginAnew();
}

void Button::SetPressed(bool pressed)
{
    if (_pressed == pressed)
        return;
    _pressed = pressed;
    emit pressedChanged();
}

// A price that can be read is meant, also one after another, unless a tap for nothing fell in the same place just
// before: it was for what has gone from there. The second half of a double tap isn't for what the first half has
// opened, and a thumb that reads on has to rest before it answers.
bool Button::Takes(QPointF place, quint64 time) const
{
    if (OpacityOf(*this) < Faint || !_isLit)
        return false;
    auto before = Taps::Shared().Before(time);
    if (before.empty() || !window())
        return true;
    const auto doubleTap = quint64(QGuiApplication::styleHints()->mouseDoubleClickInterval());
    const bool isPrice = Pays() && _meaning != Danger;
    const bool isHasty = _meaning != Step && time - before.back().time < InTurns;
    const auto rest = isHasty ? RestInTurns : Rests[_meaning];
    return std::ranges::none_of(before, [&, scatter = Taps::Scatter(*window())](const auto& tap) {
        const auto ago = time - tap.time;
        const double away = std::min(QLineF(tap.thumb, place).length(), QLineF(tap.place, place).length());
        const bool isHere = away < scatter, isOnThis = tap.button == this;
        if (isPrice)
            return isHere && !tap.hasPaid && ago < Rests[Offer];
        return (ago < rest && (isHere || isOnThis)) || (ago < doubleTap && isHere && !isOnThis);
    });
}

bool Button::contains(const QPointF& point) const
{
    static bool isLooking = false; // at what else lies there
    if (QQuickItem::contains(point) || isLooking || !window())
        return QQuickItem::contains(point);
    const auto place = mapRectToScene(boundingRect());
    const auto at = mapToScene(point), way = at - place.center();
    const double finger = Finger * Millimetre(*window());
    if (std::abs(way.x()) * 2 > std::max(place.width(), finger) ||
        std::abs(way.y()) * 2 > std::max(place.height(), finger))
        return false;
    const QScopedValueRollback looking(isLooking, true);
    const auto* taker = TakerAt(*window(), at);
    if (!taker || taker->property("turnsPages").toBool())
        return !taker;
    return taker->isAncestorOf(this) || !qobject_cast<const Button*>(taker);
}

void Button::mousePressEvent(QMouseEvent* press)
{
    press->accept();
    const bool isMeant = Takes(press->scenePosition(), press->timestamp());
    Taps::Shared().NoteButton(*this, *press);
    _pressedAt = press->scenePosition();
    SetPressed(isMeant && _interactable);
    if (_pressed && !property("turnsPages").toBool())
        Taps::Shared().NoteTaken(Pays());
    if (!isMeant)
        ReadOn.TellAll("Button");
}

// Who swipes doesn't tap.
bool Button::IsStillOnIt(const QMouseEvent& finger) const
{
    return window() && contains(finger.position()) &&
           QLineF(_pressedAt, finger.scenePosition()).length() < Taps::Scatter(*window());
}

void Button::mouseMoveEvent(QMouseEvent* move)
{
    if (!IsStillOnIt(*move))
        SetPressed(false);
}

// No movement may have been told before.
void Button::mouseReleaseEvent(QMouseEvent* release)
{
    const bool isTapped = _pressed && IsStillOnIt(*release);
    if (!_isLit) // also a swipe over it
        Taps::Shared().NoteReading();
    SetPressed(false);
    if (isTapped)
        Click();
}

} // namespace Code
