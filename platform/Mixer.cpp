/*
 * Renders sound block by block. One lock guards the sources, voices and parameters, since they may
 * change while another thread renders. A block starts silent, then gets the voices that are fading
 * out, the playing sources, and last the pause fade and the limit. A source that is cut off leaves
 * its fading rest to the mixer, so it can rewind, change its clip or be destroyed meanwhile. Long
 * clips come through a stream, which DecodeAhead fills while holding the lock only to collect what
 * plays.
 */
#include "platform/Mixer.h"

#include "platform/FrameLoop.h"
#include "platform/SoundStream.h"

namespace Code {

namespace {

constexpr size_t MusicsEnd = Clip::Rate * 2 / 5;
constexpr size_t TailFrames = MusicsEnd + Clip::Rate / 10; // and the block in which it ends
constexpr double PauseFade = Clip::Rate / 5;

// Near the limit the sum grows ever more slowly, so that several loud sounds at once don't crackle.
float Limited(float sample)
{
    // Above the knee, tanh squeezes the excess into the remaining 0.2, and its slope of 1 at the
    // start joins without a bend. A sample of 1 is 0.2 above, tanh(1) is about 0.76, so about 0.95
    // comes out.
    constexpr float Knee = 0.8f;
    const float above = std::abs(sample) - Knee;
    return above <= 0 ? sample : std::copysign(Knee + (1 - Knee) * std::tanh(above / (1 - Knee)), sample);
}

} // namespace

// The subscription is the last member and so is destroyed first, while all that RenderUnheard uses
// still exists.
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

// The caller holds the lock, which can't be taken twice. At -80 decibels the factor would still be
// 0.0001, so silence is made exact; -20 decibels give 0.1.
double Mixer::Gain(const AudioSource& source) const
{
    const auto found = _parameters.find(source._parameter);
    const double decibel = found == _parameters.end() ? 0 : found->second;
    return decibel <= -80 ? 0 : _volume * source._volume * std::pow(10, decibel / 20);
}

void Mixer::Render(std::span<float> samples)
{
    Render(samples, Late::Decoded);
}

void Mixer::RenderAtOnce(std::span<float> samples)
{
    Render(samples, Late::Awaited);
}

void Mixer::Render(std::span<float> samples, Late late)
{
    std::ranges::fill(samples, 0.f);
    const std::lock_guard lock(_lock);
    // Nothing is mixed at rest, so the positions stand still; during the fade they still move on.
    if (_isPaused && _presence == 0)
        return;
    Mix(samples, late);
    const size_t frames = samples.size() / 2;
    const double from = _presence, step = (_isPaused ? -1 : 1) / PauseFade;
    // The clamp ends at exactly 0 or 1, and the tests for rest compare with 0. The loop below
    // starts from the old value, so the slope continues across blocks.
    _presence = std::clamp(from + step * frames, 0., 1.);
    for (size_t i = 0; i < samples.size(); ++i)
        samples[i] = Limited(samples[i] * std::clamp(from + step * (i / 2), 0., 1.));
}

void Mixer::Mix(std::span<float> samples, Late late)
{
    std::erase_if(_fading, [&](auto& voice) { return !voice.FadeOut(samples, late); });
    bool isMoreNeeded = false;
    for (auto* source : _sources) {
        auto& voice = source->_voice;
        // At its end a clip is rewound, so that the next Play starts at the beginning.
        if (source->_playing && !voice.Mix(samples, Gain(*source), late)) {
            source->_playing = false;
            voice.Rewind();
        }
        isMoreNeeded |= late == Late::Awaited && voice.stream && voice.stream->IsRunningLow();
    }
    if (isMoreNeeded)
        AskForMore();
}

void Mixer::DecodeAhead(const std::stop_token& stop)
{
    const std::stop_callback wake(stop, [this] { AskForMore(); });
    while (!stop.stop_requested()) {
        // Read before the sources are looked at: a request that comes in after this changes the
        // count, and the wait below returns at once.
        const int asked = _asked;
        std::vector<std::shared_ptr<SoundStream>> playing;
        {
            // Only the pointers are copied under the lock, so decoding doesn't hold up Render.
            // They also keep a stream alive that its voice drops meanwhile.
            const std::lock_guard lock(_lock);
            for (const auto* source : _sources)
                if (source->_playing && source->_voice.stream)
                    playing.push_back(source->_voice.stream);
        }
        bool isMoreWanted = false;
        for (const auto& stream : playing) // in turn, so that none waits for another
            isMoreWanted |= stream->Decode();
        // Else dropped streams would stay in memory for as long as this waits.
        playing.clear();
        if (!isMoreWanted)
            _asked.wait(asked);
    }
}

void Mixer::AskForMore()
{
    ++_asked;
    _asked.notify_one();
}

bool Mixer::Voice::Mix(std::span<float> samples, double wantedGain, Late late)
{
    size_t frames = samples.size() / 2;
    if (clip->file && late == Late::Skipped) {
        gain = wantedGain;
        return Skip(frames);
    }
    if (clip->file && !stream)
        stream = std::make_shared<SoundStream>(clip->file, loop, frame);
    // More than this block, so that Tail finds enough decoded frames if the source is stopped
    // next.
    if (stream && late == Late::Decoded)
        stream->DecodeAhead(frames + TailFrames);
    // Even when the frames just suffice it fades to 0 within them, as the next block may find
    // none. The gain kept is then 0, so the sound fades in when it goes on.
    if (stream && stream->Ahead() <= frames) { // it falls silent until more is there
        frames = stream->Ahead();
        wantedGain = 0;
        if (frames == 0)
            return true;
    }
    // Dividing by 32768 brings 16-bit samples to -1 to 1. The gain moves in a straight line: from
    // 0 to 1 over 480 frames, frame 240 gets half.
    const double from = std::exchange(gain, wantedGain) / 32768, change = (wantedGain / 32768 - from) / frames;
    for (size_t i = 0; i < frames;) {
        if (frame == clip->Frames()) {
            if (!loop)
                return false;
            frame = 0;
        }
        auto next = stream ? stream->Next() : std::span(clip->samples).subspan(2 * frame);
        // A run ends with the data at hand, the block or the clip. A loop of 1000 frames in
        // memory, at frame 900, fills a block of 480 with 100 frames and then 380 from its start.
        next = next.first(2 * std::min({next.size() / 2, frames - i, clip->Frames() - frame}));
        for (size_t at = 0; at < next.size(); at += 2, ++i) {
            const double now = from + change * i;
            samples[2 * i] += next[at] * now;
            samples[2 * i + 1] += next[at + 1] * now;
        }
        frame += next.size() / 2;
        if (stream)
            stream->Skip(next.size() / 2);
    }
    return loop || frame < clip->Frames();
}

bool Mixer::Voice::Skip(size_t frames)
{
    // The end is tested before the remainder hides it: at frame 900 of 1000, skipping 480 leads to
    // 380 in a loop, and is the end otherwise.
    frame += frames;
    const bool isOver = !loop && frame >= clip->Frames();
    frame %= clip->Frames();
    if (stream)
        stream->Skip(frames);
    if (stream && stream->IsFarBehind())
        stream.reset(); // it would have to decode all that nobody has heard
    return !isOver;
}

bool Mixer::Voice::FadeOut(std::span<float> samples, Late late)
{
    // Scaling by what is left keeps the line straight over blocks: with gain 0.8 and 1000 frames
    // left, blocks of 250 end at 0.6, 0.4, 0.2 and 0. With none left from the start, one block
    // goes straight to 0.
    const size_t before = framesLeft;
    framesLeft -= std::min(framesLeft, samples.size() / 2);
    return Mix(samples, framesLeft ? gain * framesLeft / before : 0, late) && framesLeft;
}

Mixer::Voice Mixer::Voice::Tail() const
{
    if (!clip->file)
        return *this;
    // The source keeps its stream for going on later, so the tail gets samples of its own. If
    // nothing was heard yet they are empty.
    const auto ahead = stream ? stream->Copy(TailFrames) : std::vector<int16_t>();
    return {.clip = std::make_shared<Clip>(clip->name, ahead), .gain = gain};
}

void Mixer::RenderUnheard()
{
    if (_heard)
        return;
    // Fractions of a frame are carried over to the next step: of 2500.5 frames, blocks of 1024,
    // 1024 and 452 are rendered and 0.5 stays owed.
    _owed += FrameLoop::Current().RealDeltaTime() * Clip::Rate;
    std::array<float, 2 * 1024> nowhere;
    while (_owed >= 1) {
        const size_t frames = std::min<size_t>(_owed, nowhere.size() / 2);
        Render(std::span(nowhere).first(2 * frames), Late::Skipped);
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
    // The tail belongs to the mixer and outlives the source, whose pointer must be gone before the
    // lock is released.
    End();
    std::erase(_mixer._sources, this);
}

// Stops the clip, which fades out over so many frames, and at least over the next block, so that it doesn't click. The
// caller holds the lock, here and in End.
void AudioSource::Halt(size_t fadeFrames)
{
    if (!std::exchange(_playing, false))
        return;
    _mixer._fading.push_back(_voice.Tail());
    _mixer._fading.back().framesLeft = fadeFrames;
}

void AudioSource::End()
{
    // Halt comes before Rewind, because the tail is taken from the present position. Music that is
    // muted needs no long fade.
    Halt(_voice.loop && _mixer.Gain(*this) > 0 ? MusicsEnd : 0);
    _voice.Rewind();
}

void AudioSource::SetClip(std::shared_ptr<const Clip> clip)
{
    const std::lock_guard lock(_mixer._lock);
    // Before the clip is replaced, since the tail is made from the old one.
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
    if (std::exchange(_voice.loop, loop) != loop)
        _voice.stream.reset(); // it goes on differently behind its end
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
    // Starting anew while playing lets the old sound fade out beside the new one.
    if (_playing) {
        Halt(0);
        _voice.Rewind();
    }
    _playing = true;
    // Fades in where the sound doesn't begin with silence and would click: at the beginning of a loop, and in the
    // middle of anything.
    _voice.gain = _voice.loop || _voice.frame > 0 ? 0 : _mixer.Gain(*this);
}

void AudioSource::Pause()
{
    const std::lock_guard lock(_mixer._lock);
    // Without a rewind, the frame and the stream stay for the next Play.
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

// Moves in steps of whole blocks, stays while paused, and is 0 again after the end or Stop.
double AudioSource::Seconds() const
{
    const std::lock_guard lock(_mixer._lock);
    return double(_voice.frame) / Clip::Rate;
}

} // namespace Code
