/*
 * Runs the game's real save services on two pretended devices against a local game server, in one
 * process and on a clock that tests move by hand. SaveWorld owns the clock, the server and the
 * devices; a GameRun is one start of the game with its own container, where only the surroundings
 * of the saves are fakes. Calls leave through FakeQueue, which asks SaveServer::fate what shall
 * happen to each attempt and then lets the backend handle it, or not. Time passes only in Step, so
 * a test has to use Wait or Pass for tasks to go on.
 */
#pragma once

#include "core/AppActivityController.h"
#include "devserver/Backend.h"
#include "platform/Log.h"
#include "platform/Preferences.h"
#include "platform/ThreadTime.h"
#include "platform/WaitUntilIdle.h"
#include "save/IChapterDataManager.h"
#include "save/IChaptersEquippedItemsService.h"
#include "save/ILocalStoryProgressService.h"
#include "save/INewChapters.h"
#include "save/IResetProgressService.h"
#include "save/ISaverService.h"
#include "save/ISlotsService.h"
#include "save/SaveBindings.h"
#include "save/ServerMemory.h"
#include "server/AuthUserPrefs.h"
#include "server/DeviceReports.h"
#include "story/gameplay/OpenStory.h"
#include "story/gameplay/RelationController.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/StatsCostumesService.h"
#include "story/model/StatsService.h"
#include "story/model/StoriesModelsStorage.h"
#include "tests/support/FakeCurrency.h"
#include "tests/support/FakePopups.h"
#include "tests/support/FakeServer.h"
#include "tests/support/FakeSubscriptions.h"
#include "tests/ui/FakeLocalization.h"
#include "ui/popups/Interruptions.h"

#include <QScopeGuard>
#include <QTemporaryDir>

#include <gmock/gmock.h>

namespace Code::inline SaveTests {

// Every story has three chapters: story 7 the chapters 701, 702 and 703.
struct FakeChapters : IChaptersModelService
{
    static Shared<ChapterModel> Make(int storyId, int order)
    {
        return std::make_shared<ChapterModel>(
            ChapterDto{.id = storyId * 100 + order, .order = order, .enabled = true}, nullptr);
    }
    // Gives a null pointer at once; chapters come from GetAllChaptersModels alone.
    Task<Shared<Chapters>> GetChaptersModels(int, QString, ContentDelivery, std::stop_token) override
    {
        return Finished(Shared<Chapters>());
    }
    Task<Shared<OrderedMap<int, Shared<Chapters>>>> GetAllChaptersModels(
        QString, ContentDelivery, std::stop_token) override
    {
        OrderedMap<int, Shared<Chapters>> all;
        // Covers the stories 1 to 9, so those of SaveWorld must have ids below 10.
        for (int story = 1; story < 10; ++story)
            all[story] = std::make_shared<Chapters>(Chapters{Make(story, 1), Make(story, 2), Make(story, 3)});
        return Finished(Shared<OrderedMap<int, Shared<Chapters>>>(std::make_shared<decltype(all)>(std::move(all))));
    }
};

// Chosen anew for each attempt, so a repeated call can be lost first and answered later. Lost,
// Silent, Expired, Refused, Garbled, Empty and Null never reach the backend; AnswerLost and Late
// do, and leave their changes there whether or not the device hears of it.
enum class Fate
{
    Answered,
    Lost,       // never arrives
    Silent,     // the same, but nobody tells so
    AnswerLost, // is carried out, but nobody hears of it
    Late,       // arrives, and takes half a minute
    Expired,    // the login has, so nothing is done; a new one comes at once
    Refused,
    Error,   // of the server's own, so it may have been done
    Garbled, // is answered, but not so that anybody could understand it
    Empty,   // is answered with a record that says nothing
    Null,
};

// The local game server's own rules, without a network between: calls are carried out in the order of their coming.
struct SaveServer
{
    Devserver::Backend backend{QString(SOURCE_FOLDER) + "/devserver/content", ""};
    std::function<Fate(const RequestData&)> fate = [](const RequestData&) { return Fate::Answered; };
    // What a call has made of the player's saves.
    std::function<void(const RequestData&, const Devserver::Player& before, const Devserver::Player& after)> onChange;
    // What the player hears of an answer.
    std::function<QByteArray(const RequestData&, QByteArray)> retold = [](const auto&, auto answer) { return answer; };
    // A device is about to hear one.
    std::function<void(const void* queue)> onAnswer = [](auto) {};
    std::vector<QString> calls;   // "user/save"
    // Set before fate is asked, so that fate and onChange can tell the devices apart.
    const void* sender = nullptr; // the queue of the device whose call is being handled
    Seconds wayBack{};            // of each answer
    Seconds worked{};             // in the game's thread, on what isn't its own

