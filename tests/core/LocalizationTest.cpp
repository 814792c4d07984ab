/*
 * Follows the player's language from the device's code through the saved choice to the string
 * tables, the server and the selector. LocalizationManager is in the middle: it reads and writes
 * the preferences, switches the shared tables and passes the code to a sender. Most tests use a
 * sender that merely records, and one runs the real one against a fake server. As the string
 * tables are shared by the whole process, the fixture puts them back after each test.
 */
#include "core/ILocalizationSenderServer.h"
#include "core/LanguageProvider.h"
#include "core/LocalizationManager.h"
#include "core/LocalizationSelector.h"
#include "core/StringTables.h"
#include "platform/FrameLoop.h"
#include "platform/Preferences.h"
#include "server/LocalizationSenderServer.h"
#include "story/SpecialCharReplaceService.h"
#include "tests/support/FakeServer.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

// Keeps the callbacks instead of calling them, so a test decides whether and when a send has got
// through.
struct FakeSender : ILocalizationSenderServer
{
    Task<> SendLocalizationToServer(QString value, std::function<void()> complete) override
    {
        sent << value;
        completions.push_back(std::move(complete));
        return Finished();
    }
    QStringList sent;
    std::vector<std::function<void()>> completions;
};

struct LocalizationTest : Test
{
    LocalizationTest() { manager.Construct(StringTables::Shared(), preferences); }
    ~LocalizationTest() override { StringTables::Shared().Select("ru"); }
    // Stands for a start of the program and may be called again within a test: the preferences
    // stay, so the manager meets what was saved before.
    void Start()
    {
        manager.Construct(StringTables::Shared(), preferences);
        EXPECT_FALSE(manager.Initialize(provider, sender).IsFailed());
    }

    Preferences preferences{""};
    LanguageProvider provider;
    FakeSender sender;
    LocalizationManager manager;
};

} // namespace

TEST_F(LocalizationTest, ADeviceGetsTheLanguageThatSuitsIt)
{
    // The language part is compared as a whole, with either "-" or "_" after it: "tr_TR" gives
    // "tr", but "trv-TW" merely begins with the same letters and gets English.
    const std::pair<const char*, const char*> cases[] = {{"uk-UA", "ru"}, {"kk", "ru"}, {"pl-PL", "en"},
        {"tr_TR", "tr"}, {"es", "es"}, {"en-GB", "en"}, {"kab-DZ", "en"}, {"bem_ZM", "en"}, {"trv-TW", "en"},
        {"C", "en"}, {"", "en"}};
    for (const auto& [device, chosen] : cases) {
        provider.Init(device);
        EXPECT_EQ(provider.LocaleCode(), chosen) << device;
    }
}

TEST_F(LocalizationTest, ThePlayersChoiceOutlivesARestart)
{
    // Asked for before there is a language, the text waits. Start() then completes it in the saved
    // one, Spanish.
    const auto early = manager.GetLocalizedInterfaceValue("Button.Close");
    EXPECT_FALSE(early.IsDone());
    preferences.SetString("CurrentLocalize", "es");
    QStringList told;
    QString current; // for whoever is told
    const auto subscription = manager.OnLocaleChanged.Subscribe([&](const QString& code) {
        told << code;
        current = manager.CurrentLocaleCode();
    });
    Start();
    EXPECT_EQ(early.Result(), "Cerrar");
    manager.ChangeLocale({"tr", "Türkçe"});
    EXPECT_EQ(manager.GetLocalizedValueWithoutAsync("Button.Close", {}), "Kapat");
    EXPECT_EQ(told, QStringList({"es", "tr"}));
    // The manager has already changed when it tells of it, so a listener that asks for the current
    // code gets the new one.
    EXPECT_EQ(current, "tr");
    EXPECT_EQ(preferences.GetString("CurrentLocalize"), "tr");

    preferences.SetString("CurrentLocalize", "");
    Start();
    EXPECT_EQ(manager.GetSelectedLocale().Code, "en");
    preferences.SetString("CurrentLocalize", "fr"); // of an older version
    Start();
    // A code without a table is kept as the current one, while the selected locale falls back to
    // English. The two can therefore differ.
    EXPECT_EQ(manager.CurrentLocaleCode(), "fr");
    EXPECT_EQ(manager.GetSelectedLocale().Code, "en");
}

