// lamplight-journey FILE [FOLDER [LOOK]]: plays the steps of a file through the game's window, with a server and a
// player of its own; pictures go to the folder. A build's settings may lie beside it, as FILE.json. Exits 1 at the
// first step that fails, and says which. More steps are known here:
//
//     looks mail               saves mail_ru_tall.png, mail_ru_small.png, mail_ru_wide.png and the same in English;
//                              with LOOK only those that have it in their names, such as ru_tall or wide
//     looks letter en          only these, for what closes when the language changes
//     read wear                turns the pages of the open story until that can be seen
//     frames                   tells how long it took since the last such step, which frames were late, the processor
//                              time of the whole program, and its memory
//     asked                    tells what the server was asked since the last such step, and when
//     rest mail                leaves the open screen alone until nothing has moved for 8 s, or for 40 s, then tells
//                              under that name what 5 s of it cost, and which items asked for how many frames
//     letter                   taps the open story, and tells how long it takes until the next line has a letter
//     album tram 2             reads the open story to its end, with a picture of every slide; takes the second of the
//                              answers, where there are so many
//     jitter 0.5 0.8 40 0.5 12 1   taps 40 times there, in parts of the window, each half a second, scattered by 12
//                              pixels; the last number is the seed
//     fingers 1:down:0.5:0.8 2:rest:play   what a touch screen tells at once of all fingers on it: down, move, rest or
//     up
//     roam 17 1800             taps whatever can be tapped and does all that restless players do, for so many seconds,
//                              with answers and pictures that come late; another number, other taps. Tells each step

#include "platform/Button.h"
#include "platform/GiveBackMemory.h"
#include "platform/Log.h"
#include "platform/RevealedText.h"
#include "platform/ThreadTime.h"
#include "story/gameplay/IGameplayService.h"
#include "story/screen/SlideDisplay.h"
#include "story/widgets/choices/ChooseWidget.h"
#include "tests/platform/Tap.h"
#include "tests/support/FindItem.h"
#include "tests/support/PlayedGame.h"
#include "tests/support/Roamer.h"
#include "tests/support/TemplateMistakes.h"
#include "ui/popups/PopupComponents.h"

#include <QFileInfo>
#include <QGuiApplication>
#include <QPointingDevice>

#include <QtQuick/private/qquickitem_p.h>
#include <QtQuick/private/qquickwindow_p.h>
#include <qpa/qwindowsysteminterface.h>

#include <cstdio>
#include <ctime>
#include <random>

using namespace Code;

namespace {

constexpr auto Patience = 1min;

// Each frame's length, and how much of it the main thread really worked (the rest: a busy machine, or the drawing).
class FrameWatch
{
public:
    void Tell()
    {
        const auto processor = std::clock();
        std::printf("%.2f s, %zu frames, %.2f s of processor time, %d MB\n",
            (_frames.back().end - _frames.front().end).count(), _frames.size(),
            double(processor - std::exchange(_processor, processor)) / CLOCKS_PER_SEC, Megabytes());
        for (size_t i = 1; i < _frames.size(); ++i)
            if (const Seconds length = _frames[i].end - _frames[i - 1].end; length > 30ms)
                std::printf("  at %.2f s: %.0f ms, worked %.0f ms\n", (_frames[i - 1].end - _frames[0].end).count(),
                    length / 1ms, (_frames[i].worked - _frames[i - 1].worked) / 1ms);
        _frames = {_frames.back()};
    }

private:
    static int Megabytes()
    {
        QFile pages("/proc/self/statm");
        return pages.open(QFile::ReadOnly) ? pages.readAll().split(' ').value(1).toLong() * 4096 / 1'000'000 : 0;
    }

    struct Moment
    {
        Seconds end = std::chrono::steady_clock::now().time_since_epoch();
        Seconds worked = ThreadTime();
    };

    std::clock_t _processor = std::clock();
    std::vector<Moment> _frames{Moment()};
    const Subscription _ends = FrameLoop::Current().LateUpdating.Subscribe([this] { _frames.emplace_back(); });
};

// What the server is asked.
class QuestionWatch
{
public:
    explicit QuestionWatch(GameServer& server) : _server(server) {}
    void Tell()
    {
        for (const auto& [at, question] : std::exchange(_asked, {}))
            std::printf("%7.2f %s\n", (at - _since).count(), qUtf8Printable(question));
        _since = FrameLoop::Current().RealTime();
        std::fflush(stdout);
    }

private:
    void Note()
    {
        for (const auto& requests = _server.Requests(); _heard < requests.size(); ++_heard)
            _asked.emplace_back(FrameLoop::Current().RealTime(), requests[_heard].path);
    }

