/*
 * Checks when a NetworkService reports a change of the online mode, and which pairs of network
 * name and address it counts as leading outside. The first test swaps the list of addresses under
 * a running service and collects what IsOnlineMode says at each event; the second calls the static
 * rule directly, so it needs neither loop nor service.
 */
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
        // The first round repeats the state the service started with, so it must tell nothing; the
        // loss and the return give the expected false, true.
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

TEST(NetworkServiceTest, OnlyWhatLeadsOutsideIsANetwork)
{
    const struct
    {
        const char *network, *address;
        bool leadsOutside;
    } cases[] = {
        {"wlp3s0", "192.168.1.7", true},
        {"eth0", "172.17.0.2", true}, // from within a container
        {"br0", "192.168.1.7", true}, // the host of virtual machines that has its own card in their bridge
        {"tun0", "10.8.0.2", true},
        {"wlp3s0", "2a02:6b8::1", true},
        {"wlp3s0", "fe80::1", false},
        {"eth0", "169.254.10.1", false},
        {"docker0", "172.17.0.1", false},
        {"br-0123456789ab", "172.18.0.1", false},
        {"virbr0", "192.168.122.1", false},
        {"vmnet8", "172.16.5.1", false},
        {"vEthernet (Default Switch)", "172.20.0.1", false},
    };
    for (const auto& [network, address, leadsOutside] : cases)
        EXPECT_EQ(NetworkService::LeadsOutside(network, QHostAddress(address)), leadsOutside) << network << address;
}
