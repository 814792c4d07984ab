/*
 * Finds out in which language the open chapter can be read and shows a notice when that isn't the
 * chosen one. Tell compares the two, and FindLanguage picks the source: the translation data for
 * stories in bundles, otherwise what the slides service was told, and after that ChapterLanguages.
 */
#include "story/screen/MissingTranslation.h"

#include "core/ILocalizationManager.h"
#include "platform/LifeOf.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/ChapterLanguages.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/IStoriesServices.h"
#include "story/model/TranslatedChaptersService.h"
#include "story/screen/IStoryScreen.h"

namespace Code {

void MissingTranslation::Construct(const OpenStory& open, TranslatedChaptersService& translations,
    ISlidesDtoService& slides, ChapterLanguages& languages, ChaptersModelsStorage& chapters,
    ILocalizationManager& localization, IStoryScreen& story, MissingLocalizationWidget::Factory& notices)
{
    _open = &open;
    _translations = &translations;
    _slides = &slides;
    _languages = &languages;
    _chapters = &chapters;
    _localization = &localization;
    _story = &story;
    _notices = &notices;
}

Task<> MissingTranslation::Tell()
{
    const auto chosen = _localization->CurrentLocaleCode();
    const auto language = co_await FindLanguage(chosen);
    if (language == chosen)
        co_return;
    // The story stays covered until the notice is destroyed, so no page turns beneath it.
    _story->CoverWhile(_notices->Create(language));
}

Task<QString> MissingTranslation::FindLanguage(QString chosen)
{
    // Russian is also the last resort below, so there is nothing to look up.
    if (chosen == _localization->RuLocaleCode())
        co_return chosen;
    if (_open->ContentDelivery == ContentDelivery::Bundles)
        co_return co_await FindLanguageInBundles(chosen);
    const auto told = _slides->AnsweredIn(_open->currentChapter->ContentId(), chosen);
    // Null means that no answer is known for this chapter and language, and only then is the
    // longer search made.
    if (!told.isNull())
        co_return told;
    co_return co_await _languages->Find(_open->currentChapter->ContentId(), chosen, LifeOf(*this));
}

Task<QString> MissingTranslation::FindLanguageInBundles(QString chosen)
{
    const int storyId = _open->currentStoryId();
    const bool isKnown =
        (co_await _translations->GetTranslatedChaptersDataArray(storyId, _chapters->GetStoryChapters(storyId)))
            .has_value();
    // With "de" chosen, a chapter translated only into English gives "en", and one with neither
    // gives the Russian code. If the data is unknown, the first round returns the chosen language,
    // so no notice appears.
    for (const auto& language : {chosen, QString("en")})
        if (!isKnown || _translations->IsChapterTranslated(storyId, _open->currentChapter->ContentId(), language))
            co_return language;
    co_return _localization->RuLocaleCode();
}

} // namespace Code
