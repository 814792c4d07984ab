/*
 * Checks the mixer by rendering blocks of samples by hand, or by letting the frame loop carry it
 * forward in silence. Sources hold a clip and their own volume; the mixer adds the shared and
 * master volumes, pausing and limiting. Clips of constant level make the expected loudness plain
 * arithmetic, and changes of volume show up as ramps within the rendered block.
 */
#include "platform/Mixer.h"
#include "platform/FrameLoop.h"
#include "platform/SoundOutput.h"

#include <QThread>

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

struct MixerTest : Test
{
    // Declared before the mixer, so it is built first and destroyed last. Stepping it moves the
    // mixer on.
    FrameLoop loop;
    Mixer mixer;

    static std::shared_ptr<const Clip> Level(double level, int frames)
    {
        // Left and right samples alternate, so a frame takes two.
        return std::make_shared<Clip>("level", std::vector<int16_t>(frames * 2, int16_t(level * 32767)));
    }
    std::vector<float> Render(int frames)
    {
        std::vector<float> samples(frames * 2);
        mixer.Render(samples);
        return samples;
    }
};

TEST_F(MixerTest, LoudnessIsTheSourcesTimesTheSharedTimesTheMaster)
{
    AudioSource source(mixer, "Music");
    source.SetClip(Level(0.25, 100));
    source.SetLoop(true);
    struct
    {
        // 6.0206 decibels double the amplitude, so 0.25 is heard as 0.5. At 40 the setting is held
        // at 20, a factor of ten, and the resulting 2.5 is limited to 1.
        double volume, decibel, master, heard;
    } cases[] = {{1, 0, 1, 0.25}, {0.5, 0, 1, 0.125}, {1, 6.0206, 1, 0.5}, {1, 0, 0, 0}, {1, -80, 1, 0}, {1, 40, 1, 1}};
    for (const auto& [volume, decibel, master, heard] : cases) {
        source.SetVolume(volume);
        mixer.SetParameter("Music", decibel);
        mixer.SetVolume(master);
        source.Play();
        // This block takes up the ramp from the previous case; the next one is measured when
        // settled.
        Render(64);
        EXPECT_NEAR(Render(64).back(), heard, 0.001) << decibel;
    }
    EXPECT_EQ(mixer.Parameter("Music"), 20) << "no louder than this";
}

TEST_F(MixerTest, ChangesAndStopsAreRamps)
{
    AudioSource source(mixer);
    source.SetClip(Level(0.5, 1000));
    source.Play();
    EXPECT_NEAR(Render(10).front(), 0.5, 0.001) << "the beginning of a sound is not softened";
    source.SetVolume(0);
    auto fading = Render(100);
    // Sample 100 is the left one of frame 50, halfway down the ramp.
    EXPECT_NEAR(fading[100], 0.25, 0.01);
    source.SetVolume(1);
    Render(10);
    source.Stop();
    // The source reports the stop at once, while the mixer still has the fade to render.
    EXPECT_FALSE(source.IsPlaying());
    fading = Render(100);
    EXPECT_NEAR(fading[100], 0.25, 0.01);
    EXPECT_EQ(Render(10).front(), 0.f);
}

// Steps between neighbouring samples are heard as clicks.
TEST_F(MixerTest, MusicComesAndGoesWithoutAClick)
{
    float last = 0, steepest = 0;
    const auto hear = [&](int frames) {
        // Works in whole blocks, so a count that isn't a multiple of 441 is rounded up.
        for (; frames > 0; frames -= 441)
            for (const float sample : Render(441)) {
                steepest = std::max(steepest, std::abs(sample - last));
                last = sample;
            }
    };
    {
        AudioSource music(mixer), voice(mixer);
        music.SetClip(Level(0.5, 1000));
        music.SetLoop(true);
        voice.SetClip(Level(0.2, 5000));
        voice.SetVolume(0);
        voice.Play();
        hear(882);
        voice.Pause();
        // The volume changes while the voice is paused, which mustn't become a jump when it plays
        // again.
        voice.SetVolume(1);
        for (auto* source : {&music, &voice})
            source->Play(), hear(882), source->Pause(), hear(882), source->Play(), hear(882);
        // Music at 0.5 and voice at 0.2 add up unchanged at this level.
        EXPECT_NEAR(last, 0.7, 0.001);
        voice.Stop();
        mixer.SetPaused(true);
        hear(Clip::Rate / 2);
        EXPECT_EQ(last, 0);
        mixer.SetPaused(false);
        hear(Clip::Rate / 2);
        EXPECT_NEAR(last, 0.5, 0.001) << "it goes on";
    }
    // The sources are destroyed by now with the music still playing, so the mixer has to finish
    // the sound without them. After 0.2 seconds half is left, after 0.4 nothing.
    hear(Clip::Rate / 5);
    EXPECT_NEAR(last, 0.25, 0.001) << "its source has gone, it fades";
    hear(Clip::Rate / 5);
    EXPECT_NEAR(last, 0, 0.001);
    // A rise of 0.7 across one block of 441 frames is about 0.0016 a frame, just within this.
    EXPECT_LT(steepest, 0.002);
}

