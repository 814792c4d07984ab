#pragma once

#include "platform/Mixer.h"
#include "platform/Routine.h"
#include "platform/Tween.h"
#include "story/sound/StoryAudioClip.h"

namespace Code {

// A story's short sounds. Several are heard at once; a new one pushes the one before it into the background.
class StorySounds
{
public:
    explicit StorySounds(Mixer& mixer) : _mixer(mixer) {}
    void Play(StoryAudioClip clip, bool skipFade);
    void Stop() { _playing.Stop(); }
    std::stop_token Life() const { return _life.Token(); }

private:
    struct Sound
    {
        explicit Sound(Mixer& mixer) : source(mixer) {}
        AudioSource source;
        Tween fade;
        bool isTaken = false;
    };
    Sound& Take();
    Task<> Play(Sound& sound, StoryAudioClip clip, bool skipFade, std::stop_token stop);
    void PushBack(Sound& sound);

    Mixer& _mixer;
    std::vector<std::unique_ptr<Sound>> _pool;
    Sound* _last = nullptr;
    std::stop_token _stop;
    Routine _playing, _life;
};

} // namespace Code
