/*
 * Fills the texts on a story's page from its card. Show sets the description and release status at
 * once and emits shown, then SetTranslation works out the translation note, which may arrive later
 * and emits shown again. The pair in _translated remembers for which chapter and language the note
 * was last sought, so showing the same card again starts no second lookup. Depending on how
 * content is delivered, the note comes from counting the story's translated chapters or from
 * asking about the next chapter alone.
 */
#include "menu/description/StoryDetailsView.h"

#include "core/AppSettingsConfig.h"
#include "core/ILocalizationManager.h"
#include "story/model/ChapterLanguages.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/TranslatedChaptersService.h"

namespace Code {

namespace {

const char* StatusKey(StoryStatusEnum status)
{
    switch (status) {
    case StoryStatusEnum::New:
    case StoryStatusEnum::InProgress: return "StatusNovel.InProgress";
    case StoryStatusEnum::Finish: return "StatusNovel.Finish";
    default: // the place of the page's button tells that a story is still to come
        return nullptr;
    }
}

} // namespace

void StoryDetailsView::Construct(ILocalizationManager& localizationManager,
    TranslatedChaptersService& translatedChaptersService, ChapterLanguages& chapterLanguages,
    ChaptersModelsStorage& chaptersModelsStorage, const AppSettingsConfig& appSettingsConfig)
{
    _localizationManager = &localizationManager;
    _translatedChaptersService = &translatedChaptersService;
    _chapterLanguages = &chapterLanguages;
    _chaptersModelsStorage = &chaptersModelsStorage;
    _appSettingsConfig = &appSettingsConfig;
}

void StoryDetailsView::Show(const StoryCardData& card)
{
    _description = card.Description;
    SetStoryStatus(card);
    emit shown();
    SetTranslation(card);
    if (card.StoryUserStatus != StoryUserStatusEnum::Soon && card.CurrentChapter && card.NextChapter)
        Forget(_storyStatsView->SetSavedStats(card.Slot, card.NextChapter, card.CurrentChapter));
}

void StoryDetailsView::SetStoryStatus(const StoryCardData& card)
{
    // A missing status counts as None, for which StatusKey gives null, so the text stays empty.
    const auto status = card.StoryModel->status.value_or(StoryStatusEnum::None);
    const auto* key = StatusKey(status);
    _releaseStatus = key ? _localizationManager->GetLocalizedValueWithoutAsync(key) : QString();
    _isFinished = status == StoryStatusEnum::Finish;
}

void StoryDetailsView::SetTranslation(const StoryCardData& card)
{
    const bool canBeRead = card.NextChapter && card.StoryUserStatus != StoryUserStatusEnum::Soon;
    // A chapter that can't be read counts as 0. Going from (12, "en") to (13, "en") or to (12,
    // "de") starts a new lookup, while (12, "en") again doesn't.
    const std::pair now(canBeRead ? card.NextChapter->ContentId() : 0, _localizationManager->CurrentLocaleCode());
    if (std::exchange(_translated, now) == now)
        return; // it is shown, or on its way
    // The routine is restarted before the return for the original language, so this happens even
    // when no new lookup follows.
    const auto stop = _translating.Restart();
    _translation.clear();
    emit shown();
    const auto& [chapterId, locale] = now;
    if (locale == _localizationManager->RuLocaleCode())
        return; // the original
    // Counting covers the whole story and so needs no readable next chapter; the other lookup
    // does. Both take the locale by value, because they may still be waiting when this method has
    // returned.
    if (_appSettingsConfig->ContentDelivery != ContentDelivery::Server)
        Forget(CountTranslatedChapters(card.StoryModel->id, locale, stop));
    else if (canBeRead)
        Forget(FindLanguage(chapterId, locale, stop));
}

Task<> StoryDetailsView::CountTranslatedChapters(int storyId, QString locale, std::stop_token stop)
{
    const auto translated = co_await _translatedChaptersService->GetTranslatedChaptersData(
        storyId, _chaptersModelsStorage->GetEnabledStoryChapters(storyId), locale);
    // The player may have moved to another chapter or language during the wait; without this check
    // an old answer would overwrite the newer note.
    ThrowIfStopped(stop);
    const size_t count = translated ? translated->TranslatedChapters.size() : 0;
    const auto text = [this](const char* key) { return _localizationManager->GetLocalizedValueWithoutAsync(key); };
    // One translated chapter gives "1" and the word for chapter, five give "1 - 5" and the same
    // word. A null answer counts as none.
    _translation = count == 0 ? text("StatusNovel.NoTranslate")
                              : QString(count == 1 ? "%1 %2" : "1 - %1 %2").arg(count).arg(text("ChapterLowerCase"));
    emit shown();
}

// Where content comes as single files, nobody knows how many chapters are translated. But the player learns whether the
// next one is before paying for it.
Task<> StoryDetailsView::FindLanguage(int chapterId, QString locale, std::stop_token stop)
{
    // A match leaves the note empty, as SetTranslation cleared it; any other language found means
    // the next chapter isn't translated.
    if (co_await _chapterLanguages->Find(chapterId, locale, stop) == locale)
        co_return;
    _translation = _localizationManager->GetLocalizedValueWithoutAsync("StatusNovel.NoTranslate");
    emit shown();
}

} // namespace Code
