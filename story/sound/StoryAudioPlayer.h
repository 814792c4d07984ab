#pragma once

#include "platform/Container.h"
#include "platform/FrameLoop.h"

namespace Code {

class IStoryRewindService;
class Mixer;
class StoryAudioTrack;
class StorySounds;
struct SlideModel;
struct StoryAudioClip;

// Plays what a slide asks for: two pieces of music at the same time, such as a waltz and the rain, and short sounds.
class StoryAudioPlayer : public IDisposable
{
public:
    StoryAudioPlayer();
    ~StoryAudioPlayer() override;
    void Construct(Mixer& mixer, IStoryRewindService* storyRewindService);
    void Dispose() override;

    // Fired when a track's music has begun, when it goes on with the next slide, and when it has ended.
    Event<StoryAudioTrack&> MusicStartedEvent;

    // Returns at once. The same music goes on without a seam. When `skip` stops, fades jump to their end.
    void Play(const SlideModel& slide, std::stop_token skip);
    void PlayMusic(const SlideModel& slide, std::stop_token skip);
    // Silence, at once.
    void Stop();
    // At the chapter's end, to a volume between 0 and 1. The next slide's music is heard again.
    void FadeOutLastSlide(double endValue, Seconds duration);

private:
    bool ShouldSkipFade(const StoryAudioClip& clip) const;
    bool IsHurried() const;

    IStoryRewindService* _storyRewindService = nullptr;
    std::vector<std::unique_ptr<StoryAudioTrack>> _music; // the primary and the secondary
    std::unique_ptr<StorySounds> _sounds;
    Subscription _rewind;
};

} // namespace Code
