#pragma once

#include "core/AppActivityController.h"
#include "devserver/Backend.h"
#include "economy/ICurrencyService.h"
#include "economy/ISubscriptionsService.h"
#include "platform/Log.h"
#include "platform/Preferences.h"
#include "save/IChapterDataManager.h"
#include "save/IChaptersEquippedItemsService.h"
#include "save/ILocalStoryProgressService.h"
#include "save/IResetProgressService.h"
#include "save/ISaverService.h"
#include "save/ISlotsService.h"
#include "save/SaveBindings.h"
#include "story/gameplay/RelationController.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/StatsService.h"
#include "story/model/StoriesModelsStorage.h"
#include "tests/story/FakeGameplay.h"
#include "tests/support/FakeServer.h"
#include "tests/ui/FakeLocalization.h"

#include <QTemporaryDir>

#include <gmock/gmock.h>

namespace Code::inline SaveTests {

struct FakeCurrency : ICurrencyService
{
    Observable<int> donuts;

    const Observable<int>& softCurrencyProperty() const override { return donuts; }
    const Observable<int>& hardCurrencyProperty() const override { return donuts; }
    const Observable<int>& trophyCurrencyProperty() const override { return donuts; }
    Task<std::optional<AccrualEndOfChapterBonusModel>> AccrualEndOfChapterBonusRequest(int, int, int) override
    {
        return Finished(std::optional<AccrualEndOfChapterBonusModel>());
    }
    Task<std::optional<AccrualAdBonusModel>> AccrualAdBonusRequest(int, int, int) override
    {
        return Finished(std::optional<AccrualAdBonusModel>());
    }
    Task<std::optional<PurchaseDebitResponseDto>> CheckCurrencyDebit(PurchaseObjectType, int, int) override
    {
        return Finished(std::optional<PurchaseDebitResponseDto>());
    }
    Task<std::optional<BalanceDto>> MakeCurrencyDebit(PurchaseObjectType, int, int) override
    {
        return Finished(std::optional<BalanceDto>());
    }
    void UpdateCurrencyFromUserDto(const AccountDto&) override {}
};

struct FakeSubscriptions : ISubscriptionsService
{
    Observable<bool> isActive;
    const Observable<bool>& SubscriptionStatus() const override { return isActive; }
};

// Every story has three chapters: story 7 the chapters 701, 702 and 703.
struct FakeChapters : IChaptersModelService
{
    static Shared<ChapterModel> Make(int storyId, int order)
    {
        return std::make_shared<ChapterModel>(
            ChapterDto{.id = storyId * 100 + order, .order = order, .enabled = true}, nullptr);
    }
    Task<Shared<Chapters>> GetChaptersModels(int, QString, ContentDelivery, std::stop_token) override
    {
        return Finished(Shared<Chapters>());
    }
    Task<Shared<OrderedMap<int, Shared<Chapters>>>> GetAllChaptersModels(
        QString, ContentDelivery, std::stop_token) override
    {
        OrderedMap<int, Shared<Chapters>> all;
        for (int story = 1; story < 10; ++story)
            all[story] = std::make_shared<Chapters>(Chapters{Make(story, 1), Make(story, 2), Make(story, 3)});
        return Finished(Shared<OrderedMap<int, Shared<Chapters>>>(std::make_shared<decltype(all)>(std::move(all))));
    }
};

enum class Fate
{
    Answered,
    Lost,       // never arrives
    AnswerLost, // is carried out, but nobody hears of it
    Late,       // arrives, and takes half a minute
};

// The local game server's own rules, without a network between: calls are carried out in the order of their coming.
struct SaveServer
{
    Devserver::Backend backend{QString(SOURCE_FOLDER) + "/devserver/content", ""};
    std::function<Fate(const RequestData&)> fate = [](const RequestData&) { return Fate::Answered; };
    std::vector<QString> calls; // "user/save"