    GameServer& _server;
    size_t _heard = 0;
    Seconds _since = FrameLoop::Current().RealTime();
    std::vector<std::pair<Seconds, QString>> _asked;
    const Subscription _eachFrame = FrameLoop::Current().Updating.Subscribe([this] { Note(); });
};

// Which items ask for the window's frames.
class RestWatch
{
public:
    explicit RestWatch(QQuickWindow& window)
        : _drawing(QObject::connect(
              &window, &QQuickWindow::beforeSynchronizing, &window,
              [this, &window] { Note(*QQuickWindowPrivate::get(&window)); }, Qt::DirectConnection))
    {
    }
    RestWatch(const RestWatch&) = delete;
    ~RestWatch() { QObject::disconnect(_drawing); }

    Task<> Tell(QString name)
    {
        for (int second = 0, quiet = 0; second < 40 && quiet < 8; ++second) {
            const int drawn = _frames;
            co_await DelayRealtime(1s);
            quiet = _frames == drawn ? quiet + 1 : 0;
        }
        _frames = 0;
        _askers.clear();
        const auto begin = std::chrono::steady_clock::now();
        const auto processor = std::clock();
        co_await DelayRealtime(5s);
        const Seconds worked(double(std::clock() - processor) / CLOCKS_PER_SEC);
        const Seconds passed = std::chrono::steady_clock::now() - begin;
        std::printf("%-24s %5.1f %% of a core, %d frames", qUtf8Printable(name), 100 * worked / passed, _frames);
        std::vector<std::pair<int, QString>> most;
        for (const auto& [asker, frames] : _askers)
            most.emplace_back(-frames, asker);
        std::ranges::sort(most);
        most.resize(std::min<size_t>(most.size(), 6));
        for (const auto& [frames, asker] : most)
            std::printf("\n    %4d %s", -frames, qUtf8Printable(asker));
        std::printf("\n");
        std::fflush(stdout);
    }

private:
    void Note(const QQuickWindowPrivate& window)
    {
        ++_frames;
        std::set<QString> askers;
        for (const auto* item = window.dirtyItemList; item; item = QQuickItemPrivate::get(item)->nextDirtyItem)
            askers.insert(NameOf(*item));
        if (askers.empty())
            askers.insert("an Animator or an effect");
        for (const auto& asker : askers)
            ++_askers[asker];
    }
    // Its type, and whatever around it has a name.
    static QString NameOf(const QQuickItem& item)
    {
        QString name = QString(item.metaObject()->className()).section("_QML", 0, 0);
        if (const auto own = item.objectName() + item.property("text").toString().left(20); !own.isEmpty())
            name += ' ' + own;
        int named = 0;
        for (const auto* around = item.parentItem(); around && named < 3; around = around->parentItem())
            if (!around->objectName().isEmpty() && ++named)
                name += " < " + around->objectName();
        return name;
    }

