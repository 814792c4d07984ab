/*
 * Plays the menu's music and the effects through one mixer, with a source for each kind of sound.
 * Construct makes the sources, then Initialize starts loading their clips in the background, so
 * calls may come before a clip has. Switching sound off acts twice: the mixer's volume goes to 0,
 * and new effects aren't started.
 */
#include "content/MainAudioSource.h"

#include "platform/AppLife.h"
#include "platform/Files.h"
#include "save/ISettingsSaverService.h"

namespace Code {

namespace {

Task<std::shared_ptr<const Clip>> Load(const QString& name, std::stop_token stop)
{
    return OpenSoundAsync(ReadFile(":/Game/" + name), name, std::move(stop));
}

} // namespace

void MainAudioSource::Construct(Mixer& mixer, AppLife* life)
{
    _mixer = &mixer;
    for (auto* source : {&_audioSource, &_costumeEffect, &_itemsEffect, &_payment, &_wheel})
        *source = std::make_unique<Code::AudioSource>(mixer);
    _audioSource->SetLoop(true);
    // The subscription holds a reference to the mixer, which therefore has to outlive it.
    if (life)
        _pauses = life->PauseChanged.Subscribe([&mixer](bool isPaused) { mixer.SetPaused(isPaused); });
}

void MainAudioSource::Initialize()
{
    Forget(LoadClips(_life.get_token()));
}

Task<> MainAudioSource::LoadClips(std::stop_token stop)
{
    _itemsEffect->SetClip(co_await Load("choice.mp3", stop));
    _costumeEffect->SetClip(co_await Load("costume.mp3", stop));
    _payment->SetClip(co_await Load("coin.mp3", stop));
    _audioSource->SetClip(co_await Load("menu.mp3", stop));
    // Play may have been called while there was no clip yet; the wish was noted, and the music
    // starts now. Pause or Stop in the meantime withdraws it.
    if (_isMusicWanted)
        _audioSource->Play();
    _wheelClips[AudioClipType::Spin] = co_await Load("wheel_spin.mp3", stop);
    _wheelClips[AudioClipType::Take] = co_await Load("take.mp3", stop);
    _wheelClips[AudioClipType::Reward] = co_await Load("reward.mp3", stop);
    _wheelClips[AudioClipType::RewardOutfit] = co_await Load("reward_outfit.mp3", stop);
}

void MainAudioSource::Init(ISettingsSaverService& settingsSaverService)
{
    // Only lowers the volume; raising it is left to TurnOnSound.
    _isOnSound = settingsSaverService.GetSavedSoundState();
    if (!_isOnSound)
        _mixer->SetVolume(0);
}

void MainAudioSource::TurnOnSound()
{
    _mixer->SetVolume(1);
    _isOnSound = true;
}

void MainAudioSource::TurnOffSound()
{
    _mixer->SetVolume(0);
    _isOnSound = false;
}

void MainAudioSource::Play()
{
    _isMusicWanted = true;
    if (!_audioSource->IsPlaying())
        _audioSource->Play();
}

void MainAudioSource::Pause()
{
    _isMusicWanted = false;
    _audioSource->Pause();
}

void MainAudioSource::Stop()
{
    _isMusicWanted = false;
    _audioSource->Stop();
}

void MainAudioSource::PlayEffect(Code::AudioSource& source)
{
    if (_isOnSound)
        source.Play();
}

void MainAudioSource::PlayWheelOneShot(AudioClipType clipType)
{
    if (!_isOnSound)
        return;
    const auto clip = _wheelClips.find(clipType);
    // A clip that is unknown or not loaded yet clears the source, so that the previous wheel sound
    // isn't played again in its place.
    _wheel->SetClip(clip == _wheelClips.end() ? nullptr : clip->second);
    _wheel->Play();
}

} // namespace Code
