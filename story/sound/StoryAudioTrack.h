#pragma once

#include "platform/Mixer.h"
#include "platform/Routine.h"
#include "platform/Tween.h"
#include "story/sound/StoryAudioClip.h"

namespace Code {

// One of a story's two pieces of music. It loops until a slide asks for another, or for none.
class StoryAudioTrack
{
public:
    StoryAudioTrack(Mixer& mixer, StoryAudioTrackType type);

    StoryAudioTrackType Type() const { return _type; }
    bool IsPlaying() const { return _source.IsPlaying(); }
    double GetAudioClipTime() const { return _source.Seconds(); }
    std::stop_token Life() const { return _life.Token(); }

    // Calls `decided` when the new music has begun; at once when the present one goes on.
    void Play(StoryAudioClip next, bool skipFade, std::stop_token skip, std::function<void()> decided);
    void Stop();
    void FadeOut(double endValue, Seconds duration);

private:
    Task<> Change(
        Seconds fadeOut, bool skipFade, std::stop_token stop, std::stop_token skip, std::function<void()> decided);
    void GoOn(const StoryAudioClip& previous, bool skipFade, const std::stop_token& skip);
    Tween Fade(double volume, Seconds duration);
    void FadeLoudness(double volume, Seconds duration, const std::stop_token& skip);

    Mixer& _mixer;
    const StoryAudioTrackType _type;
    const QString _parameter; // of the mixer: how loud the track is
    AudioSource _source;
    StoryAudioClip _wanted; // by the last slide; it may still be about to begin
    bool _isSilenced = false;
    Routine _change, _loudness, _life;
};

} // namespace Code
