/*
 * Runs a whole game against a server and a folder of its own, and teaches the journey player the
 * extra words that tests use. The constructor binds the words once; their handlers look up _game
 * when they run, so they go on working after the game is closed and opened anew. Words that end
 * the game do so through BetweenFrames. Open, Close and Kill share the device folder, which is how
 * a reopened game finds its earlier state, while PlayFromBundles clears the game's folders from it
 * first. A check that fails throws.
 */
#include "tests/support/PlayedGame.h"

#include "builder/BuildAll.h"
#include "builder/BuilderBindings.h"
#include "core/ILocalizationManager.h"
#include "core/OptionalStep.h"
#include "core/StringTables.h"
#include "platform/AppLife.h"
#include "platform/CanvasGroup.h"
#include "platform/MachineSleep.h"
#include "platform/Preferences.h"
#include "reader/WithoutScreen.h"
#include "server/IAuthService.h"
#include "story/screen/IStoryScreen.h"
#include "tests/support/FindItem.h"
#include "ui/screens/SafeAreaView.h"
#include "ui/screens/WidgetQueueService.h"

#include <QDirIterator>
#include <QLockFile>
#include <QThread>

#include <filesystem>

namespace Code {

namespace {

// The game can't end within a frame of its own.
Task<> BetweenFrames(std::function<void()> work)
{
    TaskSource<> done;
    const auto run = [work, done] {
        work();
        done.Finish();
    };
    QMetaObject::invokeMethod(QCoreApplication::instance(), run, Qt::QueuedConnection);
    return done.GetTask();
}

QImage Dots(const QImage& picture)
{
    // Leaves out the top 10 of 96 rows. In Look's pictures, 540 wide, a dot covers 10 pixels
    // across.
    return picture.scaled(54, 96, Qt::IgnoreAspectRatio, Qt::SmoothTransformation).copy(0, 10, 54, 86);
}

// Dots of one picture that the other doesn't have near the same place.
int CountMissing(const QImage& one, const QImage& other)
{
    int missing = 0;
    // The outermost dots are skipped so that all nine places looked at lie within the picture.
    for (int y = 1; y + 1 < one.height(); ++y)
        for (int x = 1; x + 1 < one.width(); ++x) {
            bool isFound = false;
            // Goes through the nine places around the dot row by row: near 5 is column 2 of row 1,
            // that is x + 1, y. A grey less than 20 away counts as found, so a shift by one dot is
            // forgiven.
            for (int near = 0; near < 9 && !isFound; ++near)
                isFound =
                    std::abs(qGray(one.pixel(x, y)) - qGray(other.pixel(x - 1 + near % 3, y - 1 + near / 3))) < 20;
            missing += !isFound;
        }
    return missing;
}

} // namespace

PlayedGame::PlayedGame()
{
    // Qt finds the data folder on Linux through this variable; set before a game opens, it keeps
    // the stored files on this device.
    qputenv("XDG_DATA_HOME", _device.path().toUtf8());
    qputenv("LANGUAGE", "ru");
    _server.Control("offers off");
    if (!_published.isEmpty())
        _settings.ContentDelivery = ContentDelivery::Bundles;
    _journey.Handle("enter", [this](const QString&) { return Enter(); });
    _journey.Handle("menu", [this](const QString&) { return ComeToMenu(); });
    _journey.Handle("restart", [this](const QString&) { return BetweenFrames([this] { Close(), Open(); }); });
    _journey.Handle("kill", [this](const QString&) { return BetweenFrames([this] { Kill(); }); });
    _journey.Handle("away", [this](const QString& seconds) { return LeaveFor(Seconds(seconds.toDouble())); });
    _journey.Handle("sleep", [](const QString& seconds) {
        PretendSleep(Seconds(seconds.toDouble()));
        return NextFrame();
    });
    _journey.Handle("language", [this](const QString& code) {
        auto& localization = _game->Application().Get<ILocalizationManager>();
        localization.ChangeLocale({code, {}});
        return NextFrame();
    });
    _journey.Handle("notch", [this](const QString& edges) {
        const auto covered = edges.split(' ');
        // "130 90" covers 130 above and 90 below; with 130 alone the second value is missing and
        // counts as 0.
        SafeAreaView::Pretend(_game->Window(), {0, covered[0].toDouble(), 0, covered.value(1).toDouble()});
        return Delay(0.6s);
    });
    _journey.Handle("keyboard", [this](const QString& height) {
        // An earlier keyboard is destroyed before the new one is made, so its destructor can't
        // unset the new context.
        _keyboard.emplace(height.toDouble()).CoverPartOf(_game->Window());
        return Finished();
    });
    _journey.Handle("slide", [this](const QString& id) {
        auto& scene = *_game->Application().Get<Scenes>().Current();
        scene.Get<IStoryScreen>().ShowSlideBySlideId(id.toInt());
        return NextFrame();
    });
    _journey.Handle("damage", [this](const QString& word) {
        Damage(word);
        return Finished();
    });
    _journey.Handle("follow", [this](const QString& link) { return _browser.Follow(link); });
    _journey.Handle("browser", [this](const QString& state) {
        _browser.SetInstalled(state != "gone");
        return Finished();
    });
    _journey.Handle("bundles", [this](const QString& chapters) { return PlayFromBundles(chapters); });
    _journey.Handle("publish", [this](const QString& chapters) { return Publish(chapters); });
    _journey.Handle("alike", [this](const QString& name) { return ExpectAlike(name); });
    _journey.Handle("covering", [this](const QString& page) { return ExpectCovering(page); });
    _journey.Handle("unasked", [this](const QString& word) {
        ExpectUnasked(word);
        return Finished();
    });
    _journey.Handle("server", [this](const QString& command) {
        _server.Control(command);
        return Finished();
    });
}

void PlayedGame::Open()
{
    // Bindings run between building the game and starting it, so that Start already finds them.
    _game.emplace(Addresses(), _settings);
    if (Bindings)
        Bindings(_game->Application());
    _journey.PlayIn(_game->Window());
    if (_keyboard)
        _keyboard->CoverPartOf(_game->Window());
    _game->Start();
}

void PlayedGame::Close()
{
    _game->Application().Get<AppLife>().Quitting();
    _game.reset();
}

void PlayedGame::Kill()
{
    // What is stored now is what a sudden end would leave, so it is kept in memory and put back
    // over whatever the game writes while it is torn down.
    std::map<QString, QByteArray> left;
    for (QDirIterator files(_device.path(), {"*.json"}, QDir::Files, QDirIterator::Subdirectories); files.hasNext();)
        if (QFile file(files.next()); file.open(QFile::ReadOnly))
            left[file.fileName()] = file.readAll();
    _game.reset();
    // Writes still under way must end first, or they could land on top of the restored files.
    Preferences::FinishWriting();
    for (const auto& [path, content] : left)
        if (QFile file(path); file.open(QFile::WriteOnly))
            file.write(content);
    Open();
}

void PlayedGame::Damage(const QString& word)
{
    int damaged = 0;
    // A file of 100 bytes keeps its first 50. The whole path is searched, so a folder's name fits
    // too.
    for (QDirIterator files(_device.path(), QDir::Files, QDirIterator::Subdirectories); files.hasNext();)
        if (QFile file(files.next()); file.fileName().contains(word) && file.resize(file.size() / 2))
            ++damaged;
    if (damaged == 0)
        throw std::runtime_error("nothing of that name is stored");
}

ServerAddresses PlayedGame::Addresses() const
{
    return {
        _server.Url(0), _server.Url(1), _server.Url(2), _server.Url(3), {_server.ContentUrl(0), _server.ContentUrl(1)}};
}

Task<> PlayedGame::Publish(QString chapters)
{
    std::vector<int> ids;
    for (const auto& id : chapters.split(' ', Qt::SkipEmptyParts))
        ids.push_back(id.toInt());
    const auto tool = Container::Create();
    // The studio's tool gets a container and a settings file of its own, apart from those of the
    // game that may be running.
    ComposeWithoutScreen(*tool, {}, Addresses(), _device.filePath("tool.json"));
    tool->Bind<StringTables>().From([](Container&) { return std::make_shared<StringTables>(":/Game"); });
    BindBuilder(*tool);
    co_await PrepareBuilder(*tool);
    const auto built = BuildAll(*tool, ids);
    co_await Settled(built);
    tool->Dispose();
    built.Result();
}

// Whoever runs many tests names a folder in which they share what the studio makes of the sample stories.
Task<> PlayedGame::PublishSamples(QString chapters)
{
    const auto shared = qEnvironmentVariable("LAMPLIGHT_SHARED_BUNDLES");
    if (shared.isEmpty() || qEnvironmentVariableIsSet("LAMPLIGHT_CONTENT"))
        co_return co_await Publish(chapters);
    const auto path = [](const QString& name) { return std::filesystem::path(name.toStdU16String()); };
    const auto made = path(shared + '/' + chapters), own = path(_device.filePath("lamplight"));
    // Held until the coroutine ends, so of several programs one builds and the others wait, then
    // copy.
    QLockFile turn(shared + '/' + chapters + ".lock");
    // With 0 a lock doesn't grow stale by age; by Qt's default another program could take it over
    // after 30 seconds, in the middle of a long build.
    turn.setStaleLockTime(0);
    turn.lock();
    if (exists(made)) {
        remove_all(own);
        copy(made, own, std::filesystem::copy_options::recursive);
        co_return;
    }
    co_await Publish(chapters);
    // Copied under another name and then renamed within the same folder, so that made exists just
    // when it is complete.
    copy(own, path(turn.fileName() + ".made"), std::filesystem::copy_options::recursive);
    rename(path(turn.fileName() + ".made"), made);
}

Task<> PlayedGame::PlayFromBundles(QString chapters)
{
    co_await PublishSamples(std::move(chapters));
    _settings.ContentDelivery = ContentDelivery::Bundles;
    co_await BetweenFrames([this] {
        Close();
        // A write that ends after the folders are gone would bring part of the old device back.
        Preferences::FinishWriting();
        for (const auto& folder : QDir(_device.path()).entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot))
            if (folder.fileName() != "lamplight") // the studio's
                QDir(folder.filePath()).removeRecursively();
        _firstFromBundles = _server.Requests().size();
        Open();
    });
}

