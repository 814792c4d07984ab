#include "story/widgets/cards/ChangeHeroNameWidget.h"

#include "save/ISlotsService.h"

namespace Code {

void ChangeHeroNameWidget::Construct(
    IGameplayService& gameplayService, ISlotsService& slotsService, IStoryScreen* storyScreen)
{
    _gameplayService = &gameplayService;
    _slotsService = &slotsService;
    if (storyScreen)
        _hold = storyScreen->Hold();
    _presentName = gameplayService.HeroName();
    if (_presentName.isEmpty())
        _presentName = gameplayService.DefaultHeroName();
}

void ChangeHeroNameWidget::saveHeroName(const QString& name)
{
    if (std::exchange(_isNamed, true))
        return;
    if (name != _presentName) {
        _gameplayService->UpdateHeroName(name);
        Forget(_slotsService->SaveHeroNameAsync(_gameplayService->currentStoryId(), name), "ChangeHeroNameWidget");
    }
    _hold = nullptr;
    NamedEvent();
}

} // namespace Code