TEST_F(MixerTest, WhatIsPausedStandsStill)
{
    AudioSource source(mixer);
    source.SetClip(Level(0.5, Clip::Rate));
    source.Play();
    mixer.SetPaused(true);
    loop.Step(10s);
    EXPECT_TRUE(source.IsPlaying());
    // The clip lasts one second, so ten would have ended it; the margin leaves room for a fade
    // into the pause.
    EXPECT_LT(source.Seconds(), 0.3);
    mixer.SetPaused(false);
    loop.Step(1s);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(MixerTest, LoudSoundsTogetherKeepTheirShape)
{
    AudioSource music(mixer), wheel(mixer);
    float before = 0;
    // The sums run from 0.8 to 1.1. Plain clipping would give 1 for the last two, while here the
    // result must keep rising and stay below 1.
    for (const double level : {0.2, 0.3, 0.4, 0.5}) {
        music.SetClip(Level(0.6, 100));
        wheel.SetClip(Level(level, 100));
        music.Play();
        wheel.Play();
        const float together = Render(10).back();
        EXPECT_GT(together, before) << "not cut off at " << level;
        EXPECT_LT(together, 1);
        before = together;
        // Plays both clips to their end, so the next round starts afresh.
        Render(100);
    }
}

TEST_F(MixerTest, LoopsWithoutAGapAndEndsByItself)
{
    auto ramp = std::make_shared<Clip>();
    for (int i = 0; i < 30; ++i)
        ramp->samples.insert(ramp->samples.end(), {int16_t(i * 800), int16_t(-i * 800)});
    AudioSource source(mixer);
    source.SetClip(ramp);
    source.SetLoop(true);
    source.Play();
    Render(30); // it begins softly
    // The first block was exactly one pass of 30 frames, so this one starts at frame 0 and crosses
    // the seam twice.
    const auto samples = Render(65);
    for (int i = 0; i < 65; ++i)
        EXPECT_NEAR(samples[2 * i + 1] * 32768, -(i % 30) * 800, 1);
    source.SetLoop(false);
    // 65 frames end at frame 5 of the third pass, which leaves 25.
    Render(25);
    EXPECT_FALSE(source.IsPlaying());
    source.Play();
    // Index 2 is the left sample of frame 1.
    EXPECT_EQ(Render(2)[2], 800.f / 32768) << "from the beginning again";
}

TEST_F(MixerTest, GoesOnInSilenceWithTheFrameLoop)
{
    AudioSource source(mixer);
    source.SetClip(Level(1, Clip::Rate));
    source.Play();
    loop.Step(500ms);
    EXPECT_NEAR(source.Seconds(), 0.5, 0.001);
    source.Pause();
    loop.Step(500ms);
    EXPECT_NEAR(source.Seconds(), 0.5, 0.001);
    source.Play();
    // One millisecond more than the half second left, so rounding can't keep it playing.
    loop.Step(501ms);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(MixerTest, AnOutputStartsAndEndsWithOrWithoutADevice)
{
    AudioSource source(mixer);
    source.SetClip(Level(0, Clip::Rate / 10));
    const auto isPlayed = [&] {
        source.Play();
        // Bounds the wait to about five seconds. Without a device the steps move the sound on.
        for (int waits = 0; waits < 500 && source.IsPlaying(); ++waits) {
            loop.Step(10ms);
            QThread::msleep(10); // a device plays in its own time
        }
        return !source.IsPlaying();
    };
    {
        const SoundOutput output(mixer);
        EXPECT_TRUE(isPlayed());
    }
    EXPECT_TRUE(isPlayed()) << "it has left the mixer alone";
}

} // namespace
