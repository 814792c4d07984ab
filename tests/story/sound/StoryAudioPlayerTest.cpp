/*
 * Plays slides through the audio player and judges it by what the mixer renders: each clip is one
 * constant level, so a single sample tells which clips sound and how loud. Pass steps the frame
 * loop, which moves the fades, and Heard renders a short block and reads its end. The fixture
 * hands the player its mixer and a rewind stub before a test and disposes of it afterwards.
 */
#include "story/sound/StoryAudioPlayer.h"
#include "platform/Mixer.h"
#include "story/rewind/IStoryRewindService.h"
#include "story/sound/StoryAudioTrack.h"

#include <gmock/gmock.h>

#include <random>

namespace Code {

namespace {

struct HurryingReader : IStoryRewindService
{
    bool IsRewindActive() const override { return isHurrying; }
    bool IsSkippingAnimationInRewind() const override { return isHurrying; }
    Seconds GetPause(std::optional<qsizetype>) const override { return 0s; }
    // Setting this announces nothing, so a test also has to raise OnRewindSetActive itself.
    bool isHurrying = false;
};

// Constant levels: what the mixer renders tells who plays, and how loud.
std::shared_ptr<const Clip> Tone(const QString& name, int16_t level, double seconds = 1)
{
    return std::make_shared<Clip>(name, std::vector<int16_t>(size_t(seconds * Clip::Rate) * 2, level));
}

} // namespace

struct StoryAudioPlayerTest : testing::Test
{
    StoryAudioPlayerTest() { player.Construct(mixer, &rewind); }
    ~StoryAudioPlayerTest() override { player.Dispose(); }

    // The microsecond absorbs rounding in the summed frame times; without it a sum just short of
    // the end would cost one frame more.
    void Pass(Seconds time)
    {
        for (const auto end = loop.Time() + time; loop.Time() + 1us < end;)
            loop.Step();
    }
    // Reads the last sample of the block, scaled back to 16 bits, so a tone of 1000 at full volume
    // gives 1000. A sudden change is smoothed within one block, which is why some tests throw away
    // a first call.
    double Heard()
    {
        std::array<float, 2 * 64> samples;
        mixer.Render(samples);
        return std::round(samples.back() * 32768);
    }
    static Shared<SlideSound> Came(Shared<Clip> clip) { return std::make_shared<SlideSound>(std::move(clip)); }
    SlideModel Slide(Shared<Clip> music, float volume = 100)
    {
        SlideModel slide;
        slide.MusicPrimary = Came(std::move(music));
        slide.PrimaryMusicFadeSettings.emplace(); // 1.5 s in, 1 s out, 0.5 s between
        slide.AudioVolume.emplace();
        slide.AudioVolume->MusicPrimary = volume;
        return slide;
    }

