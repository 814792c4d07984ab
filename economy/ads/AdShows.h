#pragma once

#include "economy/ads/AdOutcome.h"
#include "economy/ads/IAdsProviderService.h"
#include "platform/Container.h"
#include "platform/Task.h"

#include <functional>
#include <memory>

namespace Code {

class IMainAudioSource;

// Shows one advertisement at a time to whoever asked for it, and quiets the menu's music meanwhile.
class AdShows : public IInitializable
{
public:
    using Reward = std::function<void()>;

    void Construct(IAdsProviderService& adsProviderService, IMainAudioSource& mainAudioSource);
    void Initialize() override;

    // The reward is given as soon as it is earned, whoever has left by then.
    Task<AdOutcome> Show(AdType adType, Reward reward = {});

private:
    struct Showing
    {
        Reward reward;
        bool isRewarded = false;
        TaskSource<AdOutcome> end{};
    };
    void End(AdOutcome outcome);

    IAdsProviderService* _adsProviderService = nullptr;
    IMainAudioSource* _mainAudioSource = nullptr;
    std::shared_ptr<Showing> _showing;
    Subscriptions _callbacks;
};

} // namespace Code
