/*
 * Plays clips on a pool of reusable sounds. Each call quiets the previous sound if it still plays,
 * takes a free one and starts a coroutine that waits, fades in, plays and gives the sound back.
 * The sounds share one stop token, so a single Stop ends them together.
 */
#include "story/sound/StorySounds.h"

namespace Code {

namespace {
const QString InFront = "Sound", Behind = "BackgroundSound";
}

void StorySounds::Play(StoryAudioClip clip, bool skipFade)
{
    if (_last && _last->source.IsPlaying())
        PushBack(*_last);
    // A new token is made only at first and after a stop; a restart on each call would cut off the
    // sounds still playing.
    if (!_stop.stop_possible() || _stop.stop_requested())
        _stop = _playing.Restart();
    _last = &Take();
    Forget(Play(*_last, std::move(clip), skipFade, _stop));
}

void StorySounds::PushBack(Sound& sound)
{
    _mixer.SetParameter(Behind, GetVolumeInDecibel(50));
    sound.source.RouteTo(Behind);
    // Both fades write the same volume, so the old one goes first. The new one starts from the
    // volume reached, such as 0.4.
    sound.fade.Kill();
    sound.fade = SoundFade(sound.source.Volume(), 0.75, 0.5s, [&sound](double volume) {
        sound.source.SetVolume(volume);
    }).Start(_stop);
}

StorySounds::Sound& StorySounds::Take()
{
    auto free = std::ranges::find(_pool, false, [](const auto& sound) { return sound->isTaken; });
    // The pool holds pointers so that a Sound keeps its address when the vector grows; _last and
    // the running coroutines refer to it.
    if (free == _pool.end())
        free = _pool.insert(free, std::make_unique<Sound>(_mixer));
    (*free)->isTaken = true;
    return **free;
}

Task<> StorySounds::Play(Sound& sound, StoryAudioClip clip, bool skipFade, std::stop_token stop)
{
    // Runs on every way out, so a cancelled wait frees the sound too.
    const auto giveBack = qScopeGuard([&sound] {
        sound.fade.Kill();
        sound.source.SetClip(nullptr);
        sound.isTaken = false;
    });
    const auto fades = skipFade || !clip.fadeSettings ? AudioFadeSettingsModel{{0, 0, 0}} : *clip.fadeSettings;
    if (fades.StartNewAfterSec > 0)
        co_await Delay(Seconds(fades.StartNewAfterSec), stop);
    _mixer.SetParameter(InFront, GetVolumeInDecibel(clip.volume));
    // A reused sound may still be routed to the background by PushBack.
    sound.source.RouteTo(InFront);
    sound.source.SetClip(clip.clip);
    sound.fade = SoundFade(0, 1, Seconds(std::max(0.f, fades.FadeInDurationSec)), [&sound](double volume) {
        sound.source.SetVolume(volume);
    }).Start(stop);
    sound.source.Play();
    co_await WaitUntil([&sound] { return !sound.source.IsPlaying(); }, stop);
}

} // namespace Code
