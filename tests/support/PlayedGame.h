#pragma once

#include "core/CoreBindings.h"
#include "devserver/GameServer.h"
#include "platform/Journey.h"
#include "start/Game.h"
#include "tests/support/PhoneKeyboard.h"
#include "tests/support/PlayersBrowser.h"

#include <QImage>
#include <QTemporaryDir>

namespace Code {

// The whole game on a device of its own, with a server of its own. Plays journeys, which can also say:
//
//     enter                    to the menu, as a guest if nobody is logged in, past whatever greets there
//     menu                     the same for whoever is on the way to it
//     restart                  the player closes the game and opens it again
//     kill                     the game ends without a word and is opened again
//     away 5                   the player looks at something else for so many seconds, then comes back to the game
//     sleep 36000              the machine sleeps for so many seconds, with the game open
//     language tr              the player chooses another language
//     notch 130 90             so much of the window is covered by a notch above and the system's bar below
//     keyboard 400             from now on so much of the window is covered below whenever something is typed
//     slide 101073             the open story goes on at this slide of its chapter
//     follow Log in as Vera    a button of this text, on the page that the game has opened in the browser
//     browser gone             from now on no page opens; "browser back"
//     damage AssetsStorage     cuts off every stored file whose path contains the word
//     bundles 101 104          the studio publishes these chapters and all that the menu shows as bundles; from now on
//                              the game plays from them, opened for the first time on a new device
//     publish 101              the studio publishes anew while the game goes on
//     alike slide_1            the window looks as it did when this was first said; small things may have moved
//     covering StoreScreen     no tap in the window reaches what lies beneath this page
//     unasked /img/            since then nothing was asked for whose address contains the word
//     server stop              what the game server can be told; "server help" lists it
//
// Offers and the newcomer's pack come only after `server offers on`. LAMPLIGHT_BUNDLES=FOLDER plays any journey from
// what the content builder has published there.
class PlayedGame
{
public:
    PlayedGame();

    void Open();
    void Close();
    // It ends without a word of farewell, and is opened again: what it would have written at its end is lost.
    void Kill();
    void Damage(const QString& word);

    // What the game finds beside its own from the next opening on.
    std::function<void(Container&)> Bindings;

    Code::Journey& Journey() { return _journey; }
    Game& Running() { return *_game; }
    GameServer& Server() { return _server; }

private:
    ServerAddresses Addresses() const;
    Task<> Publish(QString chapters);
    Task<> PublishSamples(QString chapters);
    Task<> PlayFromBundles(QString chapters);
    Task<> ExpectAlike(QString name);
    Task<QImage> Look();
    Task<> ExpectCovering(QString name);
    void ExpectUnasked(const QString& word);
    Task<> Enter();
    Task<> ComeToMenu();
    Task<> AwaitGreetings();
    Task<> LeaveFor(Seconds time);

    const QTemporaryDir _device;
    // The sample stories, unless other content is set.
    const QString _published = qEnvironmentVariable("LAMPLIGHT_BUNDLES");
    GameServer _server{{.content = qEnvironmentVariable("LAMPLIGHT_CONTENT"),
        .bundles = _published.isEmpty() ? _device.filePath("lamplight/bundles") : _published}};
    PlayersBrowser _browser;
    std::optional<Game> _game;
    std::optional<PhoneKeyboard> _keyboard;
    AppSettingsConfig _settings = ReadAppSettings();
    size_t _firstFromBundles = 0;
    std::map<QString, QImage> _looks;
    Code::Journey _journey;
};

} // namespace Code
