#include "content/ContentBindings.h"
#include "content/FileCacheService.h"
#include "core/CoreBindings.h"
#include "core/StringTables.h"
#include "devserver/GameServer.h"
#include "economy/EconomyBindings.h"
#include "economy/ICurrencyService.h"
#include "menu/LoginSceneBindings.h"
#include "platform/Button.h"
#include "platform/Label.h"
#include "platform/Log.h"
#include "platform/Preferences.h"
#include "platform/Scenes.h"
#include "platform/Templates.h"
#include "server/AccountBindings.h"
#include "server/IAccountService.h"
#include "server/IAuthService.h"
#include "server/NetworkBindings.h"
#include "server/ServerAddresses.h"
#include "tests/support/Await.h"
#include "ui/UIBindings.h"
#include "ui/UIScreenService.h"

#include <gmock/gmock.h>

#include <QDirIterator>
#include <QTemporaryDir>

using namespace testing;

namespace Code {

namespace {

QQuickItem* Find(QQuickItem& item, const std::function<bool(QQuickItem&)>& isIt)
{
    if (!item.isVisible() || item.opacity() < 0.05)
        return nullptr;
    if (isIt(item))
        return &item;
    for (auto* child : item.childItems())
        if (auto* found = Find(*child, isIt))
            return found;
    return nullptr;
}

// One run of the game, up to the door of the menu.
struct Launch
{
    explicit Launch(const ServerAddresses& addresses)
    {
        engine.addImportPath("qrc:/");
        app->BindInstance(templates);
        app->Bind<Scenes>().As<IScenes>();
        BindCore(*app);
        BindNetwork(*app);
        BindEconomy(*app);
        BindAccount(*app);
        BindUI(*app);
        BindContent(*app);
        app->BindValue(addresses);
        auto& scenes = app->Get<Scenes>();
        scenes.Add("Scenes/EntryScene", BindEntryScene);
        scenes.Add("Scenes/LoginScene", BindLoginScene);
        scenes.Add("Scenes/MainMenuScene", [](Container&) {});
        app->Start();
        app->Get<UIScreenService>().setSize({1080, 1920});
        Forget(scenes.Load("Scenes/EntryScene"), "StartTest");
    }
    ~Launch()
    {
        app->Get<Preferences>().Save();
        app->Get<Scenes>().Dispose();
        app->Dispose();
        FrameLoop::Current().Step();
    }
    QQuickItem* See(const QString& text)
    {
        return Find(app->Get<UIScreenService>(), [&](QQuickItem& item) {
            auto* label = qobject_cast<Label*>(&item);
            return label && label->text().contains(text);
        });
    }
    bool Tap(const QString& text)
    {
        auto* item = See(text);
        while (item && !qobject_cast<Button*>(item))
            item = item->parentItem();
        if (item)
            static_cast<Button*>(item)->Click();
        return item;
    }
    bool IsInMenu() { return app->Get<Scenes>().CurrentPath() == "Scenes/MainMenuScene"; }

    QQmlEngine engine;
    Templates templates{engine};
    std::shared_ptr<Container> app = Container::Create();
};

struct StartTest : Test
{
    StartTest()
    {
        qputenv("XDG_DATA_HOME", folder.path().toUtf8());
        qputenv("LANGUAGE", "ru");
        Log::SetPrinting(false);
    }
    ~StartTest() override
    {
        Log::SetPrinting(true);
        Log::SetFilter(LogLevel::Info);
    }
    ServerAddresses Addresses() const
    {
        return {
            server.Url(0), server.Url(1), server.Url(2), server.Url(3), {server.ContentUrl(), server.ContentUrl(1)}};
    }
    // Lets the game go on until it is so.
    bool Until(const std::function<bool()>& isSo)
    {
        for (const auto end = loop.RealTime() + 300s; !isSo(); loop.Step()) {
            if (loop.RealTime() > end)
                return false;
            Settle(server);
        }
        return true;
    }

    bool ComeIn(Launch& run)
    {
        return Until([&] { return run.Tap("Войти как гость"); }) && Until([&] { return run.IsInMenu(); });
    }

