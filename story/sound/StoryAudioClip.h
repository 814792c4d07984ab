#pragma once

#include "platform/Sound.h"
#include "platform/Tween.h"
#include "story/model/SlideModel.h"

namespace Code {

enum class StoryAudioTrackType
{
    MusicPrimary = 0,
    MusicSecondary = 1,
    Sound = 2
};

// What a slide asks of one track.
struct StoryAudioClip
{
    bool IsEmpty() const { return !clip; }
    bool IsSameAs(const StoryAudioClip& other) const { return clip && other.clip && clip->name == other.clip->name; }

    std::shared_ptr<const Clip> clip;
    std::optional<AudioFadeSettingsModel> fadeSettings;
    float volume = AudioVolumeData::default_volume; // in percent
};

StoryAudioClip ResolveStoryAudioClip(const SlideModel& slide, StoryAudioTrackType type);
// From -80 (silence) to +20.
double GetVolumeInDecibel(double volume);
double GetVolumeInPercent(double decibel);
// Changes a volume softly: slowly at the beginning and at the end.
Tween SoundFade(double from, double to, Seconds duration, auto set)
{
    return Tween(from, to, duration, std::move(set), QEasingCurve::InOutSine);
}

} // namespace Code
