/*
 * Plays a running game at random from one seeded generator, to find states with no way on. Roam
 * has Begin set up the account, a place and the delays, then alternates DoSomething with Rest
 * until the time is over, and finally ends the faults and enters the game again. Scripted steps go
 * through Try and may fail, while a long lack of buttons, noticed in TapSomething, or a failed
 * final entry throws. Steps and worker delays share the generator, so the order of draws decides
 * what a seed gives.
 */
#pragma once

#include "platform/Button.h"
#include "platform/CanvasGroup.h"
#include "platform/Layout.h"
#include "story/screen/IStoryScreen.h"
#include "tests/support/PlayedGame.h"

#include <QKeyEvent>
#include <QtQuick/private/qquickitem_p.h>

#include <random>

namespace Code {

// A player who taps whatever can be tapped, presses Escape, resizes, looks away, logs out, buys and is killed, while
// answers and pictures are slow. Whoever lets it roam hears each of its steps.
class Roamer
{
public:
    using Listener = std::function<void(const QString& step)>;

    Roamer(PlayedGame& game, unsigned seed, Listener tell) : _game(game), _tell(std::move(tell)), _chance(seed)
    {
        _tell(QString("seed %1").arg(seed));
    }
    // The hook set in Begin captures this, so it has to go even when Roam threw before clearing
    // it.
    ~Roamer() { FrameLoop::Current().WorkersTake = nullptr; }
    Roamer(const Roamer&) = delete;

    // In a game that was just opened. Throws when there is no way on for longer than anything may take, or none back to
    // the menu in the end.
    Task<> Roam(Seconds time)
    {
        co_await Begin();
        const auto now = [] { return FrameLoop::Current().RealTime(); };
        // The time counts from the end of Begin, and the last rest may run past it.
        for (const auto end = now() + time; now() < end; co_await Rest())
            co_await DoSomething();
        FrameLoop::Current().WorkersTake = nullptr;
        // Faults end and the server returns before the last entry, since a random "stop" may still
        // be in force. That entry is played without Try, so its failure reaches the caller.
        _game.Server().EndFaults();
        _game.Server().Control("return");
        _tell("calm");
        _game.Journey().SetPatience(3min);
        co_await _game.Journey().Play("restart\nenter");
    }

private:
    static constexpr Seconds LongestWithoutWayOn = 100s;

    template <class Options>
    const auto& OneOf(const Options& options)
    {
        // The options must not be empty, or this divides by zero. The result refers into them, so
        // one picked from a temporary has to be copied within the same expression.
        return options[int(_chance() % unsigned(options.size()))];
    }
    double UpTo(double most) { return std::uniform_real_distribution(0., most)(_chance); }

    Task<> Begin()
    {
        auto& server = _game.Server();
        _game.Journey().SetPatience(3min);
        if (_chance() % 4 == 0) {
            co_await _game.Journey().Play("bundles 101 201");
            if (_chance() % 2)
                server.Control("fault backgrounds_ silence times 0");
        }
        co_await _game.Journey().Play("enter");
        for (const QString command :
            {"offers on", "balance donuts 3000", "balance coffee 100", "balance stars 300", "letter 1"})
            server.Control(command);
        if (_chance() % 3 == 0)
            server.Control("premium 90000");
        co_await Try("away 1", 1s);
        // Half of the runs start from one of these. A script that fails midway is no error: the
        // roaming begins wherever it stopped.
        static const QStringList places{"tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase",
            "tap Все истории\ntap Письма с орбиты\ntap play\ntap beginChapter\nsee phrase", "tap settings",
            "tap donuts", "tap Профиль", "tap Почта", "tap tileOutfits", "tap Колесо",
            "tap Все истории\ntap Фонарщица\ntap wardrobe", "tap Все истории\ntap Письма с орбиты\ntap storyContent1"};
        if (_chance() % 2)
            co_await Try(OneOf(places), 20s);
        const double slowness = OneOf(std::array{0., 0.3, 2.});
        server.Fail({.kind = "late", .times = 0, .every = 1 + int(UpTo(3)), .lasts = Seconds(UpTo(slowness))});
        // Drawn anew at each call: with a slowness of 2 a job takes 0, 0.02, 0.2, 2 or 8 seconds,
        // with 0 always none. Each draw also shifts the steps that follow.
        FrameLoop::Current().WorkersTake = [this, slowness] {
            return Seconds(slowness > 0 ? OneOf(std::array{0., 0., 0.02, 0.2, slowness, 4 * slowness}) : 0);
        };
        // Without this the time spent in Begin would count as time without a way on.
        _lastWayOn = FrameLoop::Current().RealTime();
    }

