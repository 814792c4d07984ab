/*
 * Checks the text in which events are sent, the way of logged errors to the metrica, and the label
 * a story is reported under. FakeMetrica records what it is given: the static events reach it once
 * it exists, while errors come through a LogCollector that AppMetricaActivator connects to it.
 */
#include "content/IMenuAssetBundlesService.h"
#include "core/LogCollector.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Preferences.h"
#include "server/AnalyticsService.h"
#include "server/AppMetricaActivator.h"
#include "tests/support/FakeMetrica.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

// Only story names can be had here. The config getters throw at the call itself, as they are no
// coroutines, so a label made with their help would fail the test.
struct NamesFake : IMenuAssetBundlesService
{
    Task<std::optional<std::vector<Shared<StoryCardConfig>>>> GetStoriesConfigs() override
    {
        throw std::logic_error("");
    }
    Task<std::optional<StoryCardConfigs>> GetKnownConfigs() override { throw std::logic_error(""); }
    Task<Shared<StoryCardConfig>> GetStoryConfig(int) override { throw std::logic_error(""); }
    std::vector<std::shared_ptr<const SeasonData>> GetSeasonDataArray(int) const override { return {}; }
    Task<QImage> LoadAssetAsync(QString) override { return Finished(QImage()); }
    QString GetStoryNameText(int storyId, const QString& locale) const override
    {
        const auto found = names.find(storyId);
        return locale != "ru" || found == names.end() ? QString() : found->second;
    }
    std::map<int, QString> names;
};

} // namespace

TEST(AnalyticsTest, EventsAreWrittenAsTheServiceReadsThem)
{
    FakeMetrica metrica;
    using Event = AnalyticsEvent;
    // The texts must match to the character, spaces included: a free choice without a price is
    // written as "(Free, 0)" and a missing target as null. Ad data is parsed and written anew with
    // the Source added, so {"a": 1.5} loses its space; empty or broken data sends nothing.
    const std::pair<std::function<void()>, QString> cases[] = {
        {[] { Event::StartLoading(); }, "startLoading"},
        {[] { Event::LoginSuccess(AnalyticsExtension::GetAuthParam(AuthStatus::Google)); },
            R"(loginSuccess {"source":"GP"})"},
        {[] { Event::StoryOpen("LAMP [1]", 2); }, R"(storyOpen {"story":{"LAMP [1]":2}})"},
        {[] { Event::ShopOpen("Sidebar"); }, R"(shopOpen {"from": "Sidebar"})"},
        {[] { Event::UserRestartStory("chapter", std::nullopt); }, R"(restart {"type":{"chapter":{"target":null}}})"},
        {[] { Event::AnyChoiceMade({"LAMP [1]", 2, 31, "Say \"no\"", false, std::nullopt}); },
            R"_(any_choices {"story":{"LAMP [1]":{"2":{"31":"Say \"no\" (Free, 0)"}}}})_"},
        {[] { Event::PaidItemChoiceMade({"LAMP [1]", 2, 31, 7, "Lamp", true, 10}); },
            R"_(paid_items_choices {"story":{"LAMP [1]":{"2":{"31":"(id:7)Lamp (Paid, 10) "}}}})_"},
        {[] { Event::OpenWardrobe("LAMP [1]", false); }, R"(wardrobe_open {"story":{"LAMP [1]":"storycard"}})"},
        {[] { Event::SendRewardedAdImpression(R"({"a": 1.5})", "Net"); },
            R"(ads_rewarded_impression {"a":1.5,"Source":"Net"})"},
        {[] { Event::SendRewardedAdImpression("", "Net"); }, ""},
        {[] { Event::SendInterstitialAdImpression("[broken", "Net"); }, ""},
    };
    for (const auto& [send, expected] : cases) {
        // Without this the cases that expect nothing would still see the event before them.
        metrica.last.clear();
        send();
        EXPECT_EQ(metrica.last, expected);
    }
}

TEST(AnalyticsTest, ErrorsOfAnyThreadAreReportedByTheMainOne)
{
    FrameLoop loop;
    Preferences preferences("");
    Log::SetPrinting(false);
    for (const bool hasPlayedBefore : {false, true}) {
        FakeMetrica metrica;
        // Has to be there before the first error, which it keeps for the activator made later.
        LogCollector logs;
        Log::Error("too early");
        AppMetricaActivator activator;
        activator.Construct(metrica, preferences, logs);
        activator.Initialize();
        EXPECT_EQ(metrica.isUpdate, hasPlayedBefore);
        Log::Warning("harmless");
        std::jthread([] { Log::Error("broken"); }).join();
        // The thread has ended with the join, yet nothing is reported until the main thread steps
        // the loop.
        EXPECT_THAT(metrica.errors, IsEmpty());
        loop.Step();
        EXPECT_THAT(metrica.errors, ElementsAre("[AnalyticsTest] too early", "[AnalyticsTest] broken"));
        activator.Dispose();
        // Makes the second round look like a game that was played before, so isUpdate must be true
        // there.
        preferences.SetString("device_id", "d");
    }
    Log::SetPrinting(true);
}

TEST(AnalyticsTest, AStoryKeepsOneLabel)
{
    NamesFake names;
    AnalyticsService service;
    service.Construct(names);
    EXPECT_EQ(service.GetStoryAnalyticsParam(1), "LAMP [1]");
    EXPECT_EQ(service.GetStoryAnalyticsParam(50), "TESTING [50]");
    names.names = {{50, "Чай, и — море"}, {45, "T E A"}, {52, "ь"}};
    EXPECT_EQ(service.GetStoryAnalyticsParam(50), "CHIM [50]");
    // A label once made from a name stays, while the TESTING of a story without a name gave way to
    // CHIM.
    names.names[50] = "Другое";
    EXPECT_EQ(service.GetStoryAnalyticsParam(50), "CHIM [50]");
    EXPECT_EQ(service.GetStoryAnalyticsParam(52), "ERROR [52]");
    EXPECT_EQ(service.GetStoryAnalyticsParam(45), "TEACHP [45]"); // "TEA" is story 3
}
