/*
 * Plays the slot strip in a window by scripted steps, with a game client behind it that talks to a
 * local server. Play() hands the steps to the Journey and keeps the server going until they are
 * done; a step that begins with "server" goes to the server instead of the window. Restart()
 * builds everything anew except the temporary folder, so only what was saved there is seen
 * afterwards.
 */
#include "devserver/GameServer.h"
#include "platform/Journey.h"
#include "platform/Log.h"
#include "tests/support/Await.h"
#include "gallery/GalleryPlayer.h"
#include "ui/kit/Fonts.h"

#include <QTemporaryDir>

#include <gmock/gmock.h>

using namespace Code;

namespace {

// The slots of the first story in the gallery, for a player of its own at a server of its own.
struct SlotStripTest : testing::Test
{
    // The later members need the earlier ones: the player takes the window and the server's
    // addresses, the journey takes the window. The "server" handler keeps a pointer to this Run,
    // so a Run must stay where it was built.
    struct Run
    {
        GalleryWindow gallery{QDir(SOURCE_FOLDER "/devserver/content/media/img")};
        GameServer server;
        GalleryPlayer player;
        Journey journey{gallery.Window()};

        explicit Run(const QDir& device)
            : server({.players = device.filePath("players")}),
              player(gallery,
                  {.addresses = {server.Url(), server.Url(1), server.Url(2), server.Url(3), {server.ContentUrl()}},
                      .preferences = device.filePath("player.json")})
        {
            gallery.Window().resize(270, 480);
            gallery.Window().contentItem()->childItems().first()->setVisible(false); // much moves on its page
            gallery.Window().show();
            journey.SetPatience(1min);
            journey.Handle("server", [this](const QString& command) {
                server.Control(command);
                return Finished();
            });
        }
    };
    // Declared before the run and so outlives it: the server's players and the player's
    // preferences lie in this folder.
    QTemporaryDir device;
    std::optional<Run> run;

    SlotStripTest()
    {
        Log::SetPrinting(false);
        RegisterFonts();
        qputenv("XDG_DATA_HOME", device.path().toUtf8());
        Restart();
    }
    ~SlotStripTest() override { Log::SetPrinting(true); }
    void Restart()
    {
        run.reset();
        run.emplace(device.path());
        Open();
    }
    void Open()
    {
        run->gallery.Open("slots");
        Play("see slot1");
    }
    void Play(const QString& steps) { Await(run->journey.Play(steps), run->server); }
};

} // namespace

TEST_F(SlotStripTest, SlotsAreNamedBoughtBegunAndSelectedForGood)
{
    Play("server balance donuts 100\ntap slot1\nsee EditSlotWidget\ntype Вера и Лев\ntap saveSlot\n"
         "gone EditSlotWidget\nsee Вера и Лев");
    Play("tap slot4\ntap Открыть слот за 30\ngone Открыть слот за 30");
    Play("tap slot2\ntap Начать здесь\ngone Начать здесь\ntap slot2\nsee EditSlotWidget\ntype Снова\ntap saveSlot\n"
         "gone EditSlotWidget\nsee Снова");
    // Slot 2 was in use, so the first tap only chooses slot 1 and the second opens its editor.
    // After the restart below one tap is enough, as the choice was kept.
    Play("tap slot1\nwait 1\ntap slot1\nsee EditSlotWidget\ntap close\ngone EditSlotWidget");

    Restart();
    Play("tap storyContent0\ngone slot1\ntap storyContent1");
    Play("see Вера и Лев\nsee Снова\ntap slot1\nsee EditSlotWidget\ntap close\ngone EditSlotWidget");
    Play("tap slot3\nsee Открыть слот за 40");
}

// Refused by the server, or for want of donuts, of which the game still shows enough.
TEST_F(SlotStripTest, AfterAPurchaseThatFailedTheStripGoesOnAndPopupsCanBeShown)
{
    const QString failure = "Не получилось, и виноваты мы. Попробуйте ещё раз.";
    Play("server balance donuts 100\nserver fault user/buy_save_slot 409\ntap slot10\ntap Открыть слот за 30");
    Play("see " + failure + "\ntap Закрыть\ngone " + failure);
    // The refused purchase left the price at 30. The balance drops to 29 after the offer is shown,
    // so it is the server that finds too little.
    Play("tap slot10\nsee Открыть слот за 30\nserver balance donuts 29\ntap Открыть слот за 30");
    Play("gone Открыть слот за 30\nserver balance donuts 100\ntap slot10\ntap Открыть слот за 30");
    Play("gone Открыть слот за 30\ntap slot2\nsee Начать здесь");
}

TEST_F(SlotStripTest, ClosedDuringAPurchaseItShowsTheSlotTheNextTime)
{
    Play("server balance donuts 100\nserver fault user/buy_save_slot late lasts 5\ntap slot10\n"
         "tap Открыть слот за 30\nwait 1");
    run->gallery.CloseAll();
    // Runs past the delayed answer, which finds no strip left to show it.
    Play("wait 10");
    Open();
    Play("tap slot2\nsee Начать здесь");
}
