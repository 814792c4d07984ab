#pragma once

#include "platform/Sound.h"
#include "platform/SoundHeaders.h"

#include <array>
#include <span>

#include <sndfile.hh>
#include <soxr.h>

namespace Code {

// Decodes a sound part by part, in stereo at Clip::Rate.
class SoundReader
{
public:
    // What FindSound has found, which must live longer. Throws SoundError for what the game doesn't play. A loop begins
    // again at its end, without a seam; behind any other sound comes silence.
    SoundReader(const SoundParts& sound, const QString& name, bool isLoop = false);
    SoundReader(const SoundReader&) = delete;

    size_t Frames() const { return size_t(_frames) * Clip::Rate / size_t(_file.samplerate()); }
    // Whether the end is where the head says, without decoding all before it. Call it first.
    bool HasItsEnd();
    // Fills all of it.
    void Read(std::span<int16_t> samples);
    // Whether more is missing than an MP3 may have guessed wrong.
    bool IsCutOff() const { return double(_missing) > 0.01 * double(_frames); }

private:
    static constexpr size_t Part = 1 << 13; // frames

    SndfileHandle Open();
    sf_count_t CountFrames(double most);
    std::span<const float> Next(size_t frames);
    void MixToStereo(size_t frames);
    static size_t Feed(void* reader, soxr_in_t* levels, size_t frames);

    const SoundParts& _sound;
    const bool _isLoop;
    sf_count_t _at = 0; // in its bytes
    SndfileHandle _file;
    sf_count_t _frames = 0, _left = 0, _missing = 0; // as many as the file has, at its own rate
    std::vector<std::array<float, 2>> _loudness;     // of each channel, on the left and on the right
    std::vector<float> _levels, _stereo, _resampled; // between -1 and 1, whatever the file has
    std::unique_ptr<soxr, decltype(&soxr_delete)> _resampler{nullptr, soxr_delete};
};

} // namespace Code
