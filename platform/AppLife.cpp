#include "platform/AppLife.h"

#include "platform/LifeOnScreen.h"
#include "platform/MachineSleep.h"

#include <QGuiApplication>
#include <QPointer>

namespace Code {

namespace {

QPointer<const AppLife> shown;

} // namespace

const AppLife* LifeOnScreen()
{
    return shown;
}

void AppLife::Follow(QWindow& followed)
{
    shown = this;
    // The system may stop whatever is in the background, so that is told at once. The return is told with a frame: only
    // then the clocks know how long it took.
    const auto look = [this, window = QPointer(&followed)](bool isFrame) {
        if (!window)
            return;
        const auto state = QGuiApplication::applicationState();
        const bool isSeen = window->isVisible() && window->visibility() != QWindow::Minimized;
        Tell(_focused, state == Qt::ApplicationActive, FocusChanged);
        const bool isAway = !isSeen || state == Qt::ApplicationSuspended || state == Qt::ApplicationHidden;
        if (isAway || isFrame)
            Tell(_paused, isAway, PauseChanged);
    };
    const auto lookNow = [look] { look(false); };
    connect(qApp, &QGuiApplication::applicationStateChanged, this, lookNow);
    connect(&followed, &QWindow::visibilityChanged, this, lookNow);
    connect(qApp, &QCoreApplication::aboutToQuit, this, [this] {
        Tell(_paused, true, PauseChanged);
        Quitting.TellAll("AppLife");
    });
    _timeAsleep = TimeAsleep();
    _waking = FrameLoop::Current().LateUpdating.Subscribe([this, look] {
        const auto asleep = TimeAsleep();
        if (std::exchange(_timeAsleep, asleep) != asleep)
            Tell(_paused, true, PauseChanged);
        look(true);
    });
    look(true);
}

void AppLife::Tell(bool& last, bool now, const Event<bool>& event)
{
    if (std::exchange(last, now) != now)
        event.TellAll("AppLife", now);
}

} // namespace Code
