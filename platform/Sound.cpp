#include "platform/Sound.h"

#include "platform/ContentBudget.h"
#include "platform/FrameLoop.h"
#include "platform/IsEnding.h"
#include "platform/SoundHeaders.h"

#include <span>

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

// A clip that counts in ContentBudget::Sounds as long as it lives: a chapter keeps all of its sounds in memory.
struct KeptClip : Clip
{
    std::shared_ptr<const void> memory;
};

// Makes stereo at the game's rate of any other sound, part by part: the whole would take as much memory again.
class Converter
{
public:
    Converter(int channels, int rate, std::vector<int16_t>& converted)
        : _channels(channels), _rate(rate), _converted(converted)
    {
    }

    void Add(std::span<const int16_t> samples)
    {
        _part.insert(_part.end(), samples.begin(), samples.end());
        _frames += samples.size() / _channels;
        ConvertTo(_frames - 1); // the last one lies before another
        const size_t next = _converted.size() / 2 * _rate / Clip::Rate;
        _part.erase(_part.begin(), _part.begin() + qsizetype((next - _first) * _channels));
        _first = next;
    }
    void End() { ConvertTo(_frames); }

private:
    void ConvertTo(size_t frame);

    const int _channels, _rate;
    std::vector<int16_t>& _converted;
    std::vector<int16_t> _part; // from this frame on
    size_t _first = 0, _frames = 0;
};

void Converter::ConvertTo(size_t frame)
{
    for (size_t i = _converted.size(), end = frame * Clip::Rate / _rate * 2; i < end; ++i) {
        const double at = double(i / 2) * _rate / Clip::Rate;
        const size_t left = size_t(at), right = std::min(left + 1, _frames - 1);
        const auto sample = [&](size_t of) {
            return double(_part[(of - _first) * _channels + std::min<int>(i % 2, _channels - 1)]);
        };
        _converted.push_back(int16_t(std::lerp(sample(left), sample(right), at - double(left))));
    }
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
        fail("this is no sound for the game, too long, or a part of it is missing");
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
    const double length = 2. * double(file.frames()) * Clip::Rate / file.samplerate();
    if (std::max(length, double(file.frames()) * file.channels()) > ContentBudget::Samples(bytes.size()))
        fail("the sound is too long");
    const auto clip = std::make_shared<KeptClip>();
    clip->memory = ContentBudget::Sounds.Take(qint64(length) * qint64(sizeof(int16_t)));
    if (!clip->memory)
        throw TooManySoundsError((name + ": there are too many long sounds").toStdString());
    // Filling the whole with zeros first would take the sanitized build longer than decoding.
    std::vector<int16_t> samples;
    samples.reserve(size_t(length));
    const bool isOurs = file.channels() == 2 && file.samplerate() == Clip::Rate;
    Converter converter(file.channels(), file.samplerate(), samples);
    std::array<float, 1 << 15> levels; // between -1 and 1, whatever the file has
    std::array<int16_t, 1 << 15> part;
    sf_count_t found = 0;
    while (const auto frames = file.readf(levels.data(), sf_count_t(levels.size()) / file.channels())) {
        const auto end =
            std::transform(levels.begin(), levels.begin() + frames * file.channels(), part.begin(), ToSample);
        if (isOurs)
            samples.insert(samples.end(), part.begin(), end);
        else
            converter.Add({part.begin(), end});
        found += frames;
    }
    if (double(found) < 0.99 * double(file.frames())) // an MP3 may guess its length
        fail("the sound is cut off");
    if (!isOurs)
        converter.End();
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
