/*
 * Shows short texts as popups over the story. Begin makes one popup controller in the screen's
 * place for notices and subscribes to the events that bring texts; Show takes texts from direct
 * callers too. Both ways lead through ReplaceHeroName to BuildPopup. Construct must come before
 * Begin, and Begin before Show, which uses the controller made there.
 */
#include "story/screen/StoryNotices.h"

#include "economy/promotions/IGoldRushService.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/gameplay/ChoicesService.h"
#include "story/menu_bar/IStoryWardrobe.h"
#include "story/screen/SlideTexts.h"
#include "story/screen/StoryScreenViewModelBinding.h"

namespace Code {

void StoryNotices::Construct(const SlideTexts& texts, ChapterSteps& steps, const ChoicesService& choices,
    const IStoryWardrobe& wardrobe, IPopupController::Factory& notices, IGoldRushService* goldRush)
{
    _texts = &texts;
    _steps = &steps;
    _choices = &choices;
    _wardrobe = &wardrobe;
    _notices = &notices;
    _goldRush = goldRush;
}

void StoryNotices::Begin(StoryScreenViewModelBinding& screen)
{
    _shown = &_notices->Create(screen.RootForNotices());
    _subscriptions += _steps->StatChanged.Subscribe(
        [this](const QString& text, const QString& icon) { _shown->BuildPopup(_texts->ReplaceHeroName(text), icon); });
    const auto show = [this](const QString& text) { Show(text); };
    _subscriptions += _steps->Noticed.Subscribe(show);
    // The gold rush service may be null; its notices are then left out, here and in
    // TellOfGoldRush.
    if (_goldRush)
        _subscriptions += _goldRush->CreateMessagePopupEvent.Subscribe(show);
}

void StoryNotices::Show(const QString& text)
{
    // An empty text makes no popup. Changed points don't pass through this check.
    if (!text.isEmpty())
        _shown->BuildPopup(_texts->ReplaceHeroName(text), {});
}

void StoryNotices::TellOfGoldRush(const SlideModel& slide)
{
    if (_goldRush && (_choices->AsksForDonuts(slide) || _wardrobe->AsksForDonuts(slide)))
        Forget(_goldRush->CheckGoldenRushStatusAndCreateMessagePopup());
}

} // namespace Code
