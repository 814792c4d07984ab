#pragma once

#include "platform/Task.h"

#include <QString>

#include <cstdint>
#include <stdexcept>

namespace Code {

// A whole sound, decoded: stereo at 44,100 Hz. Shared by all that play it.
struct Clip
{
    static constexpr int Rate = 44100;

    QString name;
    std::vector<int16_t> samples; // left, right, left, ...

    size_t Frames() const { return samples.size() / 2; }
    double Seconds() const { return double(Frames()) / Rate; }
};

struct SoundError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// The sound itself may be good: others take too much memory just now.
struct TooManySoundsError : SoundError
{
    using SoundError::SoundError;
};

// MP3, OGG, FLAC or WAV. From any thread; throws SoundError, also when the file is cut off.
std::shared_ptr<const Clip> DecodeSound(const QByteArray& bytes, const QString& name);
// The same on a worker.
Task<std::shared_ptr<const Clip>> DecodeSoundAsync(QByteArray bytes, QString name, std::stop_token stop = {});

} // namespace Code
