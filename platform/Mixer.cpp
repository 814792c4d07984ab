#include "platform/Mixer.h"

#include "platform/FrameLoop.h"

namespace Code {

namespace {

constexpr size_t MusicsEnd = Clip::Rate * 2 / 5;
constexpr double PauseFade = Clip::Rate / 5;

// Near the limit the sum grows ever more slowly, so that several loud sounds at once don't crackle.
float Limited(float sample)
{
    constexpr float Knee = 0.8f;
    const float above = std::abs(sample) - Knee;
    return above <= 0 ? sample : std::copysign(Knee + (1 - Knee) * std::tanh(above / (1 - Knee)), sample);
}

} // namespace

Mixer::Mixer() : _steps(FrameLoop::Current().LateUpdating.Subscribe([this] { RenderUnheard(); })) {}

void Mixer::SetParameter(const QString& name, double decibel)
{
    const std::lock_guard lock(_lock);
    _parameters[name] = std::clamp(decibel, -80., 20.);
}

double Mixer::Parameter(const QString& name) const
{
    const std::lock_guard lock(_lock);
    const auto found = _parameters.find(name);
    return found == _parameters.end() ? 0 : found->second;
}

void Mixer::SetVolume(double volume)
{
    const std::lock_guard lock(_lock);
    _volume = volume;
}

void Mixer::SetPaused(bool isPaused)
{
    const std::lock_guard lock(_lock);
    _isPaused = isPaused;
}

bool Mixer::IsAtRest() const
{
    const std::lock_guard lock(_lock);
    return _isPaused && _presence == 0;
}

double Mixer::Gain(const AudioSource& source) const
{
    const auto found = _parameters.find(source._parameter);
    const double decibel = found == _parameters.end() ? 0 : found->second;
    return decibel <= -80 ? 0 : _volume * source._volume * std::pow(10, decibel / 20);
}

void Mixer::Render(std::span<float> samples)
{
    std::ranges::fill(samples, 0.f);
    const std::lock_guard lock(_lock);
    if (_isPaused && _presence == 0)
        return;
    Mix(samples);
    const size_t frames = samples.size() / 2;
    const double from = _presence, step = (_isPaused ? -1 : 1) / PauseFade;
    _presence = std::clamp(from + step * frames, 0., 1.);
    for (size_t i = 0; i < samples.size(); ++i)
        samples[i] = Limited(samples[i] * std::clamp(from + step * (i / 2), 0., 1.));
}

void Mixer::Mix(std::span<float> samples)
{
    std::erase_if(_fading, [&](auto& voice) { return !voice.FadeOut(samples); });
    for (auto* source : _sources)
        if (source->_playing && !source->_voice.Mix(samples, Gain(*source))) {
            source->_playing = false;
            source->_voice.frame = 0;
        }
}

bool Mixer::Voice::Mix(std::span<float> samples, double wantedGain)
{
    const double from = std::exchange(gain, wantedGain) / 32768,
                 change = (wantedGain / 32768 - from) / (samples.size() / 2);
    for (size_t i = 0; i < samples.size() / 2; ++i, ++frame) {
        if (frame == clip->Frames()) {
            if (!loop)
                return false;
            frame = 0;
        }
        const double now = from + change * i;
        samples[2 * i] += clip->samples[2 * frame] * now;
        samples[2 * i + 1] += clip->samples[2 * frame + 1] * now;
    }
    return loop || frame < clip->Frames();
}

bool Mixer::Voice::FadeOut(std::span<float> samples)
{
    const size_t before = framesLeft;
    framesLeft -= std::min(framesLeft, samples.size() / 2);
    return Mix(samples, framesLeft ? gain * framesLeft / before : 0) && framesLeft;
}

void Mixer::RenderUnheard()
{
    if (_heard)
        return;
    _owed += FrameLoop::Current().RealDeltaTime() * Clip::Rate;
    std::array<float, 2 * 1024> nowhere;
    while (_owed >= 1) {
        const size_t frames = std::min<size_t>(_owed, nowhere.size() / 2);
        Render(std::span(nowhere).first(2 * frames));
        _owed -= frames;
    }
}

AudioSource::AudioSource(Mixer& mixer, QString parameter) : _mixer(mixer), _parameter(std::move(parameter))
{
    const std::lock_guard lock(_mixer._lock);
    _mixer._sources.push_back(this);
}

AudioSource::~AudioSource()
{
    const std::lock_guard lock(_mixer._lock);
    End();
    std::erase(_mixer._sources, this);
}

// Stops the clip, which fades out over so many frames, and at least over the next block, so that it doesn't click. The
// caller holds the lock, here and in End.
void AudioSource::Halt(size_t fadeFrames)
{
    if (!std::exchange(_playing, false))
        return;
    _mixer._fading.push_back(_voice);
    _mixer._fading.back().framesLeft = fadeFrames;
}

void AudioSource::End()
{
    Halt(_voice.loop && _mixer.Gain(*this) > 0 ? MusicsEnd : 0);
    _voice.frame = 0;
}

void AudioSource::SetClip(std::shared_ptr<const Clip> clip)
{
    const std::lock_guard lock(_mixer._lock);
    End();
    _voice.clip = std::move(clip);
}

std::shared_ptr<const Clip> AudioSource::GetClip() const
{
    const std::lock_guard lock(_mixer._lock);
    return _voice.clip;
}

void AudioSource::SetLoop(bool loop)
{
    const std::lock_guard lock(_mixer._lock);
    _voice.loop = loop;
}

void AudioSource::SetVolume(double volume)
{
    const std::lock_guard lock(_mixer._lock);
    _volume = volume;
}

double AudioSource::Volume() const
{
    const std::lock_guard lock(_mixer._lock);
    return _volume;
}

void AudioSource::RouteTo(const QString& parameter)
{
    const std::lock_guard lock(_mixer._lock);
    _parameter = parameter;
}

void AudioSource::Play()
{
    const std::lock_guard lock(_mixer._lock);
    if (!_voice.clip || (_playing && _voice.frame == 0)) // it was started in this very moment
        return;
    if (_playing) {
        Halt(0);
        _voice.frame = 0;
    }
    _playing = true;
    // Fades in where the sound doesn't begin with silence and would click: at the beginning of a loop, and in the
    // middle of anything.
    _voice.gain = _voice.loop || _voice.frame > 0 ? 0 : _mixer.Gain(*this);
}

void AudioSource::Pause()
{
    const std::lock_guard lock(_mixer._lock);
    Halt(0);
}

void AudioSource::Stop()
{
    const std::lock_guard lock(_mixer._lock);
    End();
}

bool AudioSource::IsPlaying() const
{
    const std::lock_guard lock(_mixer._lock);
    return _playing;
}

double AudioSource::Seconds() const
{
    const std::lock_guard lock(_mixer._lock);
    return double(_voice.frame) / Clip::Rate;
}

} // namespace Code
