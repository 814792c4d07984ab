#include "server/NetworkService.h"

#include <gmock/gmock.h>

using namespace Code;

TEST(NetworkServiceTest, TellsEachChangeOfTheNetworkOnce)
{
    FrameLoop loop;
    AppLife life;
    bool isReachable = true;
    const auto listenAt = [&](const QString& server) {
        isReachable = true;
        NetworkService network([&] { return isReachable ? QStringList("10.0.0.2") : QStringList(); });
        network.Construct({.Main = server}, life);
        network.Initialize();
        std::vector<bool> told;
        const auto subscription = network.OnlineModeChanged.Subscribe([&] { told.push_back(network.IsOnlineMode()); });
        for (const bool next : {true, false, true}) {
            isReachable = next;
            for (const auto end = loop.RealTime() + 2s; loop.RealTime() < end;)
                loop.Step();
        }
        return told;
    };
    EXPECT_THAT(listenAt("https://game.test/"), testing::ElementsAre(false, true));
    EXPECT_THAT(listenAt("http://127.0.0.1:8080/"), testing::IsEmpty()); // needs no network
}
