/*
 * Shares a slide's audio out between two looping music tracks and a player for short sounds. Play
 * handles the music first, then the sound; each track decides for itself whether its music goes on
 * or changes. While a rewind skips animations, fades have no length and new sounds are left out,
 * but the music still follows the slides.
 */
#include "story/sound/StoryAudioPlayer.h"

#include "story/rewind/IStoryRewindService.h"
#include "story/sound/StoryAudioTrack.h"
#include "story/sound/StorySounds.h"

namespace Code {

StoryAudioPlayer::StoryAudioPlayer() = default;
// Defined here, where StoryAudioTrack and StorySounds are complete types, as the unique_ptr
// members need.
StoryAudioPlayer::~StoryAudioPlayer() = default;

void StoryAudioPlayer::Construct(Mixer& mixer, IStoryRewindService* storyRewindService)
{
    _storyRewindService = storyRewindService;
    for (const auto type : {StoryAudioTrackType::MusicPrimary, StoryAudioTrackType::MusicSecondary})
        _music.push_back(std::make_unique<StoryAudioTrack>(mixer, type));
    _sounds = std::make_unique<StorySounds>(mixer);
    if (_storyRewindService)
        _rewind = _storyRewindService->OnRewindSetActive.Subscribe([this](bool) {
            // The event's flag is ignored; the service is asked instead, so sounds stop only if
            // animations are being skipped.
            if (IsHurried())
                _sounds->Stop();
        });
}

void StoryAudioPlayer::Dispose()
{
    _rewind.End();
    Stop();
}

void StoryAudioPlayer::PlayMusic(const SlideModel& slide, std::stop_token skip)
{
    for (const auto& track : _music) {
        const auto clip = ResolveStoryAudioClip(slide, track->Type());
        // The callback keeps a reference to the track itself, not to the loop's variable, as it
        // may be called after this method has returned.
        track->Play(clip, ShouldSkipFade(clip), skip, [this, &track = *track] { MusicStartedEvent(track); });
    }
}

void StoryAudioPlayer::Play(const SlideModel& slide, std::stop_token skip)
{
    PlayMusic(slide, std::move(skip));
    const auto sound = ResolveStoryAudioClip(slide, StoryAudioTrackType::Sound);
    if (!sound.IsEmpty() && !IsHurried())
        _sounds->Play(sound, ShouldSkipFade(sound));
}

void StoryAudioPlayer::Stop()
{
    _sounds->Stop();
    for (const auto& track : _music)
        track->Stop();
}

void StoryAudioPlayer::FadeOutLastSlide(double endValue, Seconds duration)
{
    _sounds->Stop();
    for (const auto& track : _music)
        track->FadeOut(endValue, duration);
}

bool StoryAudioPlayer::ShouldSkipFade(const StoryAudioClip& clip) const
{
    // Music without fade settings also cuts off what played before it. An empty clip doesn't skip,
    // so that music which ends without a successor keeps its own fade-out.
    return IsHurried() || (!clip.IsEmpty() && !clip.fadeSettings);
}

bool StoryAudioPlayer::IsHurried() const
{
    return _storyRewindService && _storyRewindService->IsSkippingAnimationInRewind();
}

} // namespace Code
