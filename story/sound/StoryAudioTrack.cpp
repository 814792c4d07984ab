/*
 * Plays one looping piece of music and changes it when a slide wants another. Two volumes work
 * together: the source's own, from 0 to 1, serves fading in and out, while the mixer's parameter
 * holds the loudness the slide asks for. Play either lets the same music go on, adjusting only the
 * loudness, or starts Change, which fades out, swaps the clip, waits and fades in. Stop and
 * FadeOut mark the track as silenced, so that even the same music begins anew.
 */
#include "story/sound/StoryAudioTrack.h"

namespace Code {

namespace {

Seconds Length(const StoryAudioClip& clip, float AudioFadeSettingsModel::* which, bool skipFade)
{
    // Skipped fades, missing settings and negative lengths all give 0.
    return Seconds(skipFade || !clip.fadeSettings ? 0 : std::max(0.f, *clip.fadeSettings.*which));
}

} // namespace

StoryAudioTrack::StoryAudioTrack(Mixer& mixer, StoryAudioTrackType type)
    : _mixer(mixer), _type(type),
      _parameter(type == StoryAudioTrackType::MusicPrimary ? "MusicPrimary" : "MusicSecondary"),
      _source(mixer, _parameter)
{
    _source.SetLoop(true);
}

void StoryAudioTrack::Play(StoryAudioClip next, bool skipFade, std::stop_token skip, std::function<void()> decided)
{
    const auto previous = std::exchange(_wanted, std::move(next));
    if (_wanted.IsSameAs(previous) && !_isSilenced) {
        GoOn(previous, skipFade, skip);
        return decided();
    }
    // Nothing is there and nothing is wanted, so `decided` isn't called.
    if (_wanted.IsEmpty() && !_source.GetClip()) {
        _change.Stop();
        return;
    }
    // After Stop or FadeOut the old music gets no second fade-out.
    const auto fadeOut = _isSilenced ? 0s : Length(previous, &AudioFadeSettingsModel::FadeOutDurationSec, skipFade);
    _isSilenced = false;
    Forget(Change(fadeOut, skipFade, _change.Restart(), std::move(skip), std::move(decided)));
}

Task<> StoryAudioTrack::Change(
    Seconds fadeOut, bool skipFade, std::stop_token stop, std::stop_token skip, std::function<void()> decided)
{
    if (_source.IsPlaying())
        co_await Fade(0, fadeOut).Start(stop, skip);
    _source.Stop();
    _source.SetClip(_wanted.clip);
    if (!_wanted.IsEmpty()) {
        co_await Tween().Wait(Length(_wanted, &AudioFadeSettingsModel::StartNewAfterSec, skipFade)).Start(stop, skip);
        // A loudness fade still running from the old music would overwrite the parameter set next.
        _loudness.Stop();
        _mixer.SetParameter(_parameter, GetVolumeInDecibel(_wanted.volume));
        // Must come before Fade, which takes the source's present volume as its starting point.
        _source.SetVolume(0);
        auto fadeIn = Fade(1, Length(_wanted, &AudioFadeSettingsModel::FadeInDurationSec, skipFade));
        // Not awaited, so `decided` is called when the music begins and not when it has reached
        // full volume.
        fadeIn.Start(stop, skip);
        _source.Play();
    }
    decided();
}

void StoryAudioTrack::GoOn(const StoryAudioClip& previous, bool skipFade, const std::stop_token& skip)
{
    if (!_source.IsPlaying() || qFuzzyCompare(_wanted.volume, previous.volume))
        return; // what is about to begin does so as loud as the newest slide wants it
    const bool isLouder = _wanted.volume > previous.volume;
    // Growing louder takes the new slide's fade-in time, growing quieter the previous slide's
    // fade-out time: from 50 to 100 percent the new slide decides, from 100 to 50 the previous
    // one.
    FadeLoudness(_wanted.volume,
        isLouder ? Length(_wanted, &AudioFadeSettingsModel::FadeInDurationSec, skipFade)
                 : Length(previous, &AudioFadeSettingsModel::FadeOutDurationSec, skipFade),
        skip);
}

void StoryAudioTrack::Stop()
{
    _change.Stop();
    _loudness.Stop();
    _source.Stop();
    _isSilenced = true;
}

void StoryAudioTrack::FadeOut(double endValue, Seconds duration)
{
    _isSilenced = true;
    // Restarting the shared routine gives this fade the place of a change that may still be under
    // way.
    Fade(endValue, duration).Start(_change.Restart());
}

Tween StoryAudioTrack::Fade(double volume, Seconds duration)
{
    return SoundFade(_source.Volume(), volume, duration, [this](double now) { _source.SetVolume(now); });
}

void StoryAudioTrack::FadeLoudness(double volume, Seconds duration, const std::stop_token& skip)
{
    // Starts from what the mixer holds now, so a fade that replaces another goes on without a
    // jump. The steps are in percent and each is converted: on the way from 100 to 50, the mixer
    // goes from 0 to about -6 dB.
    SoundFade(GetVolumeInPercent(_mixer.Parameter(_parameter)), volume, duration, [this](double now) {
        _mixer.SetParameter(_parameter, GetVolumeInDecibel(now));
    }).Start(_loudness.Restart(), skip);
}

} // namespace Code
