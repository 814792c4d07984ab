#include "story/screen/MissingTranslation.h"

#include "core/ILocalizationManager.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/IStoriesServices.h"
#include "story/model/SlideDto.h"
#include "story/model/SlideModel.h"
#include "story/model/TranslatedChaptersService.h"
#include "story/screen/IStoryScreen.h"

namespace Code {

void MissingTranslation::Construct(const OpenStory& open, TranslatedChaptersService& translations,
    ISlidesDtoService& slides, ChaptersModelsStorage& chapters, ILocalizationManager& localization, IStoryScreen& story,
    MissingLocalizationWidget::Factory& notices)
{
    _open = &open;
    _translations = &translations;
    _slides = &slides;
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
    _story->CoverWhile(_notices->Create(language));
}

Task<QString> MissingTranslation::FindLanguage(QString chosen)
{
    if (chosen == _localization->RuLocaleCode())
        co_return chosen;
    if (_open->ContentDelivery == ContentDelivery::Bundles)
        co_return co_await FindLanguageInBundles(chosen);
    const auto told = _slides->AnsweredIn(_open->currentChapterId, chosen);
    if (!told.isNull())
        co_return told;
    co_return co_await IsRussian() ? _localization->RuLocaleCode() : chosen;
}

Task<QString> MissingTranslation::FindLanguageInBundles(QString chosen)
{
    const int storyId = _open->currentStoryId();
    const bool isKnown = (co_await _translations->GetTranslatedChaptersDataArray(
                              storyId, _chapters->GetStoryChapters(storyId)))
                             .has_value();
    for (const auto& language : {chosen, QString("en")})
        if (!isKnown || _translations->IsChapterTranslated(storyId, _open->currentChapterId, language))
            co_return language;
    co_return _localization->RuLocaleCode();
}

// The server doesn't say in which language it answers: its texts do.
Task<bool> MissingTranslation::IsRussian()
{
    const auto shown = _open->slides;
    const auto russian = co_await _slides->GetSlidesDto(_open->currentChapterId, "ru", Life());
    std::map<int, QString> texts;
    for (const auto& slide : russian ? *russian : std::vector<SlideDto>())
        texts.try_emplace(slide.id, slide.text);
    co_return !texts.empty() && std::ranges::all_of(*shown, [&](const auto& slide) {
        return !slide || slide->text == texts[slide->id];
    });
}

} // namespace Code
