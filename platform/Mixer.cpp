#include "platform/Mixer.h"

#include "platform/FrameLoop.h"

namespace Code {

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
    for (auto& voice : std::exchange(_fading, {}))
        voice.Mix(samples, 0);
    for (auto* source : _sources)
        if (source->_playing && !source->_voice.Mix(samples, Gain(*source))) {
            source->_playing = false;
            source->_voice.frame = 0;
        }
    for (auto& sample : samples)
        sample = std::clamp(sample, -1.f, 1.f);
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
    Halt();
    std::erase(_mixer._sources, this);
}

// Fades out within the next block. The lock is held.
void AudioSource::Halt()
{
    if (std::exchange(_playing, false))
        _mixer._fading.push_back(_voice);
}

void AudioSource::SetClip(std::shared_ptr<const Clip> clip)
{
    const std::lock_guard lock(_mixer._lock);
    Halt();
    _voice.clip = std::move(clip);
    _voice.frame = 0;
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
    if (!_voice.clip)
        return;
    if (_playing) {
        Halt();
        _voice.frame = 0;
    }
    _playing = true;
    _voice.gain = _mixer.Gain(*this);
}

void AudioSource::Pause()
{
    const std::lock_guard lock(_mixer._lock);
    Halt();
}

void AudioSource::Stop()
{
    const std::lock_guard lock(_mixer._lock);
    Halt();
    _voice.frame = 0;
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
