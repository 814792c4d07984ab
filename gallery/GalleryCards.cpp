#include "gallery/GalleryCards.h"

#include "content/IAsyncSpriteCreateService.h"
#include "story/gameplay/IRelationController.h"
#include "story/model/StatsService.h"

namespace Code {

void GalleryCards::Construct(IGameplayService& gameplay, IAsyncSpriteCreateService& asyncSpriteCreateService,
    IRelationController& relations, StatsService& stats, IPreviousInfoWidget::Factory& titles,
    IChangeHeroNameWidget::Factory& names, IInGameStoryStatsWidget::Factory& meters)
{
    _gameplay = &gameplay;
    _sprites = &asyncSpriteCreateService;
    _relations = &relations;
    _stats = &stats;
    _titles = &titles;
    _names = &names;
    _meters = &meters;
}

Task<> GalleryCards::ShowTitleCard()
{
    const auto path = _gameplay->slides()->front()->backgroundPath;
    const auto background = co_await Within(_sprites->CreateSpriteFromPath(path, AssetsGroups::Story), Life());
    auto& card = _titles->Create(*_place, {_gameplay->FirstSlideText(), _gameplay->StoryName(), background});
    _subscriptions += card.OnClose.Subscribe([this] { Close(); });
}

Task<> GalleryCards::ShowHeroName()
{
    co_await ShowSlide();
    auto& name = _names->Create(*_placeForAnswers);
    _subscriptions += name.NameTypedEvent.Subscribe([this](const QString& typed) {
        _speaker = typed;
        emit changed();
    });
    _subscriptions += name.NamedEvent.Subscribe([this] { Close(); });
}

Task<> GalleryCards::ShowStats()
{
    const int storyId = _gameplay->currentStoryId();
    int points = -1;
    for (const auto& stat : *_stats->GetStats(storyId))
        co_await Within(_relations->ApplyRelationOperationToCharacter(storyId, 1, _gameplay->currentChapter(), 0,
                            stat.Character, {}, points += 4, RelationOperation::Set, false, nullptr),
            Life());
    co_await ShowSlide();
    _text.clear();
    emit changed();
    auto& meters = _meters->Create(*_place);
    _subscriptions += ElementOf(meters).OnCloseEvent.Subscribe([this] { Close(); });
    co_await Within(meters.Init(), Life());
}

Task<> GalleryCards::ShowSlide()
{
    const auto slide = *std::ranges::find_if(*_gameplay->slides(), [](const auto& one) { return one->can_rename; });
    _background = co_await Within(_sprites->CreateSpriteFromPath(slide->backgroundPath, AssetsGroups::Story), Life());
    _speaker = slide->speaker_name.isEmpty() ? slide->character.name : slide->speaker_name;
    _text = slide->text;
    emit changed();
    co_await Within(_stage->BuildActor({.Slide = slide}, false), Life());
}

} // namespace Code