    Devserver::Player& PlayerOf(const QString& device)
    {
        auto* const known = backend.players.ByDevice(device);
        return known ? *known : backend.Register(device);
    }
    QString LogIn(const QString& device) { return backend.LogIn(PlayerOf(device), true)["token"].Text(); }
    RequestResponse Handle(const RequestData& request, const QString& token)
    {
        const bool isPost = request.RequestType == RequestType::Post;
        const auto path = request.Url.section('/', 3);
        calls.push_back(path.section('/', 1));
        try {
            const auto answer =
                backend.Handle({isPost ? "POST" : "GET", path, {}, request.RawData, "Bearer " + token.toUtf8()});
            return {QString::fromUtf8(answer.body), answer.body, answer.status, RequestProcessStatus::Completed};
        } catch (const Devserver::Refusal& refusal) {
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

    FakeQueue(SaveServer& server, FakeAccount& account, std::stop_token life)
        : server(server), account(account), life(life)
    {
    }
    Task<RequestResponse> SendWebRequest(RequestData request) override
    {
        try {
            co_return co_await Send(request, account.Token);
        } catch (const Cancelled&) {
            co_return RequestResponse{.Status = RequestProcessStatus::Cancelled};
        }
    }
    Task<RequestResponse> Send(RequestData request, QString token)
    {
        for (;;) {
            co_await DelayRealtime(50ms, life);
            if (request.RequestType == RequestType::Get && token != account.Token.Value())
                throw Cancelled();
            const auto fate = server.fate(request);
            RequestResponse response;
            if (fate != Fate::Lost)
                response = server.Handle(request, token);
            if (fate == Fate::Late)
                co_await DelayRealtime(30s, life);
            if (fate == Fate::AnswerLost)
                response = {};
            if (response.IsCompleted() || !request.IsResendAfterError)
                co_return response;
            co_await DelayRealtime(1s, life);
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
    FakeChapters chapterModels;
    FakeGameplay gameplay;
    StoriesModelsStorage stories;
    StatsService stats;
    FakeQueue queue;
    std::shared_ptr<Container> app = Container::Create();

    GameRun(SaveServer& server, const QString& folder) : queue(server, account, network.get_token())
    {
        qputenv("XDG_DATA_HOME", folder.toUtf8());
        account.UserId = "";
        account.Token = "";
        stats.Construct(stories);
        app->BindValue(AppSettingsConfig());
        app->Bind<AppLife>();
        app->Bind<Preferences>();
        app->Bind<AppActivityController>();
        app->BindInstance<FakeAccount, IAccountService>(account);
        app->BindInstance<FakeAddresses, IAppServerService>(addresses);
        app->BindInstance<FakeAuth, IAuthService>(auth);
        app->BindInstance<FakeCurrency, ICurrencyService>(currency);
        app->BindInstance<FakeSubscriptions, ISubscriptionsService>(subscriptions);
        app->BindInstance<FakeLocalization, ILocalizationManager>(localization);
        app->BindInstance<FakeChapters, IChaptersModelService>(chapterModels);
        app->BindInstance<FakeGameplay, IGameplayService>(gameplay);
        app->BindInstance(stats);
        app->BindInstance<FakeQueue, IRequestService>(queue);
        app->Bind<ChaptersModelsStorage>();
        app->Bind<RelationController>().As<IRelationController>();
        BindSaves(*app);
        BindSavesOfScene(*app);
        app->Start();
        Get<ILocalStoryProgressService>().LoadLocalProgress();
    }
    template <class T>
    T& Get()
    {
        return app->Get<T>();
    }
    void LogIn(const QString& token, const QString& userId)
    {
        account.Token = token;
        account.UserId = userId;
    }
    void LogOut()
    {
        account.Token = "";
        account.UserId = "";
    }
};

// Devices and the server that their players share.
struct SaveWorld : testing::Test
{
    struct Device
    {
        QTemporaryDir folder{QDir("/dev/shm").exists() ? "/dev/shm/saves-XXXXXX" : QDir::tempPath() + "/saves-XXXXXX"};
        std::unique_ptr<GameRun> run;
    };

    SaveWorld() { Log::SetPrinting(false); }
    ~SaveWorld() override
    {
        for (auto& device : devices)
            Kill(device);
        Log::SetPrinting(true);
    }

    // The game starts, the player of that name is logged in, the menu opens.
    GameRun& Start(Device& device, const QString& player = "vera")
    {
        device.run = std::make_unique<GameRun>(server, device.folder.path() + "/now");
        device.run->LogIn(server.LogIn(player), player);
        Wait(OpenMenu(*device.run));
        return *device.run;
    }
    static Task<> OpenMenu(GameRun& run)
    {
        co_await run.Get<ISaverService>().UpdateSaveData();
        co_await run.Get<ChaptersModelsStorage>().FillChaptersModels({}, {});
        co_await run.Get<ISlotsService>().CreateCache({}, {});
    }
    // Whatever isn't on the disk and on the server at this moment is lost.
    void Kill(Device& device)
    {
        if (!device.run)
            return;
        const auto folder = device.folder.path();
        std::filesystem::copy((folder + "/now").toStdString(), (folder + "/kept").toStdString(),
            std::filesystem::copy_options::recursive);
        device.run->network.request_stop();
        device.run->app->Dispose();
        for (int i = 0; i < 10; ++i)
            loop.Step(10s);
        device.run.reset();
        std::filesystem::remove_all((folder + "/now").toStdString());
        std::filesystem::rename((folder + "/kept").toStdString(), (folder + "/now").toStdString());
    }

    template <class T>
    T Wait(const Task<T>& task, Seconds longest = 3600s)
    {
        for (const auto end = loop.RealTime() + longest; !task.IsDone() && loop.RealTime() < end;) {
            QThreadPool::globalInstance()->waitForDone();
            loop.Step(10ms);
        }
        if (!task.IsDone())
            throw std::runtime_error("the task doesn't end");
        if constexpr (std::is_void_v<T>)
            task.Result();
        else
            return task.Result();
    }

    FrameLoop loop;
    SaveServer server;
    std::array<Device, 2> devices;
    Device& phone = devices[0];
    Device& tablet = devices[1];
};

} // namespace Code::inline SaveTests
