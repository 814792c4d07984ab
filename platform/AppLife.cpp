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
    const auto look = [this, window = QPointer(&followed)] {
        if (!window)
            return;
        const auto state = QGuiApplication::applicationState();
        const bool isSeen = window->isVisible() && window->visibility() != QWindow::Minimized;
        Tell(_focused, state == Qt::ApplicationActive, FocusChanged);
        Tell(_paused, !isSeen || state == Qt::ApplicationSuspended || state == Qt::ApplicationHidden, PauseChanged);
    };
    connect(qApp, &QGuiApplication::applicationStateChanged, this, look);
    connect(&followed, &QWindow::visibilityChanged, this, look);
    connect(qApp, &QCoreApplication::aboutToQuit, this, [this] {
        Tell(_paused, true, PauseChanged);
        Quitting.TellAll("AppLife");
    });
    _timeAsleep = TimeAsleep();
    _waking = FrameLoop::Current().LateUpdating.Subscribe([this, look] {
        const auto asleep = TimeAsleep();
        if (std::exchange(_timeAsleep, asleep) == asleep)
            return;
        Tell(_paused, true, PauseChanged);
        look();
    });
    look();
}

void AppLife::Tell(bool& last, bool now, const Event<bool>& event)
{
    if (std::exchange(last, now) != now)
        event.TellAll("AppLife", now);
}

} // namespace Code