    // Does what another machine or a worker does for the game.
    auto Elsewhere(const auto& work)
    {
        // The guard adds the time even if the work throws. It needs a name, as it has to live
        // until the work has returned.
        const auto count = qScopeGuard([this, begun = ThreadTime()] { worked += ThreadTime() - begun; });
        return work();
    }

    Devserver::Player& PlayerOf(const QString& device)
    {
        // A name that is met for the first time is registered on the spot, so tests can log in
        // whomever they like.
        auto* const known = backend.players.ByDevice(device);
        return known ? *known : backend.Register(device);
    }
    QString LogIn(const QString& device) { return backend.LogIn(PlayerOf(device), true)["token"].Text(); }
    RequestResponse Handle(const RequestData& request, const QString& token)
    {
        const bool isPost = request.RequestType == RequestType::Post;
        // Scheme and host are the first three parts between slashes. If "x/user/save?a=1" remains,
        // the path is "x/user/save", and the list of calls gets "user/save".
        const auto address = request.Url.section('/', 3), path = address.section('?', 0, 0);
        calls.push_back(path.section('/', 1));
        try {
            // The second part of the token, between the dashes, is the player's id. This is a
            // reference, so after the call it shows the changed player, while "before" below has
            // to be a copy.
            const auto& player = *backend.players.ById(token.section('-', 1, 1));
            // Copying a player costs time, so it is done only if somebody listens and the call may
            // change something: a POST, or a reset, which counts whatever its type.
            const bool isChange = onChange && (isPost || path.contains("reset"));
            const auto before = isChange ? player : Devserver::Player();
            const auto answer = backend.Handle({isPost ? "POST" : "GET", path, QUrlQuery(address.section('?', 1)),
                request.RawData, "Bearer " + token.toUtf8()});
            if (isChange)
                onChange(request, before, player);
            // The answer is rewritten only after the backend has done its work and onChange has
            // seen it: the saves are the true ones, whatever the device is told.
            const auto body = retold(request, answer.body);
            return {QString::fromUtf8(body), body, answer.status, RequestProcessStatus::Completed};
        } catch (const Devserver::Refusal& refusal) {
            // A refusal by the backend's rules means that the game sent something wrong, so the
            // test fails. Accounts, the fortune wheel's calls and purchases may be refused in
            // normal play.
            if (!path.contains("account/") && !path.contains("fortune/") &&
                !path.contains("buy_")) // not everything can be bought
                ADD_FAILURE() << path.toStdString() << ": " << refusal.what();
            return {refusal.what(), {}, refusal.Status(), RequestProcessStatus::Error};
        }
    }
};

// Keeps the promises of the game's queue: what may be repeated is, until it succeeds; a player who leaves takes their
// questions along, while what they had to say still arrives.
struct FakeQueue : IRequestService
{
    SaveServer& server;
    FakeAccount& account;
    std::stop_token life;
    bool isAsleep = false; // the device, in the background
    static constexpr Seconds Lateness = 30s;

