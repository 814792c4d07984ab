#pragma once

#include "economy/ads/AdOutcome.h"
#include "economy/ads/IAdsProviderService.h"
#include "platform/Container.h"
#include "platform/Task.h"

#include <functional>
#include <memory>

namespace Code {

class IMainAudioSource;

// Shows one advertisement at a time to whoever asked for it, and quiets the menu's music meanwhile. A network that
// never tells of its end is waited for no longer than the longest ones last.
class AdShows : public IInitializable
{
public:
    using Reward = std::function<void()>;

    void Construct(IAdsProviderService& adsProviderService, IMainAudioSource& mainAudioSource);
    void Initialize() override;

    // The reward is given as soon as it is earned, whoever has left or waits no longer by then.
    Task<AdOutcome> Show(AdType adType, Reward reward = {});

private:
    struct Showing
    {
        bool isRewarded = false;
        TaskSource<AdOutcome> end{};
    };
    void GiveReward();
    void End(AdOutcome outcome);

    IAdsProviderService* _adsProviderService = nullptr;
    IMainAudioSource* _mainAudioSource = nullptr;
    std::shared_ptr<Showing> _showing;
    Reward _reward; // until it is earned
    Subscriptions _callbacks;
};

} // namespace Code