    QTemporaryDir folder;
    FrameLoop loop;
    GameServer server;
};

} // namespace

TEST_F(StartTest, AGuestComesInAndTheNextTimeByThemselves)
{
    {
        Launch run(Addresses());
        ASSERT_TRUE(Until([&] { return run.Tap("Войти как гость"); }));
        EXPECT_TRUE(run.See("Открываем дверь"));
        ASSERT_TRUE(Until([&] { return run.IsInMenu(); }));
        EXPECT_GT(run.app->Get<ICurrencyService>().softCurrencyProperty().Value(), 0);
        EXPECT_FALSE(run.app->Get<IAccountService>().GetUId().isEmpty());
    }
    Launch run(Addresses());
    ASSERT_TRUE(Until([&] { return run.IsInMenu(); }));
    EXPECT_EQ(server.CountRequests("auth/check_deviceid"), 1);
    EXPECT_TRUE(Until([&] { return server.CountRequests("user/set_language") == 1; }));
}

TEST_F(StartTest, WithoutAServerThePlayerIsToldAndTheGameGoesOnWhenItReturns)
{
    {
        SCOPED_TRACE("before the start");
        server.Stop();
        Launch run(Addresses());
        ASSERT_TRUE(Until([&] { return run.See("Связь прервалась"); }));
        ASSERT_TRUE(run.See("Войти как гость"));
        server.Return();
        ASSERT_TRUE(ComeIn(run));
        server.Stop();
    }
    {
        SCOPED_TRACE("before the start of a player who is known");
        Launch run(Addresses());
        ASSERT_TRUE(Until([&] { return run.See("Связь прервалась"); }));
        server.Return();
        ASSERT_TRUE(Until([&] { return run.IsInMenu(); }));
    }
    {
        SCOPED_TRACE("while the player logs in, and while the account is read");
        server.Fail({.path = "account/get", .kind = Fault::Kind::Silence, .times = 100});
        Launch run(Addresses());
        run.app->Get<Preferences>().DeleteAll();
        ASSERT_TRUE(Until([&] { return run.See("Войти как гость"); }));
        server.Stop();
        run.Tap("Войти как гость");
        ASSERT_TRUE(Until([&] { return run.See("Связь прервалась"); }));
        server.Return();
        ASSERT_TRUE(Until([&] { return run.app->Get<IAuthService>().isLoggedIn().Value(); }));
        server.EndFaults();
        ASSERT_TRUE(Until([&] { return run.IsInMenu(); }));
    }
}

TEST_F(StartTest, ARefusedPlayerIsToldAndCanTryAgain)
{
    const Fault faults[] = {{.status = 403}, {.kind = Fault::Kind::BadJson}};
    for (auto fault : faults) {
        Launch run(Addresses());
        fault.path = "auth/login";
        server.Fail(fault);
        ASSERT_TRUE(Until([&] { return run.Tap("Войти как гость"); }));
        ASSERT_TRUE(Until([&] { return run.See("Войти не получилось"); }));
        ASSERT_TRUE(Until([&] { return !run.See("Войти не получилось"); }));
        ASSERT_TRUE(run.Tap("Войти как гость"));
        ASSERT_TRUE(Until([&] { return run.IsInMenu(); }));
        run.app->Get<Preferences>().DeleteAll();
    }
    // The same for a player who is known: back to the buttons.
    {
        Launch run(Addresses());
        ASSERT_TRUE(ComeIn(run));
    }
    server.Fail({.path = "auth/", .status = 403, .times = 5});
    Launch run(Addresses());
    ASSERT_TRUE(Until([&] { return run.See("Войти не получилось"); }));
    server.EndFaults();
    ASSERT_TRUE(ComeIn(run));
}

TEST_F(StartTest, WhoLeftFindsTheWayBack)
{
    Launch run(Addresses());
    ASSERT_TRUE(ComeIn(run));
    const auto player = run.app->Get<IAccountService>().GetUId();
    run.app->Get<IAuthService>().Logout();
    EXPECT_EQ(run.app->Get<IAccountService>().GetUId(), "");
    Forget(run.app->Get<IScenes>().Load("LoginScene"), "StartTest");
    server.Fail({.path = "auth/check_deviceid", .status = 403});
    ASSERT_TRUE(Until([&] { return run.Tap("Вернуться в свой профиль"); }));
    ASSERT_TRUE(Until([&] { return run.See("Войти не получилось"); }));
    EXPECT_FALSE(run.See("Ищем вашу закладку"));
    ASSERT_TRUE(run.Tap("Вернуться в свой профиль"));
    ASSERT_TRUE(Until([&] { return run.IsInMenu(); }));
    EXPECT_EQ(run.app->Get<IAccountService>().GetUId(), player);
}

TEST_F(StartTest, AFailedStartCanBeTriedAgain)
{
    Launch run(Addresses());
    run.app->Get<Scenes>().Add("Scenes/LoginScene", [failures = 2](Container& scene) mutable {
        if (failures-- > 0)
            throw std::runtime_error("a scene that doesn't load");
        BindLoginScene(scene);
    });
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(Until([&] { return run.See("Фонари не зажглись"); }));
        ASSERT_TRUE(Until([&] { return run.Tap("Попробовать ещё раз"); }));
        ASSERT_TRUE(Until([&] { return !run.See("Фонари не зажглись"); }));
    }
    EXPECT_TRUE(ComeIn(run));
}

TEST_F(StartTest, DamagedFilesDontStopTheGame)
{
    {
        Launch run(Addresses());
        ASSERT_TRUE(ComeIn(run));
        Await(run.app->Get<FileCacheService>().AddToStorage("/a.webp", "/b.webp"), server);
    }
    int damaged = 0;
    for (QDirIterator files(folder.path(), QDir::Files, QDirIterator::Subdirectories); files.hasNext(); ++damaged) {
        QFile file(files.next());
        ASSERT_TRUE(file.open(QFile::WriteOnly));
        file.write("{\"half");
    }
    EXPECT_GE(damaged, 2);
    Launch run(Addresses());
    ASSERT_TRUE(ComeIn(run));
}

} // namespace Code