    FakeQueue(SaveServer& server, FakeAccount& account, std::stop_token life)
        : server(server), account(account), life(life)
    {
    }
    Task<RequestResponse> SendWebRequest(RequestData request) override
    {
        std::stop_source end;
        // A call ends with the game or with its caller, whichever comes first; both pass their
        // stop on to one source. The callbacks stay registered for as long as this coroutine
        // waits.
        const std::stop_callback withGame(life, [end]() mutable { end.request_stop(); });
        const std::stop_callback fromCaller(request.Source, [end]() mutable { end.request_stop(); });
        try {
            // The token is taken now, not when the call leaves, so that what a player had to say
            // is still sent in their name after another has logged in.
            co_return co_await Send(request, account.Token, end.get_token());
        } catch (const Cancelled&) {
            // Callers get a response with the status Cancelled, never the exception.
            co_return RequestResponse{.Status = RequestProcessStatus::Cancelled};
        }
    }
    Task<RequestResponse> Send(RequestData request, QString token, std::stop_token stop)
    {
        const bool isOnce = !request.IsRepeated();
        for (int times = 1;; ++times) {
            const auto askedAt = FrameLoop::Current().RealTime();
            // Even an awake device needs 50 ms per attempt. Asleep, it looks again every 50 ms, so
            // calls asked for in the background leave after the return.
            do
                co_await DelayRealtime(50ms, stop);
            while (isAsleep);
            const auto leftAt = FrameLoop::Current().RealTime();
            // A call that has failed before isn't worth a long wait. If the device slept for 6 s,
            // this is more than 5 s, and the call fails without having been sent.
            if (request.FailedBefore && leftAt - askedAt > 5s)
                co_return RequestResponse();
            // A question is of use only to the player who asked it, so it ends if another token is
            // in force by now. A POST goes on with its old token.
            if (request.RequestType == RequestType::Get && token != account.Token.Value())
                throw Cancelled();
            server.sender = this;
            const auto fate = server.fate(request);
            // The second stands for the new login. A call built on an earlier answer goes back to
            // its caller with 403, as repeating it unchanged wouldn't do; others try again, and
            // the attempt counts.
            if (fate == Fate::Expired) {
                co_await DelayRealtime(1s, stop);
                if (request.IsBuiltOnAnswer)
                    co_return RequestResponse{.ResponseCode = 403};
                continue;
            }
            // Other refused calls go on with an empty response and are repeated below.
            if (fate == Fate::Refused && (isOnce || request.IsEndedByRefusal))
                co_return RequestResponse{.ResponseCode = 400};
            if (fate == Fate::Error && isOnce)
                co_return RequestResponse{.ResponseCode = 500};
            // Stays empty for what is lost, silent, refused or garbled, which the backend never
            // sees.
            RequestResponse response;
            if (fate == Fate::Empty)
                response = {"{}", "{}", 200, RequestProcessStatus::Completed};
            else if (fate == Fate::Null)
                response = {"null", "null", 200, RequestProcessStatus::Completed};
            else if (fate != Fate::Lost && fate != Fate::Silent && fate != Fate::Refused && fate != Fate::Garbled)
                response = server.Elsewhere([&] { return server.Handle(request, token); });
            // A call that failed before waits no longer than its timeout, others practically
            // without end. With a patience of 10 s a Late answer is given up after 10 s, although
            // the server has done the work; with an hour it is heard after 30 s.
            const auto patience = request.FailedBefore ? Seconds(request.Timeout) : Seconds(1h);
            co_await DelayRealtime(server.wayBack, stop);
            if (fate == Fate::Late)
                co_await DelayRealtime(std::min(patience, Lateness), stop);
            if (fate == Fate::Silent)
                co_await DelayRealtime(patience, stop);
            if (fate == Fate::AnswerLost || (fate == Fate::Late && patience < Lateness))
                response = {};
            // Garbled counts as heard although the response is empty: something came back, and
            // this uses up the attempts of a call that reads its answer. Lost calls don't count.
            const bool isHeard = response.IsCompleted() || fate == Fate::Garbled;
            server.onAnswer(this);
            // Reading the answer is a worker's job in the game, so its time is added to the
            // server's and not to that of the game's thread.
            response = server.Elsewhere([&] { return TakenIn(request, response); });
            // The moment of leaving, not of asking: a call may have waited long on a sleeping
            // device, and the answer is no older than this.
            response.AskedAt = leftAt;
            // Three ways out: success, a call that is sent once, or a reader that has heard
            // something unusable MaxAttempts times. Everything else tries again after a second,
            // until the game or the caller stops it.
            if (response.IsCompleted() || isOnce || (request.Read && isHeard && times >= request.MaxAttempts))
                co_return response;
            co_await DelayRealtime(1s, stop);
        }
    }
    Task<QString> SendRequest(RequestData request) override { co_return (co_await SendWebRequest(request)).Response; }
    Task<QByteArray> SendDataRequest(RequestData request) override
    {
        co_return (co_await SendWebRequest(request)).ResponseData;
    }
    int GetWaitingRequestOnQueue() const override { return 0; }
    int GetRunningRequestOnQueue() const override { return 0; }
};

// One run of the game on a device, from its start until it ends or is killed.
struct GameRun
{
    std::stop_source network;
    FakeAccount account;
    FakeAddresses addresses;
    FakeAuth auth;
    FakeCurrency currency;
    FakeSubscriptions subscriptions;
    FakeLocalization localization;
    FakePopups popups;
    FakeChapters chapterModels;
    OpenStory open;
    StoriesModelsStorage stories;
    StatsService stats;
    FakeQueue queue;
    // Declared last and so released first, since the container refers to the fakes above.
    std::shared_ptr<Container> app = Container::Create();

