#include "story/screen/ChapterOpening.h"

#include "content/IAsyncSpriteCreateService.h"
#include "economy/ISubscriptionsService.h"
#include "platform/LifeOf.h"
#include "platform/Log.h"
#include "story/gameplay/IGameplayService.h"
#include "story/screen/SlideBackgrounds.h"
#include "story/screen/StoryScreenViewModelBinding.h"
#include "story/widgets/choices/ChoicesHintsService.h"

namespace Code {

void ChapterOpening::Construct(IGameplayService& gameplay, const OpenStory& open, SlideBackgrounds& backgrounds,
    IAsyncSpriteCreateService& sprites, IPreviousInfoWidget::Factory* cards, ChoicesHintsService& hints,
    ISubscriptionsService* subscriptions)
{
    _gameplay = &gameplay;
    _open = &open;
    _backgrounds = &backgrounds;
    _sprites = &sprites;
    _cards = cards;
    _hints = &hints;
    _subscriptions = subscriptions;
}

Task<> ChapterOpening::Show(StoryScreenViewModelBinding& screen, Shared<SlideModel> firstSlide)
{
    if (!_cards || _open->FirstSlideText.FullText.isEmpty())
        co_return;
    const auto background = co_await LoadBackground(firstSlide);
    auto& card = _cards->Create(screen, {_open->FirstSlideText, _open->StoryName, background});
    _gameplay->HideLoadingScreen();
    TaskSource<> tapped;
    const auto closing = card.OnClose.Subscribe([tapped] { tapped.Finish(); });
    co_await tapped.GetTask();
    screen.Blackout().SetVisibility(true);
    ElementOf(card).Close();
    Forget(TellOfHints(&screen));
}

// They were there for everybody in the first chapter. The first slide is seen before.
Task<> ChapterOpening::TellOfHints(Ref<StoryScreenViewModelBinding> screen)
{
    if (_open->currentChapter->order != 2 || !_subscriptions || _subscriptions->IsSubscriptionActive())
        co_return;
    co_await WaitUntil([screen] { return !screen || screen->Blackout().Darkness() == 0; }, LifeOf(*this));
    co_await _hints->ShowNoSubscriptionPopup();
}

// The last picture of the chapter before, else where this one begins.
Task<QImage> ChapterOpening::LoadBackground(Shared<SlideModel> firstSlide)
{
    if (const auto previous = _open->PreviousBackground; !previous.isNull())
        co_return previous;
    try {
        co_return co_await _sprites->CreateSpriteFromPath(
            _backgrounds->GetBackgroundLayerImagePath(*firstSlide), AssetsGroups::Story, LifeOf(*this));
    } catch (const std::exception& error) {
        ThrowIfStopped(LifeOf(*this));
        LogFailure("ChapterOpening", error);
    }
    co_return QImage();
}

} // namespace Code