    Task<> DoSomething()
    {
        static const QStringList ways{
            "topPanel", "exit", "menu", "close", "back", "leaveWardrobe", "wayOut", "play", "beginChapter", "wardrobe"};
        static const QStringList slides{"101006", "101059", "101061", "101011", "101052", "101087", "201050", "203012",
            "203024", "203037", "202049", "102064"};
        // "return" stands here twice, so that a stopped server comes back more often than it is
        // stopped.
        static const QStringList commands{"expire", "offer 1 90000", "offer 2 20", "letter 2", "rush 60", "stop",
            "return", "return", "premium 0", "premium 50", "balance donuts 0", "balance donuts 500",
            "fault save 500 times 3", "fault user/ silence times 2", "fault /img/ 404 times 4"};
        // Each bound is the sum of the shares so far: below 55 is a tap, 55 to 66 a key, 67 to 71
        // one of the ways, and 96 to 99 fall through to the last branch.
        const int what = int(_chance() % 100);
        if (what < 55)
            TapSomething();
        else if (what < 67)
            Press(_chance() % 2 ? Qt::Key_Escape : Qt::Key_Back);
        else if (what < 72)
            co_await Try("tap " + OneOf(ways), 0.3s);
        else if (what < 76)
            co_await Try("tap story", 0.3s);
        else if (what < 80)
            co_await GoToSlide(OneOf(slides));
        else if (what < 83)
            co_await Try(OneOf(QStringList{"size 540 960", "size 1920 1080", "size 300 1000", "size 1080 1512"}), 1s);
        else if (what < 86)
            co_await Try(OneOf(QStringList{"away 1", "away 4", "away 40"}), 1s);
        else if (what < 89)
            co_await Try(OneOf(QStringList{"language en", "language ru", "language tr"}), 1s);
        else if (what < 91)
            co_await Try(OneOf(QStringList{"restart", "kill"}), 1s);
        else if (what < 96)
            co_await Try("server " + OneOf(commands), 1s);
        else
            co_await Try(OneOf(QStringList{"tap logOut", "tap guest", "tap tab", "tap pay", "tap take"}), 0.3s);
    }
    // Two rests in three last up to 0.7 seconds, four in fifteen up to 3, and one in fifteen up to
    // 20.
    Task<> Rest() { return DelayRealtime(Seconds(_chance() % 3 ? UpTo(0.7) : _chance() % 5 ? UpTo(3) : UpTo(20))); }

    Task<> Try(QString steps, Seconds patience)
    {
        _tell(QString(steps).replace('\n', ", "));
        _game.Journey().SetPatience(patience);
        const auto done = _game.Journey().Play(steps);
        // Waits for success or failure alike without throwing, since a random step often finds
        // nothing to act on.
        co_await Settled(done);
        if (done.IsFailed())
            _tell("   in vain");
    }
    Task<> GoToSlide(QString id)
    {
        // There may be no scene, or one that isn't a story; then the step is skipped and not even
        // told.
        auto* scene = _game.Running().Application().Get<Scenes>().Current();
        if (scene && scene->Find<IStoryScreen>())
            co_await Try("slide " + id, 0.3s);
    }
    void Press(int key)
    {
        _tell("key");
        QKeyEvent press(QEvent::KeyPress, key, Qt::NoModifier), release(QEvent::KeyRelease, key, Qt::NoModifier);
        QCoreApplication::sendEvent(&_game.Running().Window(), &press);
        QCoreApplication::sendEvent(&_game.Running().Window(), &release);
    }
    void TapSomething()
    {
        // Collected afresh for each tap, as pointers from an earlier step may belong to items that
        // are gone.
        std::vector<Button*> buttons;
        Collect(*_game.Running().Window().contentItem(), buttons);
        const auto now = FrameLoop::Current().RealTime();
        if (!buttons.empty()) {
            _lastWayOn = now;
            auto& button = *OneOf(buttons);
            // Told before the click, which may change or remove the button, and so that a crash
            // leaves its cause as the last step heard.
            _tell("tap " + button.objectName() + " \"" + button.property("text").toString() + '"');
            button.Click();
        } else if (now - _lastWayOn > LongestWithoutWayOn) {
            // Checked only when a tap is drawn and no button is found, so it comes somewhat later
            // than the limit. A button last found at 200 seconds makes this throw at the first
            // such tap after 300.
            throw std::runtime_error("nothing can be tapped any more");
        }
    }
    void Collect(QQuickItem& within, std::vector<Button*>& found) const
    {
        // An item under a hidden parent counts as invisible too, so the whole branch can be left
        // out.
        if (!within.isVisible())
            return;
        auto* button = dynamic_cast<Button*>(&within);
        if (button && button->IsInteractable() && button->objectName() != "clearCache" && CanBeTapped(*button))
            found.push_back(button);
        for (auto* child : within.childItems())
            Collect(*child, found);
    }
    bool CanBeTapped(const QQuickItem& item) const
    {
        // opacity() is an item's own value and doesn't include that of its parents, so the whole
        // chain is walked: a button in a faded panel still says 1 of itself.
        for (auto* one = &item; one; one = one->parentItem())
            if (one->opacity() < 0.05 || !one->isEnabled() || QQuickItemPrivate::get(one)->culled)
                return false;
        // The middle decides: a button half outside the window counts as long as its centre is
        // inside.
        const auto middle = item.mapRectToScene(item.boundingRect()).center();
        return QRectF({}, _game.Running().Window().size()).contains(middle) && !IsCovered(item);
    }

    PlayedGame& _game;
    const Listener _tell;
    std::mt19937 _chance;
    Seconds _lastWayOn{};
};

} // namespace Code
