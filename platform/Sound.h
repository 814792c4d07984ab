#pragma once

#include "platform/FileBytes.h"
#include "platform/Task.h"

#include <QString>

#include <cstdint>
#include <stdexcept>

namespace Code {

struct LongSound;

// A sound in stereo at 44,100 Hz, shared by all that play it. Short ones are decoded as a whole, longer ones while they
// play.
struct Clip
{
    static constexpr int Rate = 44100;

    QString name;
    std::vector<int16_t> samples; // left, right, left, ...; of a short one
    std::shared_ptr<const LongSound> file{};

    size_t Frames() const;
    double Seconds() const { return double(Frames()) / Rate; }
    // Whether it was found out while it played.
    bool IsDamaged() const;
};

struct SoundError : std::runtime_error
{
    SoundError(const QString& sound, const char* why) : std::runtime_error((sound + ": " + why).toStdString()) {}
};

// The sound itself may be good: others take too much memory just now.
struct TooManySoundsError : SoundError
{
    using SoundError::SoundError;
};

// MP3, Ogg, FLAC or WAV. Throws SoundError, also when the file is cut off, as the others here do. From any thread.
std::shared_ptr<const Clip> OpenSound(const FileBytes& file, const QString& name);
// The same on a worker.
Task<std::shared_ptr<const Clip>> OpenSoundAsync(FileBytes file, QString name, std::stop_token stop = {});
// Decodes all of it, however long it is.
std::shared_ptr<const Clip> DecodeSound(const FileBytes& file, const QString& name);
// The same for whoever only wants to know whether it is as it should be.
void CheckSound(const FileBytes& file, const QString& name);

} // namespace Code