    int _frames = 0;
    std::map<QString, int> _askers;
    const QMetaObject::Connection _drawing;
};

Task<> RestAndTell(QQuickWindow& window, QString name)
{
    RestWatch watch(window);
    co_await watch.Tell(std::move(name));
}

Task<> TellOfNextLetter(QQuickWindow& window)
{
    const auto& screen = *window.contentItem();
    const auto* place = FindItem(screen, "story");
    const auto* shown = FindItem(screen, "ReplicaWidget");
    if (!place || !shown)
        throw std::runtime_error("no line is on the screen");
    const auto& lines = *shown->parentItem(); // the old one is still fading
    const QPointer old = lines.childItems().last();
    const auto begin = std::chrono::steady_clock::now();
    const auto worked = ThreadTime();
    Tap(window, place->mapRectToScene(place->boundingRect()).center());
    const auto hasLetter = [&] {
        const auto* line = lines.childItems().isEmpty() ? nullptr : lines.childItems().last();
        const auto* phrase = line && line != old ? FindItem<RevealedText>(*line, "phrase") : nullptr;
        return phrase && phrase->VisibleCharacters() > 0;
    };
    while (!hasLetter()) {
        if (std::chrono::steady_clock::now() - begin > Patience)
            throw std::runtime_error("no line followed");
        co_await NextFrame();
    }
    std::printf("%.0f ms until the next line's first letter, worked %.0f ms\n",
        Seconds(std::chrono::steady_clock::now() - begin) / 1ms, (ThreadTime() - worked) / 1ms);
}

Task<> ReadUntil(Journey& journey, QString target)
{
    for (auto seen = journey.Play("see " + target);; seen = seen.IsFailed() ? journey.Play("see " + target) : seen) {
        const auto isSeen = [&] { return seen.IsDone() && !seen.IsFailed(); };
        co_await journey.Play("wait 3");
        if (isSeen())
            co_return;
        const auto tapped = journey.Play("tap story");
        co_await Settled(tapped);
        if (tapped.IsFailed() && !isSeen()) // something else has come over the story
            co_await tapped;
    }
}

void CollectAnswers(const QQuickItem& within, std::vector<const QQuickItem*>& answers)
{
    for (const auto* child : within.childItems())
        if (dynamic_cast<const ChooseWidget*>(child) && child->isVisible())
            answers.push_back(child);
        else
            CollectAnswers(*child, answers);
}

// The line that is written last; the one before may still be fading.
bool IsWriting(const QQuickItem& screen)
{
    const auto* line = FindItem(screen, "ReplicaWidget");
    return line && !line->parentItem()->childItems().last()->property("isComplete").toBool();
}

// Whatever stops the story has a button that leads on.
Task<> ReadToEnd(PlayedGame& game, QString name, int answer)
{
    static const QStringList waysOn{
        "closeAd", "close", "notNow", "beginChapter", "saveHeroName", "toCards", "closeCards", "wear", "takeItem"};
    auto& journey = game.Journey();
    auto& window = game.Running().Window();
    const auto canTap = [&](const QString& button) {
        const auto* item = FindItem(*window.contentItem(), button);
        const auto* closed = dynamic_cast<const Button*>(item);
        if (!item || !item->isVisible() || (closed && !closed->IsInteractable()))
            return false;
        const bool isInWindow = item->mapRectToScene(item->boundingRect()).intersects({{}, QSizeF(window.size())});
        for (; item; item = item->parentItem())
            if (item->opacity() < 0.5)
                return false;
        return isInWindow;
    };
    int last = 0, idle = 0;
    for (int number = 0;; co_await DelayRealtime(100ms)) {
        const auto picture = [&](const QString& what) {
            return journey.Play(QString("picture %1_%2_%3").arg(name).arg(++number, 3, 10, QChar('0')).arg(what));
        };
        const auto wayOn = std::ranges::find_if(waysOn, canTap);
        if (wayOn != waysOn.end()) {
            co_await journey.Play("wait 2");
            if (std::ranges::find_if(waysOn, canTap) != wayOn) // something has come over it
                continue;
            co_await picture(*wayOn);
            co_await journey.Play("tap " + *wayOn + "\ngone " + *wayOn);
            continue;
        }
        if (FindItem(*window.contentItem(), "LastSlideScreen")) {
            co_await journey.Play("wait 4");
            co_await picture("end");
            if (const auto* bonus = FindItem<PopupButton>(*window.contentItem())) {
                co_await journey.Play("tap " + bonus->Entry() + "\nwait 2");
                co_await picture("end");
            }
            if (!canTap("continue"))
                co_return;
            co_await journey.Play("tap continue\ngone LastSlideScreen\ngone LoadingScreen");
            continue;
        }
        const auto* display = game.Running().Application().Get<Scenes>().Current()->Find<SlideDisplay>();
        if (!display || !display->Current())
            continue;
        if (!display->IsComplete() || IsWriting(*window.contentItem()) || display->Current()->id == last) {
            Tap(window, {window.width() / 2., window.height() * 0.3});
            if (++idle % 60 == 0 && canTap("cards")) // the card game has stopped the slide
                co_await journey.Play("tap cards\nsee closeCards");
            continue;
        }
        last = display->Current()->id;
        idle = 0;
        co_await picture(QString::number(last));
        std::vector<const QQuickItem*> answers;
        CollectAnswers(*window.contentItem(), answers);
        if (answers.empty())
            continue;
        const auto& taken = *answers[std::min(size_t(answer), answers.size()) - 1];
        const Ref button = FindItem<Button>(taken);
        // What has hardly come up takes no tap yet, and one with a price none before it is lit.
        const auto takesTaps = [&] { return button && button->isEnabled() && button->IsLit(); };
        for (int i = 0; i < 50 && button && !takesTaps(); ++i)
            co_await DelayRealtime(100ms);
        if (!takesTaps()) { // something has come over it
            last = 0;
            continue;
        }
        Tap(window, taken.mapRectToScene(taken.boundingRect()).center());
    }
}

// Hasty fingers: the second tap meets whatever lies there by then.
Task<> TapTwice(PlayedGame& game, QString target)
{
    auto& window = game.Running().Window();
    struct : QObject
    {
        bool eventFilter(QObject* receiver, QEvent* event) override
        {
            if (receiver != window || !event->isPointerEvent())
                return false;
            if (event->type() == QEvent::MouseButtonPress)
                at = static_cast<QMouseEvent*>(event)->position();
            static_cast<QInputEvent*>(event)->setTimestamp(now += 50); // however slow the machine is
            return false;
        }
        QQuickWindow* window = nullptr;
        QPointF at;
        quint64 now = 0;
    } watch;
    watch.window = &window;
    auto& program = *QCoreApplication::instance();
    program.installEventFilter(&watch); // before all that go by the time of a tap
    co_await game.Journey().Play("tap " + target + "\nwait 0.08");
    Tap(window, watch.at);
    program.removeEventFilter(&watch);
    co_await NextFrame();
}

quint64 TimeOfTaps()
{
    return quint64(FrameLoop::Current().RealTime() / 1ms);
}

Task<> Jitter(PlayedGame& game, QString what)
{
    const auto words = what.split(' ');
    if (words.size() != 6)
        throw std::runtime_error("it takes X Y TIMES PAUSE PIXELS SEED");
    const auto number = [&](int word) { return words[word].toDouble(); };
    std::mt19937 random(words[5].toUInt());
    std::normal_distribution<double> off(0, number(4));
    for (int tap = 0; tap < number(2); ++tap) {
        auto& window = game.Running().Window();
        const QPointF at(number(0) * window.width() + off(random), number(1) * window.height() + off(random));
        SendMouse(window, QEvent::MouseButtonPress, at, TimeOfTaps());
        co_await DelayRealtime(60ms);
        SendMouse(window, QEvent::MouseButtonRelease, at, TimeOfTaps());
        co_await DelayRealtime(Seconds(number(3)) - 60ms);
    }
}

const QPointingDevice& TouchScreen()
{
    static const auto* const screen = [] {
        auto* made = new QPointingDevice("screen", 77, QInputDevice::DeviceType::TouchScreen,
            QPointingDevice::PointerType::Finger, QInputDevice::Capability::Position, 10, 0);
        QWindowSystemInterface::registerInputDevice(made);
        return made;
    }();
    return *screen;
}

Task<> MoveFingers(PlayedGame& game, QString what)
{
    static const std::map<QString, QEventPoint::State> states{{"down", QEventPoint::Pressed},
        {"move", QEventPoint::Updated}, {"rest", QEventPoint::Stationary}, {"up", QEventPoint::Released}};
    auto& window = game.Running().Window();
    QList<QWindowSystemInterface::TouchPoint> points;
    for (const auto& finger : what.split(' ', Qt::SkipEmptyParts)) {
        const auto parts = finger.split(':');
        const auto* item = parts.size() == 3 ? FindItem(*window.contentItem(), parts[2]) : nullptr;
        if (!item && parts.size() != 4)
            throw std::runtime_error("there is no such place");
        const auto at = item ? item->mapRectToScene(item->boundingRect()).center()
                             : QPointF(parts[2].toDouble() * window.width(), parts[3].toDouble() * window.height());
        QWindowSystemInterface::TouchPoint point;
        point.id = parts[0].toInt();
        point.state = states.at(parts[1]);
        point.area = {window.mapToGlobal(at) - QPointF(4, 4), QSizeF(8, 8)};
        point.normalPosition = {0.5, 0.5};
        point.pressure = 1;
        points << point;
    }
    QWindowSystemInterface::handleTouchEvent(&window, ulong(TimeOfTaps()), &TouchScreen(), points);
    co_await NextFrame();
}

// What the server says in that language has come, too.
Task<> ReadIn(PlayedGame& game, QString language)
{
    co_await game.Journey().Play("language " + language + "\nwait 0.7");
    for (qint64 last = 0, tries = 0; last != game.Server().Written() && tries < 10; ++tries) {
        last = game.Server().Written();
        co_await game.Journey().Play("wait 1.5");
    }
}

Task<> TakeLooks(PlayedGame& game, QString what, QString wanted)
{
    static const std::pair<const char*, const char*> windows[] = {
        {"wide", "1920 1080"}, {"small", "540 960"}, {"tall", "1080 1920"}};
    auto& journey = game.Journey();
    const auto name = what.section(' ', 0, 0), only = what.section(' ', 1);
    for (const auto& language : only.isEmpty() ? QStringList{"en", "ru"} : QStringList{only}) {
        if (only.isEmpty() && (language == "ru" || !wanted.startsWith("ru")))
            co_await ReadIn(game, language);
        for (int i = 0; i < 50 && IsWriting(*game.Running().Window().contentItem()); ++i)
            co_await journey.Play("wait 0.1");
        for (const auto& [window, size] : windows)
            if (const auto look = QString("%1_%2").arg(language, window); look.contains(wanted))
                co_await journey.Play(QString("size %1\nwait 0.5\npicture %2_%3").arg(size, name, look));
    }
    co_await journey.Play("size 540 960"); // small windows are drawn quickest
}

Task<> RoamAround(PlayedGame& game, unsigned seed, Seconds time)
{
    Roamer roamer(game, seed, [begin = FrameLoop::Current().RealTime()](const QString& step) {
        const auto now = FrameLoop::Current().RealTime() - begin;
        std::fprintf(stderr, "%8.2f %s\n", now.count(), qUtf8Printable(step));
    });
    co_await roamer.Roam(time);
}

} // namespace

