#include "platform/Mixer.h"
#include "platform/Files.h"
#include "platform/FrameLoop.h"
#include "platform/IsEnding.h"
#include "platform/SoundOutput.h"

#include <QTemporaryDir>
#include <QThread>

#include <gmock/gmock.h>

#include <sndfile.hh>

using namespace Code;
using namespace testing;

namespace {

struct MixerTest : Test
{
    FrameLoop loop;
    Mixer mixer;

    static std::shared_ptr<const Clip> Level(double level, int frames)
    {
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
        double volume, decibel, master, heard;
    } cases[] = {{1, 0, 1, 0.25}, {0.5, 0, 1, 0.125}, {1, 6.0206, 1, 0.5}, {1, 0, 0, 0}, {1, -80, 1, 0}, {1, 40, 1, 1}};
    for (const auto& [volume, decibel, master, heard] : cases) {
        source.SetVolume(volume);
        mixer.SetParameter("Music", decibel);
        mixer.SetVolume(master);
        source.Play();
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
    EXPECT_NEAR(fading[100], 0.25, 0.01);
    source.SetVolume(1);
    Render(10);
    source.Stop();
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
        voice.SetVolume(1);
        for (auto* source : {&music, &voice})
            source->Play(), hear(882), source->Pause(), hear(882), source->Play(), hear(882);
        EXPECT_NEAR(last, 0.7, 0.001);
        voice.Stop();
        mixer.SetPaused(true);
        hear(Clip::Rate / 2);
        EXPECT_EQ(last, 0);
        mixer.SetPaused(false);
        hear(Clip::Rate / 2);
        EXPECT_NEAR(last, 0.5, 0.001) << "it goes on";
    }
    hear(Clip::Rate / 5);
    EXPECT_NEAR(last, 0.25, 0.001) << "its source has gone, it fades";
    hear(Clip::Rate / 5);
    EXPECT_NEAR(last, 0, 0.001);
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
    EXPECT_LT(source.Seconds(), 0.3);
    mixer.SetPaused(false);
    loop.Step(1s);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(MixerTest, LoudSoundsTogetherKeepTheirShape)
{
    AudioSource music(mixer), wheel(mixer);
    float before = 0;
    for (const double level : {0.2, 0.3, 0.4, 0.5}) {
        music.SetClip(Level(0.6, 100));
        wheel.SetClip(Level(level, 100));
        music.Play();
        wheel.Play();
        const float together = Render(10).back();
        EXPECT_GT(together, before) << "not cut off at " << level;
        EXPECT_LT(together, 1);
        before = together;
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
    const auto samples = Render(65);
    for (int i = 0; i < 65; ++i)
        EXPECT_NEAR(samples[2 * i + 1] * 32768, -(i % 30) * 800, 1);
    source.SetLoop(false);
    Render(25);
    EXPECT_FALSE(source.IsPlaying());
    source.Play();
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
    loop.Step(501ms);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(MixerTest, AnOutputStartsAndEndsWithOrWithoutADevice)
{
    AudioSource source(mixer);
    source.SetClip(Level(0, Clip::Rate / 10));
    const auto isPlayed = [&] {
        source.Play();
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

QByteArray Wav(int channels, int rate, int frames, int samplesAs = SF_FORMAT_PCM_16)
{
    const QTemporaryDir folder;
    const auto path = folder.filePath("sound.wav");
    {
        SndfileHandle wav(path.toStdString(), SFM_WRITE, SF_FORMAT_WAV | samplesAs, channels, rate);
        const std::vector<float> samples(frames * channels, 5000 / 32768.F);
        wav.write(samples.data(), samples.size());
    }
    return ReadFile(path);
}

TEST(SoundTest, DecodesToOneFormatAndRefusesHalfAFile)
{
    for (const auto& bytes :
        {Wav(2, 44100, 44100), Wav(1, 48000, 48000), Wav(2, 22050, 22050), Wav(2, 44100, 44100, SF_FORMAT_FLOAT)})
    {
        const auto clip = DecodeSound(bytes, "sound");
        EXPECT_EQ(clip->Frames(), 44100);
        EXPECT_EQ(clip->samples.back(), 5000);
    }
    QFile mp3(SOURCE_FOLDER "/devserver/content/media/audio/sound/choice.mp3");
    if (mp3.open(QFile::ReadOnly)) {
        const auto bytes = mp3.readAll();
        EXPECT_NEAR(DecodeSound(bytes, "choice")->Seconds(), 0.9, 0.05);
        EXPECT_THROW(DecodeSound(bytes.left(bytes.size() / 2), "half"), SoundError);
        const auto firstWithSound = bytes.indexOf("\xff\xfb", bytes.indexOf("Info"));
        EXPECT_NEAR(DecodeSound(bytes.sliced(firstWithSound), "choice")->Seconds(), 0.93, 0.005);
        const auto tag = "ID3" + QByteArray(7, '\0');
        EXPECT_NEAR(DecodeSound(tag + bytes + tag + bytes, "twice")->Seconds(), 1.87, 0.05);
        const auto wav = QByteArray::fromHex("524946460000000057415645"
                                             "666d74201e0000005500020044ac0000803e0000010000000c0001000000000001007105"
                                             "64617461673c0000");
        EXPECT_THROW(DecodeSound(wav + bytes, "MP3 in a WAV"), SoundError);
    }
    for (const auto& bytes : {QByteArray("<html>"), Wav(9, 44100, 100), Wav(2, 7999, 100), Wav(2, 192001, 100)})
        EXPECT_THROW(DecodeSound(bytes, "none"), SoundError);
}

TEST(SoundTest, NobodyWaitsForASoundWhenTheProgramEnds)
{
    FrameLoop loop;
    const auto sound = OnWorker([wav = Wav(2, 44100, 44100)] {
        while (!IsEnding())
            std::this_thread::yield();
        return DecodeSound(wav, "sound");
    });
    loop.EndWaits();
    EXPECT_TRUE(sound.IsFailed());
}

// Whoever looped it would look for its beginning for ever.
TEST(SoundTest, WhatIsEmptyOnceItIsDecodedIsNoSound)
{
    for (const auto& [channels, rate, frames] : {std::tuple(2, 48000, 1), {1, 192000, 4}, {2, 44100, 0}})
        try {
            DecodeSound(Wav(channels, rate, frames), "wav");
            ADD_FAILURE() << rate;
        } catch (const SoundError& error) {
            EXPECT_STREQ(error.what(), "wav: the sound is empty");
        }
    EXPECT_EQ(DecodeSound(Wav(1, 22050, 1), "wav")->Frames(), 2);
}

// It would take gigabytes to find out that they aren't there.
TEST(SoundTest, AFewBytesThatAnnounceHoursAreRefusedAtOnce)
{
    auto flac = QByteArray::fromHex("664c6143"
                                    "80000022"
                                    "10001000"
                                    "000000000000"
                                    "0ac442f"
                                    "fffffffff");
    flac.append(42 - flac.size(), '\0');
    try {
        DecodeSound(flac, "flac");
        ADD_FAILURE();
    } catch (const SoundError& error) {
        EXPECT_STREQ(error.what(), "flac: the sound is too long");
    }
}

} // namespace