// Compares small pictures, below the menu bar, which comes and goes. What still comes or fades is waited for.
Task<> PlayedGame::ExpectAlike(QString name)
{
    // Asked before the next line, which adds an empty picture under a new name.
    const bool isNew = !_looks.contains(name);
    auto& first = _looks[name];
    // A new name takes each look as its picture until two in a row are alike, or ten have passed.
    // A known name is compared with the kept picture up to ten times before it fails, so that
    // animations can end.
    for (int looks = 1;; ++looks) {
        const auto now = co_await Look();
        // Counted both ways: what has vanished is missing in the new picture, what has appeared is
        // missing in the old one.
        const int other = CountMissing(Dots(first), Dots(now)) + CountMissing(Dots(now), Dots(first));
        if (!first.isNull() && other < 25)
            co_return;
        if (isNew)
            first = now;
        if (looks < 10)
            continue;
        if (isNew)
            co_return;
        const auto path = "/var/tmp/" + name; // other temporary files go with the tests
        first.save(path + "_1.png");
        now.save(path + "_2.png");
        throw std::runtime_error(
            QString("it looks different in %1 places: %2_1.png").arg(other).arg(path).toStdString());
    }
}

Task<QImage> PlayedGame::Look()
{
    QThread::msleep(400); // pictures fade by the real clock
    co_await DelayRealtime(100ms);
    co_return _game->Window().grabWindow().scaledToWidth(540, Qt::SmoothTransformation);
}

