/*
 * Brings the texts of the open story into the language chosen now. TakeTitles sets the story's
 * name, its locale and the card of the first slide. Translate works on a story that is already
 * shown: first the slides, then the hero's default name, which may be read from them, then the
 * chapters, the card that names one of them, and the items. It holds on to the story it began
 * with, and its token is checked after the waits, so that a stopped run doesn't go on writing.
 */
#include "story/gameplay/StoryTranslation.h"

#include "core/ILocalizationManager.h"
#include "platform/SettledWithin.h"
#include "story/gameplay/LoadedStories.h"
#include "story/gameplay/StoryHero.h"
#include "story/gameplay/StoryModelsLoader.h"
#include "story/model/ChapterPlaceText.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/IChaptersServices.h"
#include "story/model/ISlidesServices.h"
#include "story/model/StoriesModelsStorage.h"
#include "story/model/StoryName.h"

namespace Code {

void StoryTranslation::Construct(OpenStory& open, const LoadedStories& loaded, const StoryHero& hero,
    StoryModelsLoader& modelsLoader, IChaptersModelService& chapters, ISlidesModelService& slides,
    StoriesModelsStorage& stories, const AppSettingsConfig& settings, ILocalizationManager& localization)
{
    _open = &open;
    _loaded = &loaded;
    _hero = &hero;
    _modelsLoader = &modelsLoader;
    _chapters = &chapters;
    _slides = &slides;
    _stories = &stories;
    _settings = &settings;
    _localization = &localization;
}

Task<> StoryTranslation::TakeTitles(std::stop_token token)
{
    constexpr Seconds patience = 5s; // the story can be read without
    const auto whole = _stories->GetWhole(_open->currentStoryModel, token);
    // Neither a failure nor a slow answer gets in the way: after five seconds at most, the titles
    // are taken from the model that is already open.
    co_await SettledWithin(patience, whole, token);
    if (whole.IsDone() && !whole.IsFailed())
        _open->currentStoryModel = whole.Result();
    _open->Locale = _localization->CurrentLocaleCode();
    _open->StoryName = StoryName(*_open->currentStoryModel, _open->Locale);
    _open->currentChapterId = _open->currentChapter->id;
    _open->FirstSlideText = co_await Within(CreateFirstSlideText(*_open), token);
}

Task<FirstSlideText> StoryTranslation::CreateFirstSlideText(const OpenStory& open) const
{
    // Chapter and story are held here, since both can be replaced in the open story while the
    // pattern is awaited.
    const auto chapter = open.currentChapter;
    const auto story = open.currentStoryModel;
    FirstSlideText card;
    std::tie(card.SeasonOrder, card.ChapterOrder) = PlaceOf(*chapter);
    // The card's name for the chapter comes first; without a card the name stays empty and the
    // chapter's own is used.
    if (story->CardConfig)
        card.ChapterName = story->CardConfig->GetChapterName(chapter->ContentId(), _localization->CurrentLocaleCode());
    if (card.ChapterName.isEmpty()) // also of one that has come out after the card
        card.ChapterName = chapter->name;
    const auto pattern = co_await _localization->GetLocalizedInterfaceValue(ChapterPlaceKey);
    card.FullText = ChapterPlaceText(pattern, *chapter) + '\n' + card.ChapterName;
    co_return card;
}

Task<> StoryTranslation::Translate()
{
    const auto story = _loaded->Shown();
    // Holds the list that is open now, so the new texts go into it even if the open story gets
    // another one during the wait.
    const auto slides = _open->slides;
    const StoryContent content{_open->currentStoryId(), _open->currentChapter->ContentId(), _open->ContentDelivery,
        _localization->CurrentLocaleCode(), story->Translating.Restart()};
    // Asked for before the slides, so that the two can load side by side; the answer is taken
    // further down.
    const auto chapters =
        _chapters->GetChaptersModels(content.storyId, content.locale, _settings->ContentDelivery, content.token);
    // Bundles bring every language with them.
    const auto translated = content.delivery == ContentDelivery::Server
                                ? co_await _slides->GetSlidesModels(content, 0, -1, {}, false)
                                : nullptr;
    ThrowIfStopped(content.token);
    // For bundles this is null, and neither the slides nor the locale noted for them change.
    if (translated) {
        TakeTexts(*slides, *translated);
        story->Known().Locale = content.locale;
    }
    // Has to follow TakeTexts: with server delivery the name is read straight from the slides.
    _hero->FindDefaultName(story->Known());
    // Without an answer the chapters stay as they are. This comes before the card, which may take
    // its name from the current chapter.
    if (const auto known = co_await Within(chapters, content.token))
        TakeChapters(story->Known(), *known);
    const auto card = co_await Within(CreateFirstSlideText(story->Known()), content.token);
    story->Known().FirstSlideText = card;
    // Not awaited, as nothing below needs the names of the points.
    Forget(TranslatePoints(story, content));
    co_await _modelsLoader->LoadItems(story, content);
}

// Reads the stories anew: the names of the points stand there.
Task<> StoryTranslation::TranslatePoints(std::shared_ptr<LoadedStory> story, StoryContent content)
{
    co_await _stories->FillStoriesModels(nullptr, {}, content.token);
    ThrowIfStopped(content.token);
    // If the story isn't among those read anew, the model in use stays.
    if (const auto translated = _stories->GetStoryModelById(content.storyId))
        story->Known().currentStoryModel = translated;
}

// The same ones in another language.
void StoryTranslation::TakeChapters(OpenStory& open, const Chapters& chapters)
{
    // A place takes the new chapter only if both content id and order agree; otherwise it keeps
    // the old one, and an empty place stays empty. The place's own id is handed to KnownAs,
    // because it can differ from the content id by which the chapter was found.
    for (auto* const place : {&open.previousChapter, &open.currentChapter, &open.nextChapter})
        if (const auto same = *place ? FindChapter(chapters, &ChapterModel::id, (*place)->ContentId()) : nullptr;
            same && same->order == (*place)->order)
            *place = KnownAs((*place)->id, same);
    open.chapters = chapters;
}

} // namespace Code
