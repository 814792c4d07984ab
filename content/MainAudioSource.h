/*
 * Holds the game's own sound sources, their clips and the switch for all sound. The sources exist
 * only after Construct, so everything that plays, pauses or stops needs it first.
 */
#pragma once

#include "content/IMainAudioSource.h"
#include "platform/Container.h"
#include "platform/Mixer.h"

namespace Code {

class AppLife;

class MainAudioSource : public IMainAudioSource, public IInitializable, public IDisposable
{
public:
    void Construct(Mixer& mixer, AppLife* life);
    void Initialize() override;
    // Asks the loading of clips to stop; sources that are already playing aren't touched.
    void Dispose() override { _life.request_stop(); }

    void Init(ISettingsSaverService& settingsSaverService) override;
    void TurnOnSound() override;
    void TurnOffSound() override;
    bool IsOnSound() const override { return _isOnSound; }

    Code::AudioSource& AudioSource() override { return *_audioSource; }
    void Play() override;
    void Pause() override;
    void Stop() override;

    void PlayCostumeEffectSound() override { PlayEffect(*_costumeEffect); }
    void PlayItemsEffectSound() override { PlayEffect(*_itemsEffect); }
    void PlayPaymentSound() override { PlayEffect(*_payment); }
    void PlayWheelOneShot(AudioClipType clipType) override;
    void StopWheelOneShot() override { _wheel->Stop(); }

private:
    Task<> LoadClips(std::stop_token stop);
    void PlayEffect(Code::AudioSource& source);

    Mixer* _mixer = nullptr;
    // One source for each kind: an effect doesn't cut off the music, but a new wheel sound takes
    // the place of the last.
    std::unique_ptr<Code::AudioSource> _audioSource, _costumeEffect, _itemsEffect, _payment, _wheel;
    std::map<AudioClipType, std::shared_ptr<const Clip>> _wheelClips;
    // False until Init has read the setting, which keeps effects silent before that.
    bool _isOnSound = false;
    bool _isMusicWanted = false; // also while it is still being decoded
    Subscription _pauses;
    std::stop_source _life;
};

} // namespace Code
