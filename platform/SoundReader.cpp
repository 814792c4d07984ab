/*
 * Decodes a sound through libsndfile and hands it out as 16-bit stereo at Clip::Rate. The
 * constructor opens it through callbacks over SoundParts, refuses what is empty, too long or has
 * unsuitable channels or rates, and prepares mixing and resampling where they are needed. Read
 * takes levels from soxr, which fetches its input through Feed and Next, or straight from Next
 * when the rate already fits. Next puts silence where frames can't be decoded and counts them, so
 * IsCutOff tells something only after reading. CountFrames and HasItsEnd move the position, and
 * therefore open the file again.
 */
#include "platform/SoundReader.h"

#include "platform/ContentBudget.h"
#include "platform/IsEnding.h"

namespace Code {

namespace {

// Where each channel is heard: Left, Right, Centre and, in small letters, the same behind the listener. The deep notes
// of "." are heard in the others, too.
const char* OrderOfChannels(int count, bool isOgg)
{
    constexpr const char* usual[] = {"C", "LR", "LRC", "LRlr", "LRClr", "LRC.lr", "LRC.clr", "LRC.lrlr"};
    constexpr const char* ogg[] = {"C", "LR", "LCR", "LRlr", "LCRlr", "LCRlr.", "LCRlrc.", "LCRlrlr."};
    // The count must lie between 1 and 8.
    return (isOgg ? ogg : usual)[count - 1];
}

char NameOf(int channel, char usual)
{
    switch (channel) {
    case SF_CHANNEL_MAP_LEFT:
    case SF_CHANNEL_MAP_FRONT_LEFT:
    case SF_CHANNEL_MAP_FRONT_LEFT_OF_CENTER: return 'L';
    case SF_CHANNEL_MAP_RIGHT:
    case SF_CHANNEL_MAP_FRONT_RIGHT:
    case SF_CHANNEL_MAP_FRONT_RIGHT_OF_CENTER: return 'R';
    case SF_CHANNEL_MAP_MONO:
    case SF_CHANNEL_MAP_CENTER:
    case SF_CHANNEL_MAP_FRONT_CENTER: return 'C';
    case SF_CHANNEL_MAP_REAR_LEFT:
    case SF_CHANNEL_MAP_SIDE_LEFT: return 'l';
    case SF_CHANNEL_MAP_REAR_RIGHT:
    case SF_CHANNEL_MAP_SIDE_RIGHT: return 'r';
    case SF_CHANNEL_MAP_REAR_CENTER: return 'c';
    case SF_CHANNEL_MAP_LFE: return '.';
    }
    return usual;
}

std::array<float, 2> LoudnessOf(char channel)
{
    constexpr float half = 0.5f, less = 0.70710678f; // of the power, so that it is as loud from two sides as from one
    switch (channel) {
    case 'L': return {1, 0};
    case 'R': return {0, 1};
    case 'C': return {less, less};
    case 'l': return {less, 0};
    case 'r': return {0, less};
    // Being behind and being in the centre each cost a factor of 0.707, which together make a
    // half.
    case 'c': return {half, half};
    }
    return {0, 0};
}

// All channels together are never too loud.
std::vector<std::array<float, 2>> LoudnessOfChannels(SndfileHandle& file)
{
    const auto count = file.channels();
    const auto* order = OrderOfChannels(count, (file.format() & SF_FORMAT_TYPEMASK) == SF_FORMAT_OGG);
    // Where the file names no place that NameOf knows, the letter from the usual order counts.
    std::vector<int> told(size_t(count), SF_CHANNEL_MAP_INVALID);
    file.command(SFC_GET_CHANNEL_MAP_INFO, told.data(), count * int(sizeof(int)));
    std::vector<std::array<float, 2>> loudness;
    std::array<float, 2> sum{};
    for (int i = 0; i < count; ++i) {
        loudness.push_back(LoudnessOf(NameOf(told[i], order[i])));
        for (const int side : {0, 1})
            sum[side] += loudness.back()[side];
    }
    // Divided by the sum of the louder side: with LRC that is 1.707, so L becomes 0.586 and C
    // 0.414, and full level in all three gives 1. The 0.01 avoids a division by zero when no
    // channel is heard.
    for (auto& sides : loudness)
        for (auto& side : sides)
            side /= std::max({sum[0], sum[1], 0.01f});
    return loudness;
}

// What is too loud stays at the limit: else it would wrap round into noise.
int16_t ToSample(float level)
{
    constexpr float limit = 32768;
    // A level that is not a number fails the comparison too and ends at the lower limit, so the
    // cast below stays defined.
    const float sample = level > -1 ? std::min(level * limit, limit - 1) : -limit;
    // A cast cuts towards zero, so the sum is made positive first: -1.6 becomes 32766.9, then
    // 32766, then -2.
    return int16_t(int(sample + limit + 0.5f) - int(limit)); // the nearest one
}

} // namespace

// Open runs among the initialisers and its callbacks use _sound and _at, so both must be declared
// before _file.
SoundReader::SoundReader(const SoundParts& sound, const QString& name, bool isLoop)
    : _sound(sound), _isLoop(isLoop), _file(Open())
{
    constexpr int mp3InWav = SF_FORMAT_WAV | SF_FORMAT_MPEG_LAYER_III; // it would bring its tags along
    if (_sound.Size() == 0 || (_file.format() & (SF_FORMAT_TYPEMASK | SF_FORMAT_SUBMASK)) == mp3InWav)
        throw SoundError(name, "this is no sound for the game, too long, or a part of it is missing");
    if (_file.error())
        throw SoundError(name, _file.strError());
    const int channels = _file.channels(), rate = _file.samplerate();
    if (channels > ContentBudget::Channels || rate < ContentBudget::SlowestRate || rate > ContentBudget::FastestRate)
        throw SoundError(name, "the sound has more channels or another rate than a device plays");
    // The most frames of the file that the budget allows. A frame costs its own channels or the
    // stereo samples it becomes, whichever is more: mono at 22,050 Hz becomes two stereo frames,
    // so the budget is divided by 4.
    const double most = ContentBudget::Samples(sound.SizeOfFile()) / std::max(double(channels), 2. * Clip::Rate / rate);
    _levels.resize(Part * size_t(channels));
    _frames = _file.frames() == SF_COUNT_MAX ? CountFrames(most) : _file.frames();
    if (double(_frames) > most)
        throw SoundError(name, "the sound is too long");
    // Few frames at a high rate can round down to none: one frame at 96,000 Hz gives 44,100 /
    // 96,000 = 0.
    if (_frames <= 0 || Frames() == 0)
        throw SoundError(name, "the sound is empty");
    _left = _frames;
    _stereo.resize(Part * 2);
    if (channels != 2)
        _loudness = LoudnessOfChannels(_file);
    if (rate == Clip::Rate)
        return;
    _resampled.resize(Part * 2);
    _resampler.reset(soxr_create(rate, Clip::Rate, 2, nullptr, nullptr, nullptr, nullptr));
    // soxr keeps this pointer, as the file's callbacks do, so a reader must stay at its address.
    // Null as the result means success.
    if (!_resampler || soxr_set_input_fn(_resampler.get(), Feed, this, Part))
        throw SoundError(name, "the sound has a rate that can't be converted");
}

// Whoever writes a FLAC into a pipe can't go back and tell its length.
sf_count_t SoundReader::CountFrames(double most)
{
    sf_count_t frames = 0;
    // Stops once the count is past the limit, so that an overlong file isn't decoded to its end;
    // the constructor then refuses it.
    while (const auto found = double(frames) > most ? 0 : _file.readf(_levels.data(), Part))
        frames += found;
    _file = Open();
    return frames;
}

// Gives the library the bytes of _sound as if they were a file. The position is kept in the reader
// and begins at 0 again, so a new handle starts from the front.
SndfileHandle SoundReader::Open()
{
    struct Io
    {
        static SoundReader& Of(void* reader) { return *static_cast<SoundReader*>(reader); }
        static sf_count_t Length(void* reader) { return Of(reader)._sound.Size(); }
        static sf_count_t Tell(void* reader) { return Of(reader)._at; }
        static sf_count_t Write(const void*, sf_count_t, void*) { return 0; }
        static sf_count_t Seek(sf_count_t offset, int from, void* reader)
        {
            auto& at = Of(reader)._at;
            const sf_count_t base = from == SEEK_SET ? 0 : from == SEEK_CUR ? at : Length(reader);
            return at = std::clamp<sf_count_t>(base + offset, 0, Length(reader));
        }
        static sf_count_t Read(void* to, sf_count_t count, void* reader)
        {
            auto& at = Of(reader)._at;
            // When the program is ending this looks like the end of the file, which cuts a long
            // decoding short. SoundStream asks IsEnding as well, so as not to report such a sound
            // as damaged.
            count = IsEnding() ? 0 : Of(reader)._sound.Read(at, static_cast<char*>(to), count);
            at += count;
            return count;
        }
    };
    _at = 0;
    SF_VIRTUAL_IO io{Io::Length, Io::Seek, Io::Read, Io::Write, Io::Tell};
    return {io, this};
}

bool SoundReader::HasItsEnd()
{
    // Of all others FindSound knows it. No other format is as sure to find a place.
    const bool isFlac = (_file.format() & SF_FORMAT_TYPEMASK) == SF_FORMAT_FLAC;
    const bool isThere =
        !isFlac || (_file.seek(_frames - 1, SEEK_SET) == _frames - 1 && _file.readf(_levels.data(), 1) == 1);
    // Back to the front, since _left still counts all frames.
    _file = Open();
    return isThere;
}

void SoundReader::Read(std::span<int16_t> samples)
{
    while (!samples.empty()) {
        std::span<const float> levels;
        if (_resampler) {
            const auto frames = soxr_output(_resampler.get(), _resampled.data(), std::min(Part, samples.size() / 2));
            levels = std::span(_resampled).first(2 * frames);
        } else
            levels = Next(samples.size() / 2);
        // An odd last sample asks for zero frames and also ends here; without this the loop would
        // never finish.
        if (levels.empty())
            return std::ranges::fill(samples, int16_t(0)), void();
        std::ranges::transform(levels, samples.begin(), ToSample);
        samples = samples.subspan(levels.size());
    }
}

// Zero frames would tell soxr that the input has ended. Next goes on with silence behind the end
// instead, which pushes the last real frames out of the resampler.
size_t SoundReader::Feed(void* reader, soxr_in_t* levels, size_t frames)
{
    const auto next = static_cast<SoundReader*>(reader)->Next(frames);
    *levels = next.data();
    return next.size() / 2;
}

// The next frames of the file in stereo, at least one.
std::span<const float> SoundReader::Next(size_t frames)
{
    frames = std::min(frames, Part);
    // The resampler isn't reset here, so the first frames follow the last ones without a seam.
    if (_left == 0 && _isLoop) {
        _file = Open();
        _left = _frames;
        // Each round counts for itself: a gap of 0.3 percent would otherwise pass the one percent
        // of IsCutOff in the fourth round.
        _missing = 0;
    }
    if (_left > 0)
        frames = std::min(frames, size_t(_left));
    if (const auto found = _left > 0 ? _file.readf(_levels.data(), sf_count_t(frames)) : 0; found > 0)
        frames = size_t(found);
    else {
        // Silence behind the end isn't missing; only frames that the file promised are counted.
        _missing += _left > 0 ? sf_count_t(frames) : 0;
        std::ranges::fill(_levels, 0.f);
    }
    _left -= std::min(_left, sf_count_t(frames));
    if (_file.channels() == 2)
        return std::span(_levels).first(2 * frames);
    MixToStereo(frames);
    return std::span(_stereo).first(2 * frames);
}

void SoundReader::MixToStereo(size_t frames)
{
    const size_t channels = _loudness.size();
    for (size_t frame = 0; frame < frames; ++frame) {
        float left = 0, right = 0;
        for (size_t i = 0; i < channels; ++i) {
            left += _levels[frame * channels + i] * _loudness[i][0];
            right += _levels[frame * channels + i] * _loudness[i][1];
        }
        _stereo[2 * frame] = left;
        _stereo[2 * frame + 1] = right;
    }
}

} // namespace Code