    // The player is declared after the loop, the mixer and the rewind stub, so it is destroyed
    // before them.
    FrameLoop loop;
    Mixer mixer;
    HurryingReader rewind;
    StoryAudioPlayer player;
    std::stop_source skip;
    const std::shared_ptr<const Clip> waltz = Tone("waltz", 1000), tango = Tone("tango", 3000);
};

TEST_F(StoryAudioPlayerTest, MusicOfTwoTracksLoopsAndChangesWithItsFades)
{
    auto slide = Slide(waltz);
    slide.MusicSecondary = Came(Tone("rain", 200));
    player.Play(slide, skip.get_token());
    Heard(); // a block to begin without a click
    EXPECT_EQ(Heard(), 200) << "without fade settings the rain begins at once";
    // 0.45 s is still within the 0.5 s that the music waits, so the rain's 200 is heard alone;
    // later the waltz adds its 1000.
    Pass(0.45s);
    EXPECT_EQ(Heard(), 200);
    Pass(5s);
    EXPECT_EQ(Heard(), 1200);

    player.Play(Slide(tango), skip.get_token());
    // Half of the 1 s fade is over, which leaves 1000 * 0.5. At 1.4 s the waltz is gone and the
    // tango, due at 1.5 s, has not begun.
    Pass(0.5s);
    EXPECT_NEAR(Heard(), 500, 50) << "the rain has gone, half the waltz is left";
    Pass(0.9s);
    EXPECT_EQ(Heard(), 0);
    Pass(2s);
    EXPECT_EQ(Heard(), 3000);

    player.Play(SlideModel(), skip.get_token());
    Pass(1.1s);
    EXPECT_EQ(Heard(), 0);
}

TEST_F(StoryAudioPlayerTest, TheSameMusicGoesOnWithoutASeamAndOnlyChangesItsLoudness)
{
    player.Play(Slide(waltz), skip.get_token());
    Pass(0.2s);
    player.Play(Slide(waltz), skip.get_token()); // still about to begin
    Pass(3s);
    EXPECT_EQ(Heard(), 1000);
    int decisions = 0;
    double seconds = 0;
    const auto started = player.MusicStartedEvent.Subscribe([&](StoryAudioTrack& track) {
        ++decisions;
        seconds = track.GetAudioClipTime();
    });
    // Another Clip object with the same name counts as the same music: it keeps its position and
    // takes the new volume gradually, from 1000 to 1000 * 50 / 100.
    player.Play(Slide(Tone("waltz", 1000), 50), skip.get_token()); // decoded anew
    EXPECT_EQ(decisions, 1);
    EXPECT_GT(seconds, 0);
    EXPECT_EQ(Heard(), 1000);
    Pass(1.1s);
    EXPECT_EQ(Heard(), 500);
}

TEST_F(StoryAudioPlayerTest, AfterTheChaptersEndTheNextSlideIsHeard)
{
    // The fade to silence must not cling to the next slide, whether or not the player was stopped
    // in between.
    for (const bool isStopped : {false, true}) {
        player.Play(Slide(waltz), skip.get_token());
        Pass(3s);
        EXPECT_EQ(Heard(), 1000);
        player.FadeOutLastSlide(0, 2s);
        Pass(2.1s);
        EXPECT_EQ(Heard(), 0);
        if (isStopped)
            player.Stop();
    }
    player.Play(Slide(waltz), skip.get_token());
    Pass(3s);
    EXPECT_EQ(Heard(), 1000);
}

TEST_F(StoryAudioPlayerTest, WithTheSoundOffSlidesChangeInSilenceAndTheirMusicComesBack)
{
    player.Play(Slide(waltz), skip.get_token());
    Pass(3s);
    mixer.SetVolume(0);
    Heard(); // a block to go over to it without a click
    auto next = Slide(tango);
    next.Sound = Came(Tone("bell", 700, 2));
    player.Play(next, skip.get_token());
    // These five seconds outlast the bell's two, so the tango's 3000 is all that is left when the
    // volume returns.
    for (int i = 0; i < 10; ++i) {
        Pass(0.5s);
        EXPECT_EQ(Heard(), 0);
    }
    mixer.SetVolume(1);
    Heard();
    EXPECT_EQ(Heard(), 3000);
}

TEST_F(StoryAudioPlayerTest, SoundsPlayOutWhileSlidesChangeAndANewOnePushesTheOldOneBack)
{
    SlideModel bell, door;
    bell.Sound = Came(Tone("bell", 1000, 4));
    door.Sound = Came(Tone("door", 100, 1));
    player.Play(bell, skip.get_token());
    EXPECT_EQ(Heard(), 1000);
    player.Play(SlideModel(), skip.get_token());
    EXPECT_EQ(Heard(), 1000);
    player.Play(door, skip.get_token());
    Pass(0.6s);
    // The door gives its 100 and the bell, pushed back, 375 of its 1000. A second later the door
    // has ended and the bell is still held at 375.
    EXPECT_EQ(Heard(), 475);
    Pass(1s);
    EXPECT_EQ(Heard(), 375);
    rewind.isHurrying = true;
    rewind.OnRewindSetActive(true);
    Heard();
    EXPECT_EQ(Heard(), 0);
    player.Play(bell, skip.get_token());
    EXPECT_EQ(Heard(), 0);
}

TEST_F(StoryAudioPlayerTest, HundredsOfHastySlidesEndInTheLastOnesMusic)
{
    // The fixed seed makes each run draw the same slides, so a failure can be repeated.
    std::mt19937 random(7);
    const std::vector<std::shared_ptr<const Clip>> all{nullptr, waltz, tango, Tone("song", 500)};
    for (int round = 0; round < 10; ++round) {
        SlideModel last;
        for (int i = 0; i < 50; ++i) {
            last = Slide(all[random() % all.size()], 25 * (1 + random() % 4));
            player.Play(last, skip.get_token());
            Pass(FrameLoop::Frame * int(random() % 60));
        }
        // Longer than a whole change of 1 s out, 0.5 s between and 1.5 s in, so what remains is
        // the last slide's music. The tango at volume 50 would have to give 3000 * 50 / 100 =
        // 1500.
        Pass(5s);
        const double level = last.MusicPrimary->Now ? last.MusicPrimary->Now->samples[0] : 0;
        EXPECT_NEAR(Heard(), level * last.AudioVolume->MusicPrimary / 100, 1);
    }
}

} // namespace Code
