#pragma once

#include "economy/ads/AdOutcome.h"
#include "economy/ads/IAdsProviderService.h"
#include "platform/Container.h"
#include "platform/Task.h"

#include <optional>

namespace Code {

class IMainAudioSource;

// Shows one advertisement at a time to whoever asked for it, and quiets the menu's music meanwhile.
class AdShows : public IInitializable
{
public:
    using Reward = std::function<Task<>()>;

    void Construct(IAdsProviderService& adsProviderService, IMainAudioSource& mainAudioSource);
    void Initialize() override;

    // The reward is given as soon as it is earned, whoever has left by then, and awaited once the player is back.
    Task<AdOutcome> Show(AdType adType, Reward reward = {});

private:
    struct Showing
    {
        Reward reward;
        std::optional<Task<>> rewarding{};
        TaskSource<AdOutcome> end{};
    };
    void End(AdOutcome outcome);

    IAdsProviderService* _adsProviderService = nullptr;
    IMainAudioSource* _mainAudioSource = nullptr;
    std::shared_ptr<Showing> _showing;
    Subscriptions _callbacks;
};

} // namespace Code
