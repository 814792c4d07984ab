#pragma once

namespace Code {

class AudioSource;
class ISettingsSaverService;

enum class AudioClipType
{
    None = 0,
    Spin = 1,
    Take = 2,
    RewardOutfit = 3,
    Reward = 4
};

// The sounds that belong to the game itself: the menu's music and the interface's effects. It also holds the switch
// that silences everything, the stories' music included.
class IMainAudioSource
{
public:
    virtual ~IMainAudioSource() = default;

    // Takes the player's setting over. Until then effects are silent.
    virtual void Init(ISettingsSaverService& settingsSaverService) = 0;
    virtual void TurnOnSound() = 0;
    virtual void TurnOffSound() = 0;
    virtual bool IsOnSound() const = 0;

    // The menu's music, in a loop.
    virtual Code::AudioSource& AudioSource() = 0;
    virtual void Play() = 0;
    virtual void Pause() = 0;
    virtual void Stop() = 0;

    virtual void PlayCostumeEffectSound() = 0;
    virtual void PlayItemsEffectSound() = 0;
    virtual void PlayPaymentSound() = 0; // a balance goes up or down
    virtual void PlayWheelOneShot(AudioClipType clipType) = 0;
    virtual void StopWheelOneShot() = 0;
};

} // namespace Code
