#pragma once

#include "platform/SoundHeaders.h"

#include <QString>

#include <atomic>
#include <mutex>
#include <span>

namespace Code {

class SoundReader;

// A sound that is too long to be held in memory.
struct LongSound
{
    QString name;
    SoundParts parts;
    size_t frames = 0; // at Clip::Rate
    std::shared_ptr<const void> memory{};
    mutable std::atomic<bool> isDamaged = false; // which was found out while it played
};

// The frames of a long sound for one that plays it, decoded a few seconds ahead. One thread takes them, any other may
// decode them. A loop has no end; behind any other sound comes silence.
class SoundStream
{
public:
    SoundStream(std::shared_ptr<const LongSound> sound, bool isLoop, size_t frame);
    ~SoundStream();

    // How many of the next frames are decoded.
    size_t Ahead() const;
    // As many of them as lie in one piece.
    std::span<const int16_t> Next() const;
    // Goes on, also over frames that aren't decoded yet.
    void Skip(size_t frames) { _taken += frames; }
    std::vector<int16_t> Copy(size_t frames) const;
    bool IsRunningLow() const { return Ahead() < Room / 2; }
    bool IsFarBehind() const { return _taken > _decoded + Room; }
    // The next part. False when there is no room for it.
    bool Decode();
    // Until so many frames are there, or no more have room.
    void DecodeAhead(size_t frames)
    {
        while (Ahead() < frames && Decode())
            ;
    }

private:
    static constexpr size_t Room = 1 << 18, Part = 1 << 13; // frames: six seconds, a fifth of one

    const std::shared_ptr<const LongSound> _sound;
    const bool _isLoop;
    const std::shared_ptr<const void> _memory;
    std::vector<int16_t> _frames; // the last ones, over and over in the same room
    std::atomic<size_t> _decoded = 0, _taken;
    std::mutex _decoding;
    std::unique_ptr<SoundReader> _reader;
};

} // namespace Code
