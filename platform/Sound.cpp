/*
 * Turns a sound file into a Clip, either with all its samples or with a handle for streaming.
 * OpenSound finds the sound, builds a reader to learn its length and decodes short ones at once;
 * for a long one it only checks the end and counts the held bytes in the budget. DecodeSound and
 * CheckSound run the same decoding loop whatever the length, the one keeping the samples, the
 * other dropping them.
 */
#include "platform/Sound.h"

#include "platform/ContentBudget.h"
#include "platform/FrameLoop.h"
#include "platform/SoundReader.h"
#include "platform/SoundStream.h"

namespace Code {

namespace {

// In frames: 441,000 of them, which take 1,764,000 bytes as two 16-bit samples each.
constexpr size_t LongestInMemory = 10 * Clip::Rate;

// A clip that counts in ContentBudget::Sounds as long as it lives: a chapter keeps all of its short sounds in memory.
struct KeptClip : Clip
{
    std::shared_ptr<const void> memory;
};

std::shared_ptr<const void> TakeMemory(qint64 bytes, const QString& name)
{
    auto memory = ContentBudget::Sounds.Take(bytes);
    if (!memory)
        throw TooManySoundsError(name, "there are too many long sounds");
    return memory;
}

void DecodeAll(SoundReader& reader, const QString& name, const std::function<void(std::span<const int16_t>)>& take)
{
    std::array<int16_t, 1 << 14> part;
    // Counts single samples, two for each frame, so the last part is usually shorter than the
    // array.
    for (size_t left = 2 * reader.Frames(); left > 0;) {
        const auto next = std::span(part).first(std::min(part.size(), left));
        reader.Read(next);
        // The reader fills gaps with silence instead of failing, so it has to be asked after each
        // part.
        if (reader.IsCutOff())
            throw SoundError(name, "the sound is cut off");
        take(next);
        left -= next.size();
    }
}

std::shared_ptr<const Clip> DecodeSound(SoundReader& reader, const QString& name)
{
    const auto clip = std::make_shared<KeptClip>();
    clip->name = name;
    // Taken before the samples are reserved, so that a full budget throws before the large
    // allocation.
    clip->memory = TakeMemory(qint64(2 * reader.Frames() * sizeof(int16_t)), name);
    // Filling the whole with zeros first would take the sanitized build longer than decoding.
    auto& samples = clip->samples;
    samples.reserve(2 * reader.Frames());
    DecodeAll(reader, name, [&](auto part) { samples.insert(samples.end(), part.begin(), part.end()); });
    return clip;
}

} // namespace

size_t Clip::Frames() const
{
    return file ? file->frames : samples.size() / 2;
}

bool Clip::IsDamaged() const
{
    return file && file->isDamaged;
}

std::shared_ptr<const Clip> OpenSound(const FileBytes& file, const QString& name)
{
    // The reader only refers to these parts, so they must already lie where they stay.
    const auto sound = std::make_shared<LongSound>(name, FindSound(file));
    SoundReader reader(sound->parts, name);
    sound->frames = reader.Frames();
    if (sound->frames <= LongestInMemory)
        return DecodeSound(reader, name);
    if (!reader.HasItsEnd())
        throw SoundError(name, "the sound is cut off");
    sound->memory = TakeMemory(sound->parts.Held(), name);
    return std::make_shared<Clip>(name, std::vector<int16_t>(), sound);
}

Task<std::shared_ptr<const Clip>> OpenSoundAsync(FileBytes file, QString name, std::stop_token stop)
{
    return OnWorker(
        [file = std::move(file), name = std::move(name)] { return OpenSound(file, name); }, std::move(stop));
}

std::shared_ptr<const Clip> DecodeSound(const FileBytes& file, const QString& name)
{
    const auto sound = FindSound(file);
    SoundReader reader(sound, name);
    return DecodeSound(reader, name);
}

void CheckSound(const FileBytes& file, const QString& name)
{
    const auto sound = FindSound(file);
    SoundReader reader(sound, name);
    DecodeAll(reader, name, [](auto) {});
}

} // namespace Code
