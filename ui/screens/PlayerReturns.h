#pragma once

#include "platform/Container.h"
#include "platform/Event.h"
#include "platform/FrameLoop.h"

#include <QQuickItem>

namespace Code {

class AppActivityController;
class IAccountService;
class IServerWatch;

// Tells open pages that their player is back: from the background, from a sleep, from another page, at a game that
// nobody has touched for a minute, or within reach of the server, which was away. Meanwhile other devices may have
// bought, spent and read on, and the studio may have changed anything. So each page says once how it asks for what it
// shows:
//
//     _subscriptions += _returns->WhenSeenAgain(*this, [this] { Forget(AskAnew()); });
//
// That is called only while the player sees the page: one that is covered learns of the return when it is uncovered.
// And never while a finger lies on the game: whatever is lit does what it says, also for the first tap. So a page goes
// on taking taps while it asks, and what must be known before something is paid is asked after the tap. Nobody is told
// when there is no answer. Balances, which stand nearly everywhere, are asked for here.
class PlayerReturns : public IInitializable, public IDisposable
{
public:
    // Without a game around them, as in tests, pages stand alone.
    void Construct(AppActivityController* activity, const IServerWatch* server, IAccountService* accounts);
    void Initialize() override;
    void Dispose() override { _subscriptions.EndAll(); }

    Subscription WhenSeenAgain(const QQuickItem& page, std::function<void()> askAnew);

private:
    void Return();
    void Look();

    AppActivityController* _activity = nullptr;
    const IServerWatch* _server = nullptr;
    IAccountService* _accounts = nullptr;
    Event<> _looking;
    int _returns = 0;
    bool _isAway = false;
    Seconds _touchedAt{}, _heardAt{}, _nextLook{};
    Subscriptions _subscriptions;
};

} // namespace Code
