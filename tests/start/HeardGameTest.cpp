/*
 * Takes what the mixer puts out in step with the game's clock and judges it by its samples: how
 * loud the music is, whether a pause is silent, and how often the coin rings. Hear runs on each
 * late update and appends to heard. Peak looks back from the end of it, while CountRings searches
 * it for the coin's waveform and then empties it. That search needs the coin almost unmixed, so
 * SilenceMusic comes first in the tests that count.
 */
#include "content/IMainAudioSource.h"
#include "economy/CurrencyRecords.h"
#include "economy/IChapterAds.h"
#include "platform/Files.h"
#include "platform/Mixer.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"
#include "tests/support/GameTest.h"

using namespace Code;
using namespace testing;

namespace {

// Hears what a player would: all that leaves the mixer while the game runs.
struct HeardGameTest : GameTest
{
    HeardGameTest()
    {
        mixer.SetHeard(true);
        rendered = loop.LateUpdating.Subscribe([this] { Hear(); });
    }
    void Hear()
    {
        // Set anew before each rendering, so that a level the game has given these tracks since
        // the last one isn't heard.
        for (const auto& track : muted)
            mixer.SetParameter(track, -80);
        // The part of a moment that can't be rendered yet is carried over: 1455.3 owed give 1455
        // pairs of samples now and leave 0.3 for the next update. Without it heard would fall
        // behind the clock, and Peak would look at the wrong seconds.
        owed += loop.RealDeltaTime() * Clip::Rate;
        std::vector<float> samples(2 * size_t(owed));
        owed -= samples.size() / 2;
        mixer.Render(samples);
        heard.insert(heard.end(), samples.begin(), samples.end());
    }
    // The loudest sample between two moments, in seconds before now.
    float Peak(double from, double to = 0) const
    {
        // Two samples belong to one moment, one for each ear. Where less has been heard than asked
        // for, the search starts at the beginning.
        const auto before = [&](double seconds) {
            return heard.end() - std::min(heard.size(), 2 * size_t(seconds * Clip::Rate));
        };
        float peak = 0;
        for (auto sample = before(from); sample != before(to); ++sample)
            peak = std::max(peak, std::abs(*sample));
        return peak;
    }
    void SilenceMusic()
    {
        Get<IMainAudioSource>().AudioSource().SetVolume(0);
        muted = {"MusicPrimary", "MusicSecondary", "Sound", "BackgroundSound"};
    }
    // How often the coin's sound has begun since the last time, where nothing else is heard.
    int CountRings()
    {
        // The loudest sample and the 63 after it stand for the coin, as silence can't be taken for
        // them. The clip has to go on that long after its peak.
        const auto loudest = std::ranges::max_element(coin->samples) - coin->samples.begin();
        const auto part = std::span(coin->samples).subspan(loudest, 64);
        int rings = 0;
        // One sample is compared first, as the whole part would be slow at each position. A step
        // of 16 bits is 1/32768, about 0.00003, so the first test allows some three steps and the
        // second about 33.
        for (auto from = heard.begin(); heard.end() - from >= 64; ++from)
            if (std::abs(*from - part[0] / 32768.f) < 1e-4 &&
                std::equal(part.begin(), part.end(), from,
                    [](int16_t expected, float sample) { return std::abs(sample - expected / 32768.f) < 1e-3; }))
                ++rings;
        // What has been counted doesn't count again. A ring cut in two by this would be missed, so
        // the tests wait some seconds before they count.
        heard.clear();
        return rings;
    }

    Mixer& mixer = Get<Mixer>();
    const std::shared_ptr<const Clip> coin = DecodeSound(ReadFile(":/Game/coin.mp3"), "coin");
    std::vector<QString> muted;
    std::vector<float> heard;
    double owed = 0;
    // Declared last and so destroyed first: Hear isn't called once the samples it writes to are
    // gone.
    Subscription rendered;
};

} // namespace