TEST_F(LocalizationTest, TheServerIsToldUntilItKnows)
{
    manager.ChangeLocale({"es", {}}); // chosen before anything could be sent
    Start();
    Start(); // the first send didn't get through
    EXPECT_EQ(sender.sent, QStringList({"es", "es"}));
    // This confirms the second send, so the next start has nothing left to tell and the count
    // stays at 2.
    sender.completions.back()();
    Start();
    EXPECT_EQ(sender.sent.size(), 2);

    manager.ChangeLocale({"tr", {}});
    sender.completions[1](); // an old send that comes through late says nothing of the new language
    Start();
    // The change sends "tr" at once. The late callback belongs to "es" and must not confirm it, so
    // the start sends "tr" a second time.
    EXPECT_EQ(sender.sent, QStringList({"es", "es", "tr", "tr"}));
    sender.completions.back()();
    Start();
    EXPECT_EQ(sender.sent.size(), 4);
}

TEST_F(LocalizationTest, TheServerHearsTheLastLanguageOnceThePlayerIsIn)
{
    FrameLoop loop;
    FakeAccount account;
    // Without a token the player isn't in yet, and sends have to wait.
    account.UpdateJwtToken({});
    FakeAddresses addresses;
    FakeConnect connect;
    FakeRequests requests;
    LocalizationSenderServer server;
    server.Construct(account, addresses, requests, connect);
    QStringList told;
    const auto send = [&](const QString& code) {
        Forget(server.SendLocalizationToServer(code, [&, code] { told << code; }));
        loop.Step(5s);
    };
    send("ru");
    send("es");
    EXPECT_THAT(requests.Asked, IsEmpty());
    account.UpdateJwtToken("token");
    loop.Step(5s);
    // Two languages were waiting, but "es" replaced "ru", so a single request goes out.
    EXPECT_THAT(requests.Asked, ElementsAre(R"(POST user/set_language {"language":"es"})"));
    EXPECT_THAT(told, IsEmpty()); // there was no answer
    requests.Answers["user/set_language"] = {{200, "null"}};
    send("tr");
    EXPECT_THAT(told, ElementsAre("tr"));
}

TEST_F(LocalizationTest, ThePresentLanguageIsOfferedFirst)
{
    preferences.SetString("CurrentLocalize", "ru");
    Start();
    FrameLoop loop;
    LocalizationSelector selector;
    selector.Construct(manager);
    // The QML engine makes this call once an element is built. Without an engine the test has to
    // make it, and the list is read after it.
    static_cast<QQmlParserStatus&>(selector).componentComplete();
    EXPECT_EQ(selector.property("languages").toStringList(), QStringList({"Русский", "Español", "English", "Türkçe"}));
    QString before;
    const auto subscription =
        selector.LocalizationChanged.Subscribe([&] { before = manager.GetSelectedLocale().Code; });
    // The index refers to the list as offered, with the present language moved to the front: 3 is
    // Türkçe.
    selector.pick(3);
    // The selector signals before the manager changes, so a listener can still see the old
    // language.
    EXPECT_EQ(before, "ru");
    EXPECT_EQ(manager.GetSelectedLocale().Code, "tr");
}

TEST(SpecialCharReplaceTest, NumbersComeTogetherOrNotAtAll)
{
    const auto fill = &SpecialCharReplaceService::ReplaceSeasonAndChapterNumbers;
    EXPECT_EQ(fill("Сезон &&, серия $$", "2", "5"), "Сезон 2, серия 5");
    // With one number missing neither is filled in, so no half-finished title appears.
    EXPECT_EQ(fill("Сезон &&, серия $$", "2", ""), "Сезон &&, серия $$");
}