int main(int argc, char** argv)
{
    GiveBackMemory();
    QGuiApplication app(argc, argv);
    app.setApplicationName("lamplight-journey");
    const auto arguments = app.arguments();
    QFile steps(arguments.value(1));
    if (!steps.open(QFile::ReadOnly)) {
        std::fprintf(stderr, "usage: lamplight-journey FILE [FOLDER [LOOK]]\n");
        return 2;
    }

    const QFileInfo file(steps);
    if (const auto settings = file.path() + '/' + file.completeBaseName() + ".json"; QFile::exists(settings))
        qputenv("LAMPLIGHT_SETTINGS", settings.toUtf8());
    Log::CaptureQt();
    const TemplateMistakes mistakes([](const char* mistake) { std::fprintf(stderr, "error: %s\n", mistake); });
    FrameLoop loop;
    PlayedGame game;
    FrameWatch frames;
    game.Journey().Handle("frames", [&](const QString&) {
        frames.Tell();
        return Finished();
    });
    QuestionWatch questions(game.Server());
    game.Journey().Handle("asked", [&](const QString&) {
        questions.Tell();
        return Finished();
    });
    game.Journey().SetPatience(Patience);
    game.Journey().Handle("rest", [&](const QString& name) { return RestAndTell(game.Running().Window(), name); });
    game.Journey().Handle("letter", [&](const QString&) { return TellOfNextLetter(game.Running().Window()); });
    game.Journey().Handle("looks", [&](const QString& what) { return TakeLooks(game, what, arguments.value(3)); });
    game.Journey().Handle("read", [&](const QString& target) { return ReadUntil(game.Journey(), target); });
    game.Journey().Handle("twice", [&](const QString& target) { return TapTwice(game, target); });
    game.Journey().Handle("jitter", [&](const QString& what) { return Jitter(game, what); });
    game.Journey().Handle("fingers", [&](const QString& what) { return MoveFingers(game, what); });
    game.Journey().Handle("album", [&](const QString& arguments) {
        return ReadToEnd(game, arguments.section(' ', 0, 0), std::max(1, arguments.section(' ', 1).toInt()));
    });
    game.Journey().Handle("roam", [&](const QString& arguments) {
        return RoamAround(game, arguments.section(' ', 0, 0).toUInt(), Seconds(arguments.section(' ', 1).toDouble()));
    });
    game.Journey().SavePicturesTo(arguments.value(2));
    game.Open();
    loop.Run();
    const auto played = game.Journey().Play(steps.readAll());
    played.WhenDone([&] { loop.Post([&] { app.quit(); }); });
    app.exec();
    loop.Stop();
    try {
        played.Result();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s, %s\n", qUtf8Printable(steps.fileName()), error.what());
        return 1;
    }
}
