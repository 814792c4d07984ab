#include "content/IMainAudioSource.h"
#include "platform/Mixer.h"
#include "save/ISettingsSaverService.h"
#include "tests/content/ContentFixture.h"

using namespace Code;
using namespace testing;

namespace {

struct Settings : ISettingsSaverService
{
    bool isSoundOn = true;
    bool GetSavedSoundState() const override { return isSoundOn; }
    void SaveSoundState(bool isOn) override { isSoundOn = isOn; }
    int GetSavedReplicaFontSize() const override { return 0; }
    void SaveReplicaFontSize(int) override {}
    bool GetSavedProgressButtonState() const override { return false; }
    void SaveProgressButtonState(bool) override {}
};

struct MainAudioSourceTest : ContentFixture
{
    Settings saved;
    IMainAudioSource& Sound() { return app->Get<IMainAudioSource>(); }
    // The loudest sample of the next tenth of a second.
    float Loudness()
    {
        std::vector<float> samples(2 * Clip::Rate / 10);
        app->Get<Mixer>().Render(samples);
        return std::ranges::max(samples);
    }
};

TEST_F(MainAudioSourceTest, TheMenusMusicPlaysAsSoonAsItIsThere)
{
    Sound().Init(saved);
    Sound().Play();
    EXPECT_EQ(Loudness(), 0);
    Finish(Delay(1s));
    EXPECT_GT(Loudness(), 0);
    Sound().TurnOffSound();
    Loudness();
    EXPECT_EQ(Loudness(), 0);
    Sound().TurnOnSound();
    Sound().Stop();
    Loudness();
    EXPECT_EQ(Loudness(), 0);
}

TEST_F(MainAudioSourceTest, EffectsFollowThePlayersSetting)
{
    saved.isSoundOn = false;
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

} // namespace
