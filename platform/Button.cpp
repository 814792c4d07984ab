#include "platform/Button.h"

#include "platform/AppLife.h"
#include "platform/Fingers.h"
#include "platform/Layout.h"
#include "platform/LifeOnScreen.h"
#include "platform/Taps.h"

#include <QGuiApplication>
#include <QLineF>
#include <QScopedValueRollback>
#include <QStyleHints>

namespace Code {

namespace {

constexpr double Finger = 7; // millimetres: a smaller button takes taps in an area of this size

// Players who read a story tap again and again in one place. When a button comes up there, they haven't read it yet. So
// it takes a tap only if none has fallen there for this many milliseconds, by Meaning.
constexpr quint64 Rests[] = {0, 1000, 1500, 1500};
// Some players read on with both thumbs in turns: they tap more often than every InTurns, but each thumb comes back to
// its own place only after a while. When the last tap is that recent, the place must have been left alone for
// RestInTurns.
constexpr quint64 InTurns = 1000, RestInTurns = 2000;

// Opacities: a button that fades in or out can be read from Visible on, and can't be seen at all below Faint.
constexpr double Visible = 0.8, Faint = 0.05;

double OpacityOf(const QQuickItem& item)
{
    double opacity = 1;
    for (const auto* one = &item; one; one = one->parentItem())
        opacity *= one->opacity();
    return opacity;
}

bool IsGameSeen()
{
    const auto* life = LifeOnScreen();
    return !life || !life->IsPaused();
}

// Where a button lies in the window, or in the list that moves it: what players scroll, their eyes follow.
QRectF PlaceOf(const Button& button)
{
    const auto* around = button.parentItem();
    while (around && !(around->parentItem() && around->parentItem()->inherits("QQuickFlickable")))
        around = around->parentItem();
    return button.mapRectToItem(around, button.boundingRect());
}

// Whether it has moved by itself, so far that a finger which was meant for it now meets something else.
bool HasLeft(const Button& button, const QRectF& before)
{
    const auto now = PlaceOf(button);
    const auto way = now.center() - before.center();
    return std::abs(way.x()) * 2 > now.width() || std::abs(way.y()) * 2 > now.height();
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

void Button::SetThing(const QString& thing)
{
    if (std::exchange(_thing, thing) != thing)
        BeginAnew();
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

// It has to be read anew, too, when it has come to another place by itself, or the player back to the game.
Task<> Button::LightUp(std::stop_token anew)
{
    constexpr Seconds timeToRead = 0.6s, look = 50ms;
    constexpr Seconds longFrame = 0.2s; // of a longer one only so much counts as time to read
    // While the player waits for a purchase its price may be covered so long, and stays lit.
    constexpr Seconds purchase = 0.3s;
    constexpr Seconds absence = 2s; // after so long a gap between two frames the phone had been put away
    const auto& loop = FrameLoop::Current();
    auto& taps = Taps::Shared();
    Subscription returning;
    if (const auto* life = LifeOnScreen())
        returning = life->PauseChanged.Subscribe([this](bool) { BeginAnew(); });
    co_await NextFrame(anew); // before that it hasn't been drawn yet
    Seconds read{};
    auto place = PlaceOf(*this);
    for (auto last = loop.RealTime(); read < timeToRead || !taps.HasPaused(); last = loop.RealTime()) {
        if (taps.LieOn(*this))
            taps.NoteReading();
        co_await DelayRealtime(std::clamp(timeToRead - read, loop.Frame, look), anew);
        const auto passed = loop.RealTime() - last;
        const bool isStill = CanBeRead() && passed <= absence && !HasLeft(*this, place);
        read = isStill ? read + std::min(passed, longFrame) : Seconds();
        if (!isStill)
            place = PlaceOf(*this);
    }
    _covering = taps.Coming.Subscribe([this, place] {
        if (IsCovered(*this) || HasLeft(*this, place))
            BeginAnew();
    });
    SetLit(true);
    Seconds unseen{};
    for (auto last = loop.RealTime(); unseen < purchase && !HasLeft(*this, place); last = loop.RealTime()) {
        co_await DelayRealtime(look, anew);
        const auto passed = loop.RealTime() - last;
        unseen = IsCovered(*this) || passed > absence ? unseen + passed : Seconds();
    }
    BeginAnew();
}

bool Button::CanBeRead() const
{
    return window() && IsGameSeen() && OpacityOf(*this) >= Visible && !IsCovered(*this);
}

void Button::itemChange(ItemChange change, const ItemChangeData& now)
{
    QQuickItem::itemChange(change, now);
    if (change == ItemEnabledHasChanged && !now.boolValue)
        Rest(); // it stays lit: a button that leaves after a purchase shouldn't go dark first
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

// Judges by the last taps whether this one is meant for the button. Prices may be tapped one after another. But if a
// tap that bought nothing has just fallen in the same place, the next one is probably still meant for what was there
// before. Other buttons don't take the second half of a double tap whose first half has opened them, and where the
// thumb has to rest first (Rests), they don't take a tap before it has.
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
    static bool isLooking = false; // at what else lies there: that asks all buttons, this one too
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

// A finger that has moved away is swiping, and doesn't tap.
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

// Looks at the finger's place once more: it may have moved without a mouseMoveEvent.
void Button::mouseReleaseEvent(QMouseEvent* release)
{
    const bool isTapped = _pressed && IsStillOnIt(*release);
    if (!_isLit) // a swipe over a dark button counts as reading, too
        Taps::Shared().NoteReading();
    SetPressed(false);
    if (isTapped)
        Click();
}

} // namespace Code