    explicit GameRun(SaveServer& server) : queue(server, account, network.get_token())
    {
        LogOut();
        // Asked at each reading, with the account of that moment, so a change of player or a
        // purchase shows without a new run.
        subscriptions.onRead = [this, &server] {
            subscriptions.isActive = server.backend.HasPremium(server.PlayerOf(account.UserId));
        };
        stats.Construct(stories);
        app->BindValue(AppSettingsConfig());
        app->Bind<AppLife>();
        app->Bind<Preferences>();
        app->Bind<AuthUserPrefs>();
        app->Bind<AppActivityController>();
        app->BindInstance<FakeAccount, IAccountService>(account);
        app->BindInstance<FakeAddresses, IAppServerService>(addresses);
        app->BindInstance<FakeAuth, IAuthService>(auth);
        app->BindInstance<FakeCurrency, ICurrencyService>(currency);
        app->BindInstance<FakeSubscriptions, ISubscriptionsService>(subscriptions);
        app->BindInstance<FakeLocalization, ILocalizationManager>(localization);
        app->BindInstance<FakePopups, IPopupBuilderService>(popups);
        app->BindInstance<FakeChapters, IChaptersModelService>(chapterModels);
        app->BindInstance(open);
        app->BindInstance(stories);
        app->BindInstance(stats);
        app->BindInstance<FakeQueue, IRequestService>(queue);
        app->Bind<Interruptions>();
        app->Bind<DeviceReports>();
        app->Bind<ChaptersModelsStorage>();
        app->Bind<StatsCostumesService>().As<IStatsCostumesService>();
        app->Bind<RelationController>().As<IRelationController>();
        BindSaves(*app);
        BindSavesOfScene(*app);
        // Starts once all is bound, and the local progress is loaded after that. Nobody is logged
        // in yet; SaveWorld does this later, as a real start would.
        app->Start();
        Get<ILocalStoryProgressService>().LoadLocalProgress();
    }
    template <class T>
    T& Get()
    {
        return app->Get<T>();
    }
    void LogIn(const QString& token, const QString& player)
    {
        account.Token = token;
        account.Id = player;
        account.UserId = player;
    }
    void LogOut() { LogIn({}, {}); }
    void GoToBackground()
    {
        // The game hears of the pause while its queue is still awake, but calls it makes then need
        // 50 ms to leave and so wait for ComeBack, which wakes the queue first.
        Get<AppLife>().PauseChanged(true);
        queue.isAsleep = true;
    }
    void ComeBack()
    {
        queue.isAsleep = false;
        Get<AppLife>().PauseChanged(false);
    }
};

// Devices and the server that their players share.
struct SaveWorld
{
    struct Device
    {
        // In memory where the system offers it, as tests write and copy these folders often. The
        // folder goes with the device.
        QTemporaryDir folder{QDir("/dev/shm").exists() ? "/dev/shm/saves-XXXXXX" : QDir::tempPath() + "/saves-XXXXXX"};
        int starts = 0; // each start has a folder of its own, so that what is killed can't write any more
        std::unique_ptr<GameRun> run{};
        Seconds ahead{}; // its clock

        std::string Disk() const { return folder.filePath(QString::number(starts)).toStdString(); }
    };

    SaveWorld()
    {
        Log::SetPrinting(qEnvironmentVariableIsSet("LAMPLIGHT_LOG"));
        for (const int id : Stories) {
            StoryModel story;
            story.id = id;
            stories.push_back(std::make_shared<StoryModel>(story));
        }
    }
    ~SaveWorld()
    {
        Close();
        Log::SetPrinting(true);
    }
    // Nobody goes on after this.
    void Close()
    {
        // All runs are stopped before the waits are ended, so no game takes the end of a wait for
        // time that has passed.
        for (auto& device : devices)
            Kill(device);
        loop.EndWaits();
    }

