#include "story/screen/MissingTranslation.h"

#include "core/ILocalizationManager.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/TranslatedChaptersService.h"
#include "story/screen/IStoryScreen.h"

namespace Code {

void MissingTranslation::Construct(const OpenStory& open, TranslatedChaptersService& translations,
    ChaptersModelsStorage& chapters, ILocalizationManager& localization, IStoryScreen& story,
    MissingLocalizationWidget::Factory& notices)
{
    _open = &open;
    _translations = &translations;
    _chapters = &chapters;
    _localization = &localization;
    _story = &story;
    _notices = &notices;
}

Task<> MissingTranslation::Tell()
{
    const auto locale = _localization->CurrentLocaleCode();
    // Of single files nobody knows in which languages the server has them.
    if (locale == _localization->RuLocaleCode() || _open->ContentDelivery != ContentDelivery::Bundles)
        co_return;
    const int storyId = _open->currentStoryId();
    const auto known =
        co_await _translations->GetTranslatedChaptersDataArray(storyId, _chapters->GetStoryChapters(storyId));
    if (!known || _translations->IsChapterTranslated(storyId, _open->currentChapterId, locale))
        co_return;
    _story->HoldWhile(_notices->Create());
}

} // namespace Code
