#include "platform/Sound.h"

#include "platform/ContentBudget.h"
#include "platform/FrameLoop.h"
#include "platform/IsEnding.h"
#include "platform/SoundHeaders.h"

#include <sndfile.hh>

namespace Code {

namespace {

struct Reader
{
    QByteArrayView bytes;
    sf_count_t at = 0;

    static Reader& Of(void* user) { return *static_cast<Reader*>(user); }
    static sf_count_t Length(void* user) { return Of(user).bytes.size(); }
    static sf_count_t Tell(void* user) { return Of(user).at; }
    static sf_count_t Write(const void*, sf_count_t, void*) { return 0; }
    static sf_count_t Seek(sf_count_t offset, int from, void* user)
    {
        auto& [bytes, at] = Of(user);
        const sf_count_t base = from == SEEK_SET ? 0 : from == SEEK_CUR ? at : bytes.size();
        return at = std::clamp<sf_count_t>(base + offset, 0, bytes.size());
    }
    static sf_count_t Read(void* to, sf_count_t count, void* user)
    {
        auto& [bytes, at] = Of(user);
        count = IsEnding() ? 0 : std::min<sf_count_t>(count, bytes.size() - at);
        std::copy_n(bytes.data() + at, count, static_cast<char*>(to));
        at += count;
        return count;
    }
};

double CountStereoSamples(const SndfileHandle& file)
{
    return 2. * double(file.frames()) * Clip::Rate / file.samplerate();
}

// A clip that counts in ContentBudget::Sounds as long as it lives: a chapter keeps all of its sounds in memory.
struct KeptClip : Clip
{
    std::shared_ptr<const void> memory;
};

// Makes stereo at the game's rate of any other sound; the game's own files need none of it.
std::vector<int16_t> Converted(const std::vector<int16_t>& samples, int channels, int rate)
{
    const size_t frames = samples.size() / channels;
    std::vector<int16_t> converted(frames * Clip::Rate / rate * 2);
    for (size_t i = 0; i < converted.size(); ++i) {
        const double at = double(i / 2) * rate / Clip::Rate;
        const size_t left = size_t(at), right = std::min(left + 1, frames - 1);
        const int channel = std::min<int>(i % 2, channels - 1);
        converted[i] = int16_t(
            std::lerp(double(samples[left * channels + channel]), samples[right * channels + channel], at - left));
    }
    return converted;
}

// What is too loud stays at the limit: else it would wrap round into noise.
int16_t ToSample(float level)
{
    constexpr float limit = 32768;
    return level > -1 ? int16_t(std::min(level * limit, limit - 1)) : int16_t(-limit);
}

} // namespace

std::shared_ptr<const Clip> DecodeSound(const QByteArray& bytes, const QString& name)
{
    const auto fail = [&](const char* why) { throw SoundError((name + ": " + why).toStdString()); };
    const auto sound = FindSound(bytes);
    if (sound.isEmpty())
        fail("this is no sound for the game, or a part of it is missing");
    Reader reader{sound};
    SF_VIRTUAL_IO io{Reader::Length, Reader::Seek, Reader::Read, Reader::Write, Reader::Tell};
    SndfileHandle file(io, &reader);
    if (file.error())
        fail(file.strError());
    if (file.channels() > ContentBudget::Channels || file.samplerate() < ContentBudget::SlowestRate ||
        file.samplerate() > ContentBudget::FastestRate)
        fail("the sound has more channels or another rate than a device plays");
    if (file.frames() <= 0)
        fail("the sound is empty");
    const bool isOurs = file.channels() == 2 && file.samplerate() == Clip::Rate;
    const double converted = CountStereoSamples(file), foreign = isOurs ? 0 : double(file.frames()) * file.channels();
    if (converted + foreign > ContentBudget::Samples(bytes.size()))
        fail("the sound is too long");
    const auto clip = std::make_shared<KeptClip>();
    const auto take = [&](qint64 samples) {
        auto taken = ContentBudget::Sounds.Take(samples * qint64(sizeof(int16_t)));
        if (!taken)
            throw TooManySoundsError((name + ": there are too many long sounds").toStdString());
        return taken;
    };
    clip->memory = take(qint64(converted));
    const auto besides = take(qint64(foreign));
    const size_t count = file.frames() * file.channels();
    // Filling the whole with zeros first would take the sanitized build longer than decoding.
    std::vector<int16_t> samples;
    samples.reserve(count);
    std::array<float, 1 << 15> levels; // between -1 and 1, whatever the file has
    std::array<int16_t, 1 << 15> part;
    while (const auto frames = file.readf(levels.data(), sf_count_t(levels.size()) / file.channels())) {
        const auto end =
            std::transform(levels.begin(), levels.begin() + frames * file.channels(), part.begin(), ToSample);
        samples.insert(samples.end(), part.begin(), end);
    }
    if (double(samples.size()) < 0.99 * double(count)) // an MP3 may guess its length
        fail("the sound is cut off");
    if (!isOurs)
        samples = Converted(samples, file.channels(), file.samplerate());
    if (samples.empty())
        fail("the sound is empty");
    clip->name = name;
    clip->samples = std::move(samples);
    return clip;
}

Task<std::shared_ptr<const Clip>> DecodeSoundAsync(QByteArray bytes, QString name, std::stop_token stop)
{
    return OnWorker(
        [bytes = std::move(bytes), name = std::move(name)] { return DecodeSound(bytes, name); }, std::move(stop));
}

} // namespace Code
