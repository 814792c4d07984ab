/*
 * Keeps hold of one loading screen at a time and moves its progress. Show closes the former screen
 * before it makes the next, and the banner comes later by itself. Part hands out progress that
 * stops short of the end, which leaves the full bar to Fill. Without a factory the reference stays
 * empty, and Hide, Part and Fill pass over it.
 */
#include "story/gameplay/StoryLoadingScreen.h"

#include "core/ILocalizationManager.h"
#include "platform/SignalBus.h"
#include "server/INetworkService.h"
#include "server/INetworkWarningManager.h"
#include "server/IRequestService.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/gameplay/StoryBanners.h"
#include "ui/loading/ProgressStrategies.h"

#include <algorithm>

namespace Code {

void StoryLoadingScreen::Construct(StoryBanners& banners, ILocalizationManager& localization, IRequestService& requests,
    INetworkService& network, INetworkWarningManager& networkWarning, SignalBus& signalBus,
    LoadingScreen::Factory* factory)
{
    _banners = &banners;
    _localization = &localization;
    _requests = &requests;
    _network = &network;
    _networkWarning = &networkWarning;
    _signalBus = &signalBus;
    _factory = factory;
}

void StoryLoadingScreen::Show(Shared<StoryModel> story, Shared<ISeasonModel> season)
{
    if (!_factory)
        return;
    Hide();
    auto& screen = _factory->Create(false);
    screen.SetProgressUpdateStrategy(std::make_unique<PercentageProgressStrategy>(screen.PercentText()));
    screen.SetStatusStrategy(std::make_unique<RandomStatusProgressStrategy>(screen.StatusText(), *_localization));
    screen.LetLeave([this] { _signalBus->Fire(LoadingCalledOffSignal()); });
    screen.MoveWithEach(_requests->AnsweredEvent);
    _screen = &screen;
    Forget(_banners->ShowOn(_screen, std::move(story), std::move(season)));
}

void StoryLoadingScreen::Hide()
{
    if (_screen)
        _screen->Close();
    _screen = nullptr;
}

Progress StoryLoadingScreen::Part(float from, float to) const
{
    // The screen is captured by value, so progress handed out earlier doesn't move to the screen
    // of a later Show.
    const auto move = [screen = _screen](float value) {
        // A part that ends at 1 shows 0.99, while 0.5 stays 0.5.
        constexpr float mostBeforeTheEnd = 0.99F;
        if (screen)
            screen->UpdateProgress(std::min(value, mostBeforeTheEnd));
    };
    return ScaledProgress(move, from, to);
}

void StoryLoadingScreen::Fill()
{
    if (_screen)
        _screen->UpdateProgress(1);
}

Task<> StoryLoadingScreen::ClearBanners() const
{
    return _banners->ClearStorage();
}

Subscription StoryLoadingScreen::WarnWhenOffline()
{
    // The opposite of the mode is passed, so the warning also goes when the network is back. The
    // handler uses this object, so the subscription mustn't outlive it.
    return _network->OnlineModeChanged.Subscribe([this] { _networkWarning->ToggleState(!_network->IsOnlineMode()); });
}

} // namespace Code
