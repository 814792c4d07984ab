/*
 * Stages single moments of a story on a gallery screen with the widgets that the story itself
 * uses. Most of them go through ShowSlide, which picks the first fitting slide, loads its
 * background and builds its actor; the widget is then created on top. The title card alone does
 * without it and takes just the first slide's background. Waits for loading and building are bound
 * to the screen's Life(), and closing or answering the shown piece closes the screen.
 */
#include "gallery/GalleryCards.h"

#include "content/IAsyncSpriteCreateService.h"
#include "gallery/GalleryStoryScreen.h"
#include "story/gameplay/ChoicesService.h"
#include "story/gameplay/IRelationController.h"
#include "story/model/StatsService.h"
#include "story/screen/SlideTexts.h"

namespace Code {

void GalleryCards::Construct(const OpenStory& open, IAsyncSpriteCreateService& asyncSpriteCreateService,
    IRelationController& relations, StatsService& stats, IPreviousInfoWidget::Factory& titles,
    IChangeHeroNameWidget::Factory& names, IInGameStoryStatsWidget::Factory& meters, IReplicaWidget::Factory& lines,
    IItemsChooseWidget::Factory& items, ChoicesService& choices, SlideTexts& texts, GalleryStoryScreen& story)
{
    _open = &open;
    _sprites = &asyncSpriteCreateService;
    _relations = &relations;
    _stats = &stats;
    _titles = &titles;
    _names = &names;
    _meters = &meters;
    _lines = &lines;
    _items = &items;
    _choices = &choices;
    _texts = &texts;
    _story = &story;
}

Task<> GalleryCards::ShowChoices()
{
    const auto slide = co_await ShowSlide([](const SlideModel& one) {
        // A choice without a price counts as 0, so the slide needs at least one paid choice.
        return std::ranges::any_of(one.choices, [](const auto& choice) { return choice.price.value_or(0) > 0; });
    });
    // Only "right" puts the line on the right; every other position falls to the left.
    _lines->Create(*_place, {.Model = _texts->CreateReplicaModel(*slide),
                                .Slide = slide,
                                .ValidChoices = _choices->GetValidChoices(*slide).value_or(std::vector<ChoiceModel>()),
                                .Side = slide->character.pos == "right" ? ActorSide::Right : ActorSide::Left,
                                .FontSize = 45,
                                .VerticalPosition = -18});
}

Task<> GalleryCards::ShowItems()
{
    const auto slide = co_await ShowSlide([](const SlideModel& one) { return one.HasItemsChoices(); });
    auto& items = _items->Create(*_place, slide);
    co_await Within(items.Prepare(), Life());
    items.Show();
}

Task<> GalleryCards::ShowTitleCard()
{
    // The story must have at least one slide, as front() is used unchecked.
    const auto path = _open->slides->front()->backgroundPath;
    const auto background = co_await Within(_sprites->CreateSpriteFromPath(path, AssetsGroups::Story), Life());
    auto& card = _titles->Create(*_place, {_open->FirstSlideText, _open->StoryName, background});
    _subscriptions += card.OnClose.Subscribe([this] { Close(); });
}

Task<> GalleryCards::ShowHeroName()
{
    co_await ShowSlideWithName();
    auto& name = _names->Create(*_placeForAnswers);
    // Each event puts the typed name in the speaker's place while the widget stays open.
    _subscriptions += name.NameTypedEvent.Subscribe([this](const QString& typed) {
        _speaker = typed;
        emit changed();
    });
    _subscriptions += name.NamedEvent.Subscribe([this] { Close(); });
}

Task<> GalleryCards::ShowStats()
{
    const int storyId = _open->currentStoryId();
    // Starting at -1 and adding 4 before each use gives the characters 3, 7, 11 points and so on,
    // all set before the meters are created.
    int points = -1;
    for (const auto& stat : *_stats->GetStats(storyId))
        co_await Within(_relations->ApplyRelationOperationToCharacter({storyId, 1}, _open->currentChapter, 0,
                            stat.Character, {}, points += 4, RelationOperation::Set, false, nullptr),
            Life());
    co_await ShowSlideWithName();
    // The slide's text is dropped again, and only the speaker stays beside the meters.
    _text.clear();
    emit changed();
    auto& meters = _meters->Create(*_place);
    _subscriptions += ElementOf(meters).OnCloseEvent.Subscribe([this] { Close(); });
    co_await Within(meters.Init(), Life());
}

Task<> GalleryCards::ShowSlideWithName()
{
    const auto slide = co_await ShowSlide([](const SlideModel& one) { return one.can_rename; });
    _speaker = slide->speaker_name.isEmpty() ? slide->character.name : slide->speaker_name;
    _text = slide->text;
    emit changed();
}

Task<Shared<SlideModel>> GalleryCards::ShowSlide(std::function<bool(const SlideModel&)> isWanted)
{
    _story->Use(*_blackout, *_loading);
    _subscriptions += _story->Answered.Subscribe([this] { Close(); });
    // The story must hold a fitting slide, since the result is dereferenced at once.
    const auto slide = *std::ranges::find_if(*_open->slides, [&](const auto& one) { return isWanted(*one); });
    _background = co_await Within(_sprites->CreateSpriteFromPath(slide->backgroundPath, AssetsGroups::Story), Life());
    emit changed();
    // An id of 0 means that nobody stands on the slide, so no actor is built.
    if (slide->character.id != 0)
        co_await Within(_stage->BuildActor({.Slide = slide}, false), Life());
    co_return slide;
}

} // namespace Code
