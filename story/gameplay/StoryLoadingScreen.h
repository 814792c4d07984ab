#pragma once

#include "platform/Progress.h"
#include "platform/Ref.h"
#include "save/IPlayerMemory.h"
#include "story/model/SeasonModel.h"
#include "story/model/StoryModel.h"
#include "ui/loading/LoadingScreen.h"

namespace Code {

class INetworkWarningManager;
class IRequestService;
class SignalBus;
class StoryBanners;

// The screen behind which a story's chapter loads, with its banner, how far it is, and the way out.
class StoryLoadingScreen : public IPlayerMemory
{
public:
    // Without a factory nothing covers the game meanwhile.
    void Construct(StoryBanners& banners, ILocalizationManager& localization, IRequestService& requests,
        INetworkService& network, INetworkWarningManager& networkWarning, SignalBus& signalBus,
        LoadingScreen::Factory* factory);
    void BeginPlayer() override { Hide(); }

    // At once, in place of another one; the banner appears on it as soon as it is there.
    void Show(Shared<StoryModel> story, Shared<ISeasonModel> season);
    void Hide();

    // Takes the progress of one part of the loading, such as from 0.3 to 0.5 of the whole. It moves the screen that is
    // shown now, and no later one.
    Progress Part(float from, float to) const;
    void Fill();
    // Drops the banners from the memory when the menu is left for the story.
    Task<> ClearBanners() const;
    // Until the subscription ends, the player is told when the network goes.
    [[nodiscard]] Subscription WarnWhenOffline();

private:
    StoryBanners* _banners = nullptr;
    ILocalizationManager* _localization = nullptr;
    IRequestService* _requests = nullptr;
    INetworkService* _network = nullptr;
    INetworkWarningManager* _networkWarning = nullptr;
    SignalBus* _signalBus = nullptr;
    LoadingScreen::Factory* _factory = nullptr;
    Ref<LoadingScreen> _screen;
};

} // namespace Code