    GameRun& Start(Device& device)
    {
        // Has to be set before the run is built, whose services look for their files there. The
        // variable belongs to the whole process, so LogIn sets it again: the other device may have
        // started meanwhile.
        qputenv("XDG_DATA_HOME", device.Disk().c_str());
        device.run = std::make_unique<GameRun>(server);
        return *device.run;
    }
    void LogIn(Device& device, const QString& player)
    {
        qputenv("XDG_DATA_HOME", device.Disk().c_str());
        device.run->LogIn(server.LogIn(player), player);
    }
    // The game starts, the player of that name is logged in, the menu opens.
    GameRun& Play(Device& device, const QString& player = "vera")
    {
        Start(device);
        LogIn(device, player);
        Wait(OpenMenu(*device.run, stories));
        return *device.run;
    }
    // The stories are taken by value because the coroutine needs them after its first wait. The
    // run is only referred to and must outlive the task.
    static Task<> OpenMenu(GameRun& run, Code::Stories stories)
    {
        co_await run.Get<ISaverService>().UpdateSaveData();
        run.stories.SetStoriesModels(stories);
        co_await run.Get<ChaptersModelsStorage>().FillChaptersModels(stories, {});
        co_await run.Get<ISlotsService>().CreateCache({}, {});
    }
    // Whatever isn't on the disk and on the server at this moment is lost.
    void Kill(Device& device)
    {
        // Also lets Close come after a Kill, as the run has been moved away by then.
        if (!device.run)
            return;
        // Writing happens in the background. What the game has already handed over is finished
        // first, so the copy of the folder doesn't catch half a file.
        Preferences::FinishWriting();
        ServerMemory::FinishWriting();
        const auto disk = device.Disk();
        // The next start gets a copy: from folder 0 to folder 1, for instance. Whatever the dead
        // run still writes goes to folder 0, where nobody reads any more.
        ++device.starts;
        if (std::filesystem::exists(disk))
            std::filesystem::copy(disk, device.Disk(), std::filesystem::copy_options::recursive);
        device.run->network.request_stop();
        device.run->app->Dispose();
        // Kept, not destroyed, since unfinished tasks may still refer to the run. The list is the
        // last member and goes first, while the server and the loop still exist.
        dead.push_back(std::move(device.run));
    }

    // The server keeps its own time.
    void UseClockOf(const Device& device)
    {
        // Clock and lag move together, so the server's time stands still. For a device 60 s ahead,
        // the clock goes 60 s forward and the server lags 60 s; back at a device with 0, the clock
        // moves by 0 - 60 and the lag is 0.
        loop.MoveClock(device.ahead - std::exchange(server.backend.behind, device.ahead));
    }
    void Pass(Seconds time, Seconds step = 100ms)
    {
        // Goes in whole steps and may overshoot: 250 ms in steps of 100 ms take 300 ms.
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end;)
            Step(step);
    }
    void Step(Seconds time)
    {
        // Work in other threads is finished before the clock moves; otherwise results would depend
        // on the machine's speed.
        WaitUntilIdle();
        loop.Step(time);
    }
    template <class T>
    T Wait(const Task<T>& task, Seconds longest = 3600s)
    {
        // The limit is in the loop's time, not the test's, so a task that hangs ends in an
        // exception after a simulated hour.
        for (const auto end = loop.RealTime() + longest; !task.IsDone() && loop.RealTime() < end;)
            Step(10ms);
        if (!task.IsDone())
            throw std::runtime_error("the task doesn't end");
        if constexpr (std::is_void_v<T>)
            task.Result();
        else
            return task.Result();
    }

    // Hides the type of the same name inside this struct, which is why that is written
    // Code::Stories here.
    static constexpr std::array Stories = {7, 8};

    // Declared first and so destroyed last: server, devices and dead runs may need the clock until
    // their end.
    FrameLoop loop;
    SaveServer server;
    Code::Stories stories;
    std::array<Device, 2> devices;
    Device& phone = devices[0];
    Device& tablet = devices[1];
    std::vector<std::unique_ptr<GameRun>> dead;
};

} // namespace Code::inline SaveTests
