#pragma once

#include "platform/Event.h"
#include "platform/Sound.h"

#include <atomic>
#include <map>
#include <mutex>
#include <span>

namespace Code {

class AudioSource;
class SoundStream;

// Adds up all that plays. A SoundOutput asks it for samples; without one, as in tests, the frame loop does and throws
// them away: positions, fades and ends go on in silence.
class Mixer
{
public:
    Mixer();
    Mixer(const Mixer&) = delete;

    // The loudness that several sources share, from -80 (silence) to +20 decibels; 0 until it is set.
    void SetParameter(const QString& name, double decibel);
    double Parameter(const QString& name) const;
    // The master: 0 to 1.
    void SetVolume(double volume);
    // Fades out and then stands still, until it goes on where it was.
    void SetPaused(bool isPaused);
    // Whether it has faded out and stands still.
    bool IsAtRest() const;

    // Left and right in turn, at Clip::Rate. From any thread. What isn't decoded yet is decoded at once.
    void Render(std::span<float> samples);
    // The same for a device, which can't wait: a long sound that isn't decoded yet stands still, while others play on.
    void RenderAtOnce(std::span<float> samples);
    // Decodes what plays ahead of RenderAtOnce, until `stop`.
    void DecodeAhead(const std::stop_token& stop);
    // Whether an output asks for the samples at present.
    void SetHeard(bool heard) { _heard = heard; }

private:
    friend class AudioSource;
    // What becomes of a long sound's frames that aren't decoded when their time has come.
    enum class Late
    {
        Decoded,
        Awaited,
        Skipped // nobody hears them
    };
    struct Voice
    {
        std::shared_ptr<const Clip> clip;
        size_t frame = 0;
        bool loop = false;
        std::shared_ptr<SoundStream> stream{}; // of a long clip, once it is heard
        double gain = 0;                       // at the end of the last block
        size_t framesLeft = 0;                 // until silence, once it is fading out

        // Adds a block that goes over to the wanted gain, so that changes don't click. False at the clip's end.
        bool Mix(std::span<float> samples, double wantedGain, Late late);
        // The same on the way to silence. False when it is there.
        bool FadeOut(std::span<float> samples, Late late);
        void Rewind() { frame = 0, stream.reset(); }
        // Goes on unheard. False at the clip's end.
        bool Skip(size_t frames);
        // What fades out of it, while it goes on from here later, or begins anew.
        Voice Tail() const;
    };

    void Render(std::span<float> samples, Late late);
    void Mix(std::span<float> samples, Late late);
    void AskForMore();
    void RenderUnheard();
    double Gain(const AudioSource& source) const;

    mutable std::mutex _lock;
    std::vector<AudioSource*> _sources;
    std::vector<Voice> _fading; // cut off, on their way to silence
    std::map<QString, double> _parameters;
    double _volume = 1;
    bool _isPaused = false;
    double _presence = 1; // how far the whole has faded in after a pause: 0 while it stands still
    std::atomic<bool> _heard = false;
    std::atomic<int> _asked = 0; // how often something had to be decoded
    double _owed = 0;            // frames that should have been rendered by now, while no output asks for them
    Subscription _steps;
};

// Plays one clip at a time. Its loudness is its own volume times the parameter's it is routed to.
class AudioSource
{
public:
    explicit AudioSource(Mixer& mixer, QString parameter = {});
    AudioSource(const AudioSource&) = delete;
    ~AudioSource();

    // A new clip stops the old one.
    void SetClip(std::shared_ptr<const Clip> clip);
    std::shared_ptr<const Clip> GetClip() const;
    void SetLoop(bool loop);
    void SetVolume(double volume);
    double Volume() const;
    void RouteTo(const QString& parameter);

    // From the beginning, or from where it was paused.
    void Play();
    void Pause();
    // Ends the playing; a clip that loops is music, and fades out. The same happens when the source is destroyed or
    // given another clip.
    void Stop();
    bool IsPlaying() const;
    double Seconds() const;

private:
    friend class Mixer;
    void Halt(size_t fadeFrames);
    void End();

    Mixer& _mixer;
    Mixer::Voice _voice;
    QString _parameter;
    double _volume = 1;
    bool _playing = false;
};

} // namespace Code
