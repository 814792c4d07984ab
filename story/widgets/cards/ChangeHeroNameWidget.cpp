/*
 * Takes the hero's name from the player: each typed text goes out fitted as an event, and the
 * first save ends the naming.
 */
#include "story/widgets/cards/ChangeHeroNameWidget.h"

#include "save/IStorySaves.h"
#include "story/gameplay/OpenStory.h"
#include "story/gameplay/StoryHero.h"
#include "story/widgets/cards/HeroNameValidator.h"

namespace Code {

void ChangeHeroNameWidget::Construct(
    StoryHero& hero, const OpenStory& open, IStorySaves& slotsService, IStoryScreen* storyScreen)
{
    _hero = &hero;
    _open = &open;
    _slotsService = &slotsService;
    if (storyScreen)
        _hold = storyScreen->Hold();
    // Fitted like the typed name, so that an untouched long default doesn't count as a change when
    // saving.
    _presentName = HeroNameValidator::Fit(open.HeroName.isEmpty() ? open.DefaultHeroName : open.HeroName);
}

void ChangeHeroNameWidget::type(const QString& typed)
{
    NameTypedEvent(HeroNameValidator::Fit(typed));
}

void ChangeHeroNameWidget::saveHeroName(const QString& typed)
{
    // Later calls do nothing.
    if (std::exchange(_isNamed, true))
        return;
    if (const auto name = HeroNameValidator::Fit(typed); name != _presentName) {
        _hero->UpdateHeroName(name);
        Forget(_slotsService->SaveHeroNameAsync(_open->Slot(), name));
    }
    // The story is let go before listeners hear of the name.
    _hold = nullptr;
    NamedEvent();
}

} // namespace Code
