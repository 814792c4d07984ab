/*
 * Keeps a ring of decoded frames for one player of a long sound. Decode fills it part by part
 * under a lock and then raises _decoded; the playing thread reads with Next and Copy and raises
 * _taken through Skip. Both counts run on, and their remainder by Room gives the place in the
 * ring.
 */
#include "platform/SoundStream.h"

#include "platform/ContentBudget.h"
#include "platform/IsEnding.h"
#include "platform/Log.h"
#include "platform/SoundReader.h"

namespace Code {

SoundStream::SoundStream(std::shared_ptr<const LongSound> sound, bool isLoop, size_t frame)
    : _sound(std::move(sound)), _isLoop(isLoop), _memory(ContentBudget::Sounds.Take(2 * Room * sizeof(int16_t))),
      _frames(2 * Room), _taken(frame)
{
}

SoundStream::~SoundStream() = default;

size_t SoundStream::Ahead() const
{
    const size_t decoded = _decoded, taken = _taken;
    // Skip may have passed the decoded frames; the difference would then wrap round to a huge
    // number.
    return decoded - std::min(decoded, taken);
}

std::span<const int16_t> SoundStream::Next() const
{
    const size_t at = _taken % Room;
    return std::span(_frames).subspan(2 * at, 2 * std::min(Ahead(), Room - at));
}

std::vector<int16_t> SoundStream::Copy(size_t frames) const
{
    std::vector<int16_t> copy(2 * std::min(frames, Ahead()));
    for (size_t i = 0; i < copy.size(); ++i)
        copy[i] = _frames[(2 * _taken + i) % _frames.size()];
    return copy;
}

bool SoundStream::Decode()
{
    const std::lock_guard lock(_decoding);
    const size_t decoded = _decoded;
    // Frames not yet taken must not be overwritten: with none taken, 32 parts fit and the 33rd is
    // refused.
    if (decoded + Part > _taken + Room)
        return false;
    // Room is a multiple of Part, so a part never runs over the end of the ring.
    const auto part = std::span(_frames).subspan(2 * (decoded % Room), 2 * Part);
    bool isDamaged = false;
    try {
        if (!_reader)
            _reader = std::make_unique<SoundReader>(_sound->parts, _sound->name, _isLoop);
        _reader->Read(part);
        isDamaged = _reader->IsCutOff();
    } catch (const SoundError&) { // the disk fails
        std::ranges::fill(part, int16_t(0));
        isDamaged = true;
    }
    // Raised only when the samples are written, since the player reads up to this count without
    // the lock.
    _decoded = decoded + Part;
    if (isDamaged && !IsEnding() && !_sound->isDamaged.exchange(true))
        Log::Warning("Damaged, a part of it is missing: " + _sound->name);
    return true;
}

} // namespace Code
