#include "story/widgets/cards/ChangeHeroNameWidget.h"

#include "save/ISlotsService.h"
#include "story/gameplay/IGameplayService.h"
#include "story/widgets/cards/HeroNameValidator.h"

namespace Code {

void ChangeHeroNameWidget::Construct(
    IGameplayService& gameplayService, const OpenStory& open, ISlotsService& slotsService, IStoryScreen* storyScreen)
{
    _gameplayService = &gameplayService;
    _open = &open;
    _slotsService = &slotsService;
    if (storyScreen)
        _hold = storyScreen->Hold();
    _presentName = HeroNameValidator::Fit(open.HeroName.isEmpty() ? open.DefaultHeroName : open.HeroName);
}

void ChangeHeroNameWidget::type(const QString& typed)
{
    NameTypedEvent(HeroNameValidator::Fit(typed));
}

void ChangeHeroNameWidget::saveHeroName(const QString& typed)
{
    if (std::exchange(_isNamed, true))
        return;
    if (const auto name = HeroNameValidator::Fit(typed); name != _presentName) {
        _gameplayService->UpdateHeroName(name);
        Forget(_slotsService->SaveHeroNameAsync(_open->Slot(), name));
    }
    _hold = nullptr;
    NamedEvent();
}

} // namespace Code
