/*
 * Picks one track's clip, fades and volume out of a slide, and converts volumes between percent
 * and decibels.
 */
#include "story/sound/StoryAudioClip.h"

namespace Code {

StoryAudioClip ResolveStoryAudioClip(const SlideModel& slide, StoryAudioTrackType type)
{
    const auto volume = slide.AudioVolume.value_or(AudioVolumeData());
    switch (type) {
    case StoryAudioTrackType::MusicPrimary:
        return {ClipOf(slide.MusicPrimary), slide.PrimaryMusicFadeSettings, volume.MusicPrimary};
    case StoryAudioTrackType::MusicSecondary:
        return {ClipOf(slide.MusicSecondary), slide.SecondaryMusicFadeSettings, volume.MusicSecondary};
    case StoryAudioTrackType::Sound: return {ClipOf(slide.Sound), slide.SoundFadeSettings, volume.Sound};
    }
    return {};
}

double GetVolumeInDecibel(double volume)
{
    // 100 percent is 0 dB, 50 about -6 and 1000 the upper limit of 20. Zero and less are caught
    // first, as they have no usable logarithm.
    return volume <= 0 ? -80 : std::clamp(20 * std::log10(volume / 100), -80., 20.);
}

double GetVolumeInPercent(double decibel)
{
    return decibel <= -80 ? 0 : 100 * std::pow(10, decibel / 20);
}

} // namespace Code
