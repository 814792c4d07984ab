/*
 * Runs the content services in a container against a game server in the same process, with simple
 * objects in place of the real addresses, network state and warnings. Restart() makes a new
 * container but keeps the server, the settings and the cache folder, so a test can see what
 * outlives a run. Finish() waits for a task and hands the server to Await() along with it. The
 * constructor sets the folder and the addresses first, because Restart() already builds on them.
 */
#pragma once

#include "content/ContentBindings.h"
#include "content/FileCacheService.h"
#include "core/AppSettingsConfig.h"
#include "devserver/GameServer.h"
#include "platform/Container.h"
#include "platform/FrameLoop.h"
#include "server/Connect.h"
#include "server/IAppServerService.h"
#include "server/INetworkService.h"
#include "server/INetworkWarningManager.h"
#include "tests/support/Await.h"

#include <QTemporaryDir>

#include <gmock/gmock.h>

namespace Code {

// The content's services against the local game server, with a cache folder of their own.
struct ContentFixture : testing::Test
{
    struct Addresses : IAppServerService
    {
        QString url;
        QString GetBackendDomain() const override { return url; }
        QString GetBackendBaseURL() const override { return url; }
        QString GetBackendURL() const override { return url; }
        QString GetAdminPanelUrl() const override { return url + "admin"; }
        QString GetShopUrl() const override { return {}; }
        // Inside this struct the method's name hides the type's, hence Code:: before it.
        Code::AdminPanelRout AdminPanelRout() const override { return Code::AdminPanelRout::Data; }
        void SetAdminPanelDeploy(AdminPanelDeploy) override {}
    };
    struct Network : INetworkService
    {
        bool isOnline = true;
        bool IsOnlineMode() const override { return isOnline; }
    };
    struct Warnings : INetworkWarningManager
    {
        bool isOffline = false;
        std::vector<int> failures;
        void ToggleState(bool isVisible) override { isOffline = isVisible; }
        // Keeps the count for the test to look at and answers true from MaxRequestsCount on.
        bool ShowRequestErrorWidget(const QString&, int count, int) override
        {
            return failures.push_back(count), count >= MaxRequestsCount;
        }
        Task<> CreateErrorPopup() override { return Finished(); }
        Task<> CreateUserBannedPopup() override { return Finished(); }
    };

    explicit ContentFixture(const QString& content = {}) : server({.content = content, .bundles = published.path()})
    {
        qputenv("XDG_DATA_HOME", folder.path().toUtf8());
        addresses.url = server.Url();
        Restart();
    }
    ~ContentFixture() override { Finish(Delay(1s)); }
    // As in the next run of the game: only the files are still there.
    void Restart()
    {
        // Gives work that is still under way a second before its container is let go.
        Finish(Delay(1s));
        app = Container::Create();
        app->BindInstance<Addresses, IAppServerService>(addresses);
        app->BindInstance<Network, INetworkService>(network);
        app->BindInstance<Warnings, INetworkWarningManager>(warnings);
        app->BindInstance(settings);
        app->BindValue(ServerAddresses{server.Url(0), server.Url(1), server.Url(2), server.Url(3), {}});
        app->Bind<Connect>().As<IConnect>();
        BindContent(*app);
        Finish(app->Get<FileCacheService>().Initialize());
        Finish(Delay(1s));
    }
    template <class T>
    T Finish(const Task<T>& task)
    {
        return Await(task, server);
    }

    FrameLoop loop;
    // The order counts: published must exist before the server, which takes its path, and app
    // comes last, so that it goes before the objects bound to it.
    QTemporaryDir folder, published;
    GameServer server;
    Addresses addresses;
    Network network;
    Warnings warnings;
    AppSettingsConfig settings;
    std::shared_ptr<Container> app;
};

} // namespace Code
