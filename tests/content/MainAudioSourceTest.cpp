/*
 * Renders the game's mixer into a buffer and takes the loudest sample, so music and effects are
 * checked by what a player would hear. Two tests drive the audio source itself with settings held
 * in memory, and Init comes before their other calls; the last one plays scripts through the whole
 * game and changes the saved setting between two starts.
 */
#include "content/IMainAudioSource.h"
#include "platform/Mixer.h"
#include "tests/content/ContentFixture.h"
#include "tests/support/GameTest.h"
#include "tests/support/MemorySettings.h"

using namespace Code;
using namespace testing;

namespace {

// The loudest sample of the next tenth of a second.
float Loudness(Mixer& mixer)
{
    std::vector<float> samples(2 * Clip::Rate / 10);
    mixer.Render(samples);
    return std::ranges::max(samples);
}

struct MainAudioSourceTest : ContentFixture
{
    MemorySettings saved;
    IMainAudioSource& Sound() { return app->Get<IMainAudioSource>(); }
    float Loudness() { return ::Loudness(app->Get<Mixer>()); }
};

TEST_F(MainAudioSourceTest, TheMenusMusicPlaysAsSoonAsItIsThere)
{
    Sound().Init(saved);
    Sound().Play();
    EXPECT_EQ(Loudness(), 0);
    // The music is loaded while the loop runs, so Play alone is still silent.
    Finish(Delay(1s));
    EXPECT_GT(Loudness(), 0);
    Sound().TurnOffSound();
    // The first tenth of a second after the switch may still hold sound, so it is thrown away and
    // the next one is measured.
    Loudness();
    EXPECT_EQ(Loudness(), 0);
    Sound().TurnOnSound();
    Sound().Stop();
    Loudness();
    EXPECT_EQ(Loudness(), 0);
}

TEST_F(MainAudioSourceTest, EffectsFollowThePlayersSetting)
{
    saved.SaveSoundState(false);
    Sound().Init(saved);
    Finish(Delay(1s));
    Sound().PlayItemsEffectSound();
    Sound().PlayWheelOneShot(AudioClipType::Take);
    EXPECT_EQ(Loudness(), 0);
    Sound().TurnOnSound();
    EXPECT_EQ(Loudness(), 0) << "what was asked for in silence doesn't come later";
    Sound().PlayWheelOneShot(AudioClipType::Take);
    EXPECT_GT(Loudness(), 0);
}

TEST_F(GameTest, TheMenuHasItsMusicUnlessThePlayerTurnedItOff)
{
    const auto loudness = [&] { return Loudness(Get<Mixer>()); };
    ASSERT_TRUE(Play("see Войти как гость"));
    EXPECT_EQ(loudness(), 0);
    ASSERT_TRUE(Play(ComeIn + "wait 1"));
    EXPECT_GT(loudness(), 0);
    Get<ISettingsSaverService>().SaveSoundState(false);
    ASSERT_TRUE(Play("restart\n" + InMenu + "wait 1"));
    EXPECT_EQ(loudness(), 0);
}

} // namespace
