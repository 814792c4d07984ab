/*
 * Gives the game a network service that the test can switch off, and checks what a player without
 * network reads on a loading screen and after logging out. Fly stops the server, sets the flag and
 * then announces the change, in this order, so that whoever asks IsOnlineMode on the announcement
 * gets the new answer.
 */
#include "server/INetworkService.h"
#include "tests/support/GameTest.h"

using namespace Code;

namespace {

// The device has no network, and knows it.
struct FlightModeTest : GameTest
{
    struct Network : INetworkService
    {
        bool IsOnlineMode() const override { return !isInFlight; }
        bool isInFlight = false;
    } network;

    FlightModeTest()
    {
        // Set before the restart, since the application that it builds is to get this network.
        game->Bindings = [this](
                             Container& application) { application.BindInstance<Network, INetworkService>(network); };
        Play("restart\nenter");
    }
    // The game refers to network, a member that is destroyed before the base's own, so the game
    // has to go first.
    ~FlightModeTest() override { game.reset(); }

    void Fly()
    {
        game->Server().Stop();
        network.isInFlight = true;
        network.OnlineModeChanged();
    }
};

const QString Told = "see Нет связи. Проверьте сеть. Мы подождём и продолжим сами.\nsee leaveLoading\nwait 9\n"
                     "gone popup\ngone toast\ntap leaveLoading\n";

} // namespace

TEST_F(FlightModeTest, ALoadingScreenTellsOfItAndCanBeLeftAtOnce)
{
    ASSERT_TRUE(Play("server fault user/ late times 0 lasts 3\ntap Все истории\ntap Фонарщица\ntap play\n"
                     "see LoadingScreen\n"));
    Fly();
    EXPECT_TRUE(Play(Told + "see toast\nsee Нет связи\n"));
}

TEST_F(FlightModeTest, NobodyIsToldToReadOnAfterALogOut)
{
    Fly();
    ASSERT_TRUE(Play("see toast\ngone toast\ntap settings\ntap Войти в другой профиль\ntap guest\n" + Told));
    game->Journey().SetPatience(5s);
    EXPECT_TRUE(Play("gone toast\n"));
}
