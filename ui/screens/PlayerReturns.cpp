/*
 * Counts the player's returns and lets each visible page find out that it has missed one. A
 * resumed app, a tap after a long pause or a server that answers again leads to Return, which
 * raises the count and updates the account. Look runs with the frames and, a few times a second,
 * has the subscribed pages compare that count with their own.
 */
#include "ui/screens/PlayerReturns.h"

#include "core/AppActivityController.h"
#include "platform/CanvasGroup.h"
#include "platform/MachineSleep.h"
#include "platform/Taps.h"
#include "server/IAccountService.h"
#include "server/IServerWatch.h"

#include <QPointer>

namespace Code {

namespace {

constexpr Seconds LongAbsence = 1min;
constexpr Seconds LongSilence = 10s; // of the server: each lost answer is asked for again anyway
constexpr Seconds LookInterval = 0.25s;

// Whether the middle of what the window shows of the page is the page's own. Taps there it may leave to what lies
// below.
bool IsSeen(const QQuickItem& page)
{
    if (!page.isVisible() || !page.window())
        return false;
    // Only the part inside the window counts, so a page that is half outside is judged by the
    // middle of the rest.
    const auto seen = page.mapRectToScene(page.boundingRect()) & QRectF({}, page.window()->size());
    const auto isPart = [&](const QQuickItem* item) { return item == &page || page.isAncestorOf(item); };
    const auto hit = ItemsAt(*page.window()->contentItem(), seen.center());
    // Items that take no mouse buttons are passed over: they may lie on the page without covering
    // it.
    const auto top = std::ranges::find_if(
        hit, [&](const auto* item) { return isPart(item) || item->acceptedMouseButtons() != Qt::NoButton; });
    return !seen.isEmpty() && (top == hit.end() || isPart(*top) || (*top)->isAncestorOf(&page));
}

} // namespace

void PlayerReturns::Construct(AppActivityController* activity, const IServerWatch* server, IAccountService* accounts)
{
    _activity = activity;
    _server = server;
    _accounts = accounts;
}

void PlayerReturns::Initialize()
{
    if (!_activity || !_server || !_accounts)
        return;
    _touchedAt = WorldTime();
    _heardAt = FrameLoop::Current().RealTime();
    _subscriptions += _activity->PauseEvent.Subscribe([this](bool isPaused) {
        _isAway = isPaused;
        if (!isPaused)
            Return();
    });
    _subscriptions += Taps::Shared().Coming.Subscribe([this] {
        if (WorldTime() - _touchedAt > LongAbsence)
            Return();
        _touchedAt = WorldTime();
    });
    _subscriptions += FrameLoop::Current().Updating.Subscribe([this] { Look(); });
}

void PlayerReturns::Return()
{
    // Pages aren't called from here; they see the changed count at a later look.
    ++_returns;
    _touchedAt = WorldTime();
    _heardAt = FrameLoop::Current().RealTime();
    // Zero lets the next look go ahead without waiting out the interval.
    _nextLook = {};
    Forget(_accounts->UpdateAccount());
}

void PlayerReturns::Look()
{
    const auto now = FrameLoop::Current().RealTime();
    if (_isAway || now < _nextLook)
        return;
    _nextLook = now + LookInterval;
    // The time moves on only while the server is there. Last there at 100 s and back at 112 s
    // gives 12 s, more than 10, so it counts as a return; a gap of 8 s doesn't.
    if (!_server->IsServerAway() && now - std::exchange(_heardAt, now) > LongSilence)
        Return();
    if (!Taps::Shared().IsTouched())
        _looking.TellAll("PlayerReturns");
}

Subscription PlayerReturns::WhenSeenAgain(const QQuickItem& page, std::function<void()> askAnew)
{
    return _looking.Subscribe(
        [this, page = QPointer(&page), askAnew, heardOf = _returns, seenAt = WorldTime()]() mutable {
            // Leaving here keeps both marks as they are, so a covered page still finds the return
            // when it is uncovered.
            if (!page || !IsSeen(*page))
                return;
            // Compared before the condition below, which may skip its second half: otherwise the
            // old count would stay and the page would ask again at the next look.
            const bool isAnew = std::exchange(heardOf, _returns) != _returns;
            if (WorldTime() - std::exchange(seenAt, WorldTime()) > LongAbsence || isAnew)
                askAnew();
        });
}

} // namespace Code