TEST_F(HeardGameTest, MusicFadesWhenAStoryOpensAndRestsWhileNobodyLooks)
{
    ASSERT_TRUE(Play(ComeIn + "wait 3"));
    EXPECT_GT(Peak(2), 0.02) << "the menu has music";
    auto& life = Get<AppLife>();
    life.PauseChanged(true);
    loop.Step(100ms);
    EXPECT_GT(Peak(0.1), 0);
    // The music may still fade during this step. Peak(3) below looks at the 3 s step after it and
    // leaves this one out.
    loop.Step(200ms);
    loop.Step(3s);
    EXPECT_EQ(Peak(3), 0);
    life.PauseChanged(false);
    ASSERT_TRUE(Play("wait 1"));
    EXPECT_GT(Peak(0.5), 0.02) << "it goes on";

    ASSERT_TRUE(Play("tap Все истории\ntap Фонарщица\nwait 1"));
    heard.clear();
    ASSERT_TRUE(Play("tap play\nsee beginChapter\nwait 1"));
    // Unlike Peak this counts from the beginning, which is the tap on play, since heard was
    // cleared just before it.
    const auto peak = [this](double from, double to) {
        const auto at = [this](double seconds) { return heard.begin() + 2 * size_t(seconds * Clip::Rate); };
        return *std::max_element(at(from), at(to));
    };
    // The ranges below reach to the first second, which is 2 * Rate samples; with fewer they would
    // run past the end.
    ASSERT_GT(heard.size(), 2 * Clip::Rate);
    EXPECT_GT(peak(0.1, 0.2), 0.02) << "it isn't cut off";
    EXPECT_EQ(peak(0.8, 1), 0);
}

TEST_F(HeardGameTest, EveryCoinThatMovesRings)
{
    SilenceMusic();
    ASSERT_TRUE(Play(ComeIn + "wait 1"));
    // Drops what was heard on the way into the menu, so that the advertisement is counted alone.
    CountRings();
    ASSERT_TRUE(Play("see реклама 0 из 5\ntap rewardedAd\nsee PracticeAd\nwait 6\ntap closeAd\nsee 102\nwait 2"));
    EXPECT_EQ(CountRings(), 1) << "an advertisement";
    ASSERT_TRUE(
        Play("tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nslide 101052\nsee 15\nwait 3"));
    EXPECT_EQ(CountRings(), 0);
    ASSERT_TRUE(Play("tap 15\ngone 15\nwait 4"));
    EXPECT_EQ(CountRings(), 1) << "a paid answer";
    ASSERT_TRUE(Play("slide 101087\nwait 6"));
    CountRings();
    ASSERT_TRUE(Play("tap story\nsee LastSlideScreen\ntap Забрать\nsee +3\nwait 4"));
    EXPECT_GE(CountRings(), 1) << "a chapter's gifts";
}

// It was read there in another save: the server pays once for each chapter.
TEST_F(HeardGameTest, AnAdvertisementThatHasPaidOnAnotherDeviceSaysSoAndRingsNoCoin)
{
    SilenceMusic();
    ASSERT_TRUE(Play(ComeIn + "wait 1"));
    constexpr ChapterBonusDto elsewhere{.storyID = 1, .saveSlot = 2, .chapterID = 101, .type = 2};
    const auto address = Get<IAppServerService>().GetBackendURL() + "user/add_chapter_bonus";
    ASSERT_TRUE(Wait(Get<IRequestService>().SendWebRequest(RequestData::Post(address, elsewhere))).IsCompleted());
    CountRings();
    const auto ad = Get<IChapterAds>().Watch(1, 1, 101);
    EXPECT_TRUE(Play("see PracticeAd\nsee Каждая серия платит за рекламу один раз, и эти пончики уже у вас.\n"
                     "tap Понятно\ntap closeAd\nwait 3\n"));
    EXPECT_EQ(CountRings(), 0);
}
