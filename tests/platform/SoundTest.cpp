/*
 * Decodes sounds made on the spot with libsndfile, or read from MP3 files in the source folder,
 * and compares the result with numbers worked out beforehand. The later tests share a fixture with
 * a frame loop and a mixer: most open a twelve-second sound with OpenSound, play it through an
 * AudioSource, pull blocks out of the mixer and hold them against the same bytes decoded whole by
 * DecodeSound. A clip's samples are 16-bit and interleaved in stereo, so frame f begins at index 2
 * * f, while the mixer gives floats; hence the divisions by 32768.
 */
#include "platform/ContentBudget.h"
#include "platform/Files.h"
#include "platform/FrameLoop.h"
#include "platform/IsEnding.h"
#include "platform/Mixer.h"

#include <QTemporaryDir>

#include <gmock/gmock.h>

#include <numbers>

#include <sndfile.hh>

using namespace Code;
using namespace testing;

namespace {

// `level` tells what is heard at a moment, in seconds, on each channel.
QByteArray Encode(int format, int channels, int rate, int frames, const std::function<double(double, int)>& level)
{
    const QTemporaryDir folder;
    const auto path = folder.filePath("sound");
    {
        // The handle lives in a block of its own, because the file is only complete once the
        // handle has closed it, and it is read right after.
        SndfileHandle file(path.toStdString(), SFM_WRITE, format, channels, rate);
        std::vector<float> samples(frames * channels);
        // Samples are interleaved: with two channels, i = 5 is channel 1 of frame 2.
        for (int i = 0; i < int(samples.size()); ++i)
            samples[i] = float(level(double(i / channels) / rate, i % channels));
        // This overload counts samples, not frames, and libsndfile wants a multiple of the
        // channels, which frames * channels is.
        file.write(samples.data(), sf_count_t(samples.size()));
    }
    return ReadFile(path);
}

double Tone(double hertz, double seconds)
{
    return 0.5 * std::sin(2 * std::numbers::pi * hertz * seconds);
}

QByteArray Wav(int channels, int rate, int frames, int samplesAs = SF_FORMAT_PCM_16)
{
    // A constant level is the same at every rate and on every channel, so the middle of a clip can
    // be compared with 5000 exactly.
    return Encode(SF_FORMAT_WAV | samplesAs, channels, rate, frames, [](double, int) { return 5000 / 32768.; });
}

TEST(SoundTest, DecodesToOneFormatAndRefusesHalfAFile)
{
    // Each lasts one second, so each must come out as 44100 frames, whether frames are dropped
    // (48000) or added (22050). Index 44100 is the left side of frame 22050, far from both ends.
    for (const auto& bytes :
        {Wav(2, 44100, 44100), Wav(1, 48000, 48000), Wav(2, 22050, 22050), Wav(2, 44100, 44100, SF_FORMAT_FLOAT)})
    {
        const auto clip = DecodeSound(bytes, "sound");
        EXPECT_EQ(clip->Frames(), 44100);
        EXPECT_EQ(clip->samples[44100], 5000);
    }
    QFile mp3(SOURCE_FOLDER "/devserver/content/media/audio/sound/choice.mp3");
    if (mp3.open(QFile::ReadOnly)) {
        const auto bytes = mp3.readAll();
        EXPECT_NEAR(DecodeSound(bytes, "choice")->Seconds(), 0.9, 0.05);
        EXPECT_THROW(DecodeSound(bytes.left(bytes.size() / 2), "half"), SoundError);
        // The search for a frame header starts behind "Info", so the frame that holds this tag is
        // cut off along with all before it. What is left must still decode, now to 0.93 seconds.
        const auto firstWithSound = bytes.indexOf("\xff\xfb", bytes.indexOf("Info"));
        EXPECT_NEAR(DecodeSound(bytes.sliced(firstWithSound), "choice")->Seconds(), 0.93, 0.005);
        // Ten bytes make an ID3v2 header, here with a length of zero. One stands before each copy,
        // and the second must not end the decoding: both copies together last about 1.87 seconds.
        const auto tag = "ID3" + QByteArray(7, '\0');
        EXPECT_NEAR(DecodeSound(tag + bytes + tag + bytes, "twice")->Seconds(), 1.87, 0.05);
        const auto wav = QByteArray::fromHex("524946460000000057415645"
                                             "666d74201e0000005500020044ac0000803e0000010000000c0001000000000001007105"
                                             "64617461673c0000");
        // The MP3 decodes by itself, as shown above; with this header before it, the same bytes
        // are refused.
        EXPECT_THROW(DecodeSound(wav + bytes, "MP3 in a WAV"), SoundError);
    }
    // The rates lie one beyond 8000, which the next test decodes, and one beyond 192000, which a
    // later test brings as far as being found empty.
    for (const auto& bytes : {QByteArray("<html>"), Wav(9, 44100, 100), Wav(2, 7999, 100), Wav(2, 192001, 100)})
        EXPECT_THROW(DecodeSound(bytes, "none"), SoundError);
}

TEST(SoundTest, AnotherRateAddsNothingToWhatIsHeard)
{
    for (const int rate : {8000, 22050, 48000, 96000}) {
        // 0.4 of the lower rate stays under half of either rate, so both can hold the tone: 3200
        // Hz for 8000, 17640 Hz for 96000.
        const double hertz = 0.4 * std::min(rate, 44100);
        const auto clip = DecodeSound(Encode(SF_FORMAT_WAV | SF_FORMAT_FLOAT, 2, rate, rate,
                                          [=](double seconds, int) { return Tone(hertz, seconds); }),
            "tone");
        double mostWrong = 0;
        // Only the second quarter of the one-second tone is compared, since near its ends a rate
        // converter lacks neighbours to work with. The limit below is about three steps of a
        // 16-bit sample.
        for (int i = Clip::Rate / 4; i < Clip::Rate / 2; ++i)
            mostWrong =
                std::max(mostWrong, std::abs(clip->samples[2 * i] / 32768. - Tone(hertz, double(i) / Clip::Rate)));
        EXPECT_LT(mostWrong, 0.0001) << rate;
    }
}

// Each format has an order of its own.
TEST(SoundTest, MoreThanTwoChannelsAreHeardWhereTheyBelong)
{
    // The length of sides is also the number of channels in the file. With six channels, the one
    // heard on both sides is the third in WAV and FLAC, but the second in Vorbis and Opus.
    const struct
    {
        int format;
        std::vector<const char*> sides; // where each channel is heard
    } cases[] = {
        {SF_FORMAT_WAV | SF_FORMAT_PCM_16, {"left", "right", "both", "", "left", "right"}},
        {SF_FORMAT_FLAC | SF_FORMAT_PCM_16, {"left", "right", "both", "", "left", "right"}},
        {SF_FORMAT_FLAC | SF_FORMAT_PCM_16, {"left", "right", "left", "right"}},
        {SF_FORMAT_OGG | SF_FORMAT_VORBIS, {"left", "both", "right", "left", "right", ""}},
        {SF_FORMAT_OGG | SF_FORMAT_OPUS, {"left", "both", "right", "left", "right", ""}},
    };
    for (const auto& [format, sides] : cases)
        for (int heard = 0; heard < int(sides.size()); ++heard) {
            // One channel at a time has the tone and the others are silent. 9600 frames are 0.2
            // seconds, in which 60 Hz swings 12 times, enough to find its peak.
            const auto clip =
                DecodeSound(Encode(format, int(sides.size()), 48000, 9600,
                                [=](double time, int channel) { return channel == heard ? Tone(60, time) : 0; }),
                    "tone");
            int left = 0, right = 0;
            for (size_t i = 0; i < clip->samples.size(); i += 2) {
                left = std::max<int>(left, clip->samples[i]);
                right = std::max<int>(right, clip->samples[i + 1]);
            }
            // The tone itself peaks near 16384, so 2000 still counts a channel that is mixed in
            // more quietly, but not the small traces a lossy format leaves on the other side.
            const char* side = left > 2000 ? (right > 2000 ? "both" : "left") : right > 2000 ? "right" : "";
            EXPECT_STREQ(side, sides[heard]) << std::hex << format << ", channel " << heard;
        }
}

TEST(SoundTest, NobodyWaitsForASoundWhenTheProgramEnds)
{
    FrameLoop loop;
    const auto sound = OnWorker([wav = Wav(2, 44100, 44100)] {
        // Holds the decoding back until the program is ending, so that the outcome doesn't depend
        // on which thread is quicker.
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
    // Lengths are rounded down: 1 frame at 48000 and 4 at 192000 both make 0.92 of a frame at
    // 44100, which is none. One frame at 22050 makes two, so it is a sound.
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
    // A FLAC file begins with 4 bytes of mark, 4 of block header and 34 of stream info, 42
    // together. No audio follows, so the refusal can only come from what the header announces.
    flac.append(42 - flac.size(), '\0');
    try {
        DecodeSound(flac, "flac");
        ADD_FAILURE();
    } catch (const SoundError& error) {
        EXPECT_STREQ(error.what(), "flac: the sound is too long");
    }
}

constexpr int Wave = SF_FORMAT_WAV | SF_FORMAT_PCM_16, Flac = SF_FORMAT_FLAC | SF_FORMAT_PCM_16,
              Vorbis = SF_FORMAT_OGG | SF_FORMAT_VORBIS;

// Twelve seconds, no two moments of which are alike; they begin and end loud.
double Siren(double seconds, int channel)
{
    // The pitch is 200 + 40 * channel + 40 * seconds, on the left from 200 to 680 Hz, so a place
    // that is off shows as a difference. After 12 seconds the left has made 440 * 12 = 5280 whole
    // turns and is back at its peak of 0.5.
    return 0.5 * std::cos((200 + 40 * channel + 20 * seconds) * 2 * std::numbers::pi * seconds);
}

QByteArray LongSound(int format, int rate = Clip::Rate)
{
    return Encode(format, 2, rate, 12 * rate, Siren);
}

// Longer sounds are decoded while they play.
struct LongSoundTest : Test
{
    FrameLoop loop;
    Mixer mixer;

    std::vector<float> Hear(int frames)
    {
        std::vector<float> heard;
        for (int left = frames; left > 0;) {
            // Blocks have 882 to 1581 frames, except the last, which takes what is left: 4410
            // frames are asked for as 1092, 1400, 1400 and 518.
            const int block = std::min(left, 882 + left % 700); // devices ask for as much as they like
            std::vector<float> samples(2 * block);
            mixer.Render(samples);
            heard.insert(heard.end(), samples.begin(), samples.end());
            left -= block;
        }
        return heard;
    }
    // How far it is from what the whole sound has from this frame on.
    static double Difference(std::span<const float> heard, const Clip& whole, size_t frame)
    {
        double most = 0;
        for (size_t i = 0; i < heard.size(); ++i)
            most = std::max(most, std::abs(heard[i] - whole.samples[(2 * frame + i) % whole.samples.size()] / 32768.));
        return most;
    }
};

TEST_F(LongSoundTest, IsHeardToTheLastSampleAsTheFileHasIt)
{
    const auto mp3 = ReadFile(SOURCE_FOLDER "/devserver/content/media/audio/ambience/water.mp3");
    for (const auto& file : {LongSound(Wave), LongSound(Flac), LongSound(Vorbis), mp3}) {
        const auto clip = OpenSound(file, "long"), whole = DecodeSound(file, "whole");
        // If the clip held its samples, the rest would only test how short sounds play.
        ASSERT_TRUE(clip->samples.empty());
        ASSERT_EQ(clip->Frames(), whole->Frames());
        AudioSource music(mixer);
        music.SetClip(clip);
        music.SetLoop(true);
        music.Play();
        Hear(4410); // it begins softly
        // Two whole lengths from frame 4410 on cross the seam between end and beginning twice.
        EXPECT_LT(Difference(Hear(int(2 * clip->Frames())), *whole, 4410), 1e-6) << "twice, without a gap";
        music.Stop();
        music.SetLoop(false);
        // Time for the stopped sound to fade out. Played again without a loop, it has its full
        // level from frame 0, so nothing is skipped below.
        Hear(Clip::Rate);
        music.Play();
        EXPECT_LT(Difference(Hear(int(clip->Frames())), *whole, 0), 1e-6);
        EXPECT_FALSE(music.IsPlaying());
        EXPECT_THAT(Hear(1000), Each(0));
    }
}

TEST_F(LongSoundTest, AnotherRateLeavesNoSeamInALoop)
{
    const auto tone = Encode(Wave, 2, 48000, 12 * 48000, [](double seconds, int) { return Tone(1000, seconds); });
    AudioSource music(mixer);
    music.SetClip(OpenSound(tone, "tone"));
    music.SetLoop(true);
    music.Play();
    Hear(4410);
    // 1000 Hz makes 12000 whole swings in 12 seconds, so the tone's formula simply goes on across
    // the seams at 12 and 24 seconds.
    const auto heard = Hear(25 * Clip::Rate);
    double mostWrong = 0;
    for (size_t i = 0; i < heard.size(); i += 2)
        mostWrong = std::max(mostWrong, std::abs(heard[i] - Tone(1000, double(4410 + i / 2) / Clip::Rate)));
    EXPECT_LT(mostWrong, 0.0001);
}

TEST_F(LongSoundTest, EachWhoPlaysItHasAPlaceOfItsOwn)
{
    const auto file = LongSound(Flac);
    const auto clip = OpenSound(file, "long"), whole = DecodeSound(file, "whole");
    AudioSource one(mixer), other(mixer);
    for (auto* source : {&one, &other}) {
        source->SetClip(clip);
        source->Play();
        // The first source has a second's lead: after this loop one is at 2 seconds and other at
        // 1.
        Hear(Clip::Rate);
    }
    other.SetVolume(0);
    // The change of volume gets 0.1 seconds to settle. Then only one is heard, from frame 2 * Rate
    // + 4410 on, and it ends up at 2.2 seconds.
    Hear(4410);
    EXPECT_LT(Difference(Hear(4410), *whole, 2 * Clip::Rate + 4410), 1e-6);
    one.Pause();
    other.SetVolume(1);
    // In this second other, which went on while it was muted, comes from 1.2 to 2.2 seconds, the
    // place where one was paused.
    Hear(Clip::Rate);
    EXPECT_LT(Difference(Hear(4410), *whole, 2 * Clip::Rate + 2 * 4410), 1e-6);
    other.Stop();
    Hear(4410);
    EXPECT_EQ(one.Seconds(), 2.2);
    one.Play();
    Hear(4410);
    EXPECT_LT(Difference(Hear(4410), *whole, 2 * Clip::Rate + 3 * 4410), 1e-6) << "it goes on where it was paused";
}

TEST_F(LongSoundTest, StopsAsSoftlyAsAShortOne)
{
    const auto file = Encode(Wave, 2, 44100, 12 * 44100, [](double, int) { return 0.5; });
    AudioSource music(mixer);
    music.SetLoop(true);
    music.SetClip(OpenSound(file, "long"));
    music.Play();
    Hear(4410);
    music.SetClip(nullptr);
    const auto heard = Hear(Clip::Rate / 2);
    // The index counts samples: 17640 is frame 8820, or 0.2 seconds, when half of the level of 0.5
    // is gone. The loop below compares neighbours two apart, which are on the same channel.
    EXPECT_NEAR(heard[Clip::Rate * 2 / 5], 0.25, 0.01);
    for (size_t i = 2; i < heard.size(); ++i)
        ASSERT_LT(std::abs(heard[i] - heard[i - 2]), 0.001) << i;
    EXPECT_EQ(heard.back(), 0);
}

TEST_F(LongSoundTest, GoesOnUnheardWithoutBeingDecoded)
{
    AudioSource source(mixer);
    const auto file = LongSound(Wave);
    source.SetClip(OpenSound(file, "long"));
    source.Play();
    // With no output, the place is moved by the loop's clock alone.
    loop.Step(5s);
    EXPECT_NEAR(source.Seconds(), 5, 0.001);
    const auto whole = DecodeSound(file, "whole");
    mixer.SetHeard(true);
    const auto frame = size_t(std::lround(source.Seconds() * Clip::Rate));
    Hear(4410);
    EXPECT_LT(Difference(Hear(4410), *whole, frame + 4410), 1e-6) << "an output has come";
    mixer.SetHeard(false);
    // 5 seconds, 0.2 that were heard and 7 more are past the end at 12.
    loop.Step(7s);
    EXPECT_FALSE(source.IsPlaying());
}

// A device can't wait for a slow disk.
TEST_F(LongSoundTest, StandsStillWhileItIsntDecodedAndOthersPlayOn)
{
    const auto file = LongSound(Wave);
    const auto whole = DecodeSound(file, "whole");
    AudioSource music(mixer), effect(mixer);
    music.SetClip(OpenSound(file, "long"));
    // 8192 / 32768 is the 0.25 expected below. This clip brings its samples along, so it plays
    // while the music has none yet and stays at 0.
    effect.SetClip(std::make_shared<Clip>("level", std::vector<int16_t>(2 * Clip::Rate, 8192)));
    music.Play();
    effect.Play();
    std::vector<float> heard(2 * 882);
    mixer.RenderAtOnce(heard);
    EXPECT_THAT(heard, Each(0.25));
    EXPECT_EQ(music.Seconds(), 0);
    effect.Stop();
    // A block for the stopped effect to fall silent in, or it would be mixed into the music that
    // is compared below.
    mixer.RenderAtOnce(heard);
    const auto decodeFor = [&](double seconds) {
        // The thread is told to stop and joined when this lambda returns, so between two calls
        // nothing is decoded ahead.
        std::jthread decoding([this](const std::stop_token& stop) { mixer.DecodeAhead(stop); });
        std::vector<float> all;
        for (const double end = music.Seconds() + seconds; music.Seconds() < end;) {
            const double before = music.Seconds();
            mixer.RenderAtOnce(heard);
            // Blocks in which the music stood still are left out, so that what is gathered is the
            // music without the pauses.
            if (music.Seconds() > before)
                all.insert(all.end(), heard.begin(), heard.end());
        }
        return all;
    };
    const auto first = decodeFor(1);
    EXPECT_LT(Difference(std::span(first).first(882), *whole, 0), 1e-6) << "nothing of its beginning is lost";
    double stoodAt = 0;
    float last = heard[heard.size() - 2], steepest = 0;
    // Plays what had been decoded ahead, until a block leaves the place unchanged; stoodAt is then
    // that place.
    while (std::exchange(stoodAt, music.Seconds()) != music.Seconds()) {
        mixer.RenderAtOnce(heard);
        for (size_t i = 0; i < heard.size(); i += 2)
            steepest = std::max(steepest, std::abs(std::exchange(last, heard[i]) - heard[i]));
    }
    EXPECT_EQ(last, 0);
    // The siren itself moves by at most 0.05 from one frame to the next, so 0.1 lets it pass but
    // not a drop from loud to nothing.
    EXPECT_LT(steepest, 0.1) << "no click";
    EXPECT_TRUE(music.IsPlaying());
    const auto later = decodeFor(1);
    // The first 882 frames are skipped, as the music comes back softly; the 882 samples compared
    // are 441 frames.
    EXPECT_LT(
        Difference(std::span(later).subspan(2 * 882, 882), *whole, size_t(std::lround(stoodAt * Clip::Rate)) + 882),
        1e-6);
}

TEST_F(LongSoundTest, TakesLittleMemoryHoweverMany)
{
    const QTemporaryDir folder;
    const auto path = folder.filePath("long");
    WriteFile(path, LongSound(Wave));
    const auto before = ContentBudget::Sounds.Left();
    std::vector<std::shared_ptr<const Clip>> many;
    for (int i = 0; i < 100; ++i)
        many.push_back(OpenSound(FileBytes::Of(path), "long"));
    // The clips still have to play after this, so they can't look the file up by its path again.
    QFile::remove(path); // as when another version takes its place
    AudioSource source(mixer);
    source.SetClip(many.front());
    source.Play();
    EXPECT_GT(std::ranges::max(Hear(4410)), 0.4f);
    // A single one of them decoded whole would take 12 * 44100 * 4 = 2116800 bytes, more than the
    // 2097152 allowed here for all hundred.
    EXPECT_LT(before - ContentBudget::Sounds.Left(), 2 << 20);
}

TEST_F(LongSoundTest, IsRefusedBeforeItPlaysWhenItIsCutOff)
{
    for (const int format : {Wave, Flac, Vorbis}) {
        const auto file = LongSound(format);
        EXPECT_THROW(OpenSound(file.first(file.size() * 9 / 10), "cut"), SoundError) << std::hex << format;
    }
    const auto mp3 = ReadFile(SOURCE_FOLDER "/devserver/content/media/audio/ambience/water.mp3");
    EXPECT_THROW(OpenSound(mp3.first(mp3.size() * 9 / 10), "cut"), SoundError);
}

TEST_F(LongSoundTest, WhatIsMissingInsideIsFoundOutWhileItPlays)
{
    auto file = LongSound(Flac);
    const auto place = file.size() / 3;
    // The middle third is overwritten at the same length, so size, beginning and end stay as they
    // were. OpenSound accepts that, while CheckSound finds it out.
    file.replace(place, place, QByteArray(place, 'x'));
    EXPECT_THROW(CheckSound(file, "damaged"), SoundError);
    AudioSource music(mixer);
    const auto clip = OpenSound(file, "damaged");
    music.SetClip(clip);
    music.Play();
    // One second of twelve ends well before the damage, so nothing is known of it yet.
    Hear(Clip::Rate);
    EXPECT_FALSE(clip->IsDamaged());
    Hear(int(clip->Frames()));
    EXPECT_TRUE(clip->IsDamaged());
    EXPECT_FALSE(music.IsPlaying());
}

} // namespace