// What lies above it, such as the menu's bar, may take taps, too.
Task<> PlayedGame::ExpectCovering(QString name)
{
    co_await _journey.Play("see " + name);
    const auto& all = *_game->Window().contentItem();
    const auto* page = FindItem(all, name);
    const auto takes = [page](const QQuickItem* item) {
        return item->acceptedMouseButtons() != Qt::NoButton && (item == page || page->isAncestorOf(item));
    };
    // Tries a grid of points 40 apart; a gap narrower than that can slip between them.
    for (int y = 10; y < all.height(); y += 40)
        for (int x = 10; x < all.width(); x += 40)
            if (const auto hit = ItemsAt(all, {double(x), double(y)}); std::ranges::none_of(hit, takes))
                throw std::runtime_error(QString("it lets taps through at %1, %2").arg(x).arg(y).toStdString());
}

void PlayedGame::ExpectUnasked(const QString& word)
{
    const auto& requests = _server.Requests();
    for (size_t i = _firstFromBundles; i < requests.size(); ++i)
        if (requests[i].path.contains(word))
            throw std::runtime_error("the game has asked for " + requests[i].path.toStdString());
}

Task<> PlayedGame::Enter()
{
    if (_game->Application().Get<IAuthService>().GetAuthStatus() == AuthStatus::None)
        co_await _journey.Play("tap guest");
    co_await ComeToMenu();
}

Task<> PlayedGame::ComeToMenu()
{
    co_await _journey.Play("see MainMenuScreen\ngone LoadingScreen");
    co_await AwaitGreetings();
    co_await _journey.Play("wait 0.5"); // until it has come up
    const auto& greetings = _game->Application().Get<WidgetQueueService>();
    while (const auto* shown = greetings.Shown().Get()) {
        co_await _journey.Play("tap close");
        // Waits for a change and not for an empty place, since the next greeting may follow at
        // once.
        co_await WaitUntil([&] { return greetings.Shown().Get() != shown; }, {});
        co_await _journey.Play("wait 1"); // for the next one
    }
}

// The day's gift and the offers are asked for while the menu opens, and greet when the server has answered. One
// that was told to fail isn't waited for.
Task<> PlayedGame::AwaitGreetings()
{
    const auto isAskedFor = [](const OptionalStep* step) {
        return step->Place == LoadingPlace::Player && step->Running && !step->Running->IsDone();
    };
    if (_server.HasFaults())
        co_return;
    const auto steps = _game->Application().All<OptionalStep>();
    auto& loop = FrameLoop::Current();
    // Five seconds of real time at most: a step still running then is left alone and no failure is
    // raised.
    for (const auto end = loop.RealTime() + 5s; std::ranges::any_of(steps, isAskedFor) && loop.RealTime() < end;)
        co_await NextFrame();
}

Task<> PlayedGame::LeaveFor(Seconds time)
{
    auto& life = _game->Application().Get<AppLife>();
    // The pause is told before the wait and its end after it, so the game sees the time away
    // between the two.
    life.PauseChanged(true);
    co_await DelayRealtime(time);
    life.PauseChanged(false);
}

} // namespace Code
