#include "menu/description/StoryDetailsView.h"

#include "core/AppSettingsConfig.h"
#include "core/ILocalizationManager.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/TranslatedChaptersService.h"

namespace Code {

namespace {

const char* StatusKey(StoryStatusEnum status)
{
    switch (status) {
    case StoryStatusEnum::New:
    case StoryStatusEnum::InProgress:
        return "StatusNovel.InProgress";
    case StoryStatusEnum::Finish:
        return "StatusNovel.Finish";
    default: // of one that is still to come the button's place tells
        return nullptr;
    }
}

} // namespace

void StoryDetailsView::Construct(ILocalizationManager& localizationManager,
    TranslatedChaptersService& translatedChaptersService, ChaptersModelsStorage& chaptersModelsStorage,
    const AppSettingsConfig& appSettingsConfig)
{
    _localizationManager = &localizationManager;
    _translatedChaptersService = &translatedChaptersService;
    _chaptersModelsStorage = &chaptersModelsStorage;
    _appSettingsConfig = &appSettingsConfig;
}

void StoryDetailsView::Show(const StoryCardData& card)
{
    _description = card.Description;
    SetStoryStatus(card);
    emit shown();
    const int storyId = card.StoryModel->id;
    Forget(SetTranslatedChapters(storyId));
    if (card.StoryUserStatus != StoryUserStatusEnum::Soon && card.CurrentChapter && card.NextChapter)
        Forget(_storyStatsView->SetSavedStats(card.Slot, card.NextChapter->id, card.CurrentChapter));
}

void StoryDetailsView::SetStoryStatus(const StoryCardData& card)
{
    const auto status = card.StoryModel->status.value_or(StoryStatusEnum::None);
    const auto* key = StatusKey(status);
    _releaseStatus = key ? _localizationManager->GetLocalizedValueWithoutAsync(key) : QString();
    _isFinished = status == StoryStatusEnum::Finish;
}

Task<> StoryDetailsView::SetTranslatedChapters(int storyId)
{
    _translation.clear();
    if (_localizationManager->CurrentLocaleCode() == _localizationManager->RuLocaleCode())
        co_return emit shown(); // the original
    const auto translated = co_await _translatedChaptersService->GetTranslatedChaptersData(
        storyId, _chaptersModelsStorage->GetEnabledStoryChapters(storyId), _localizationManager->CurrentLocaleCode());
    const size_t count = translated ? translated->TranslatedChapters.size() : 0;
    if (count > 0)
        _translation = QString(count == 1 ? "%1 %2" : "1 - %1 %2")
                           .arg(count)
                           .arg(_localizationManager->GetLocalizedValueWithoutAsync("ChapterLowerCase"));
    else if (_appSettingsConfig->ContentDelivery != ContentDelivery::Server)
        _translation = _localizationManager->GetLocalizedValueWithoutAsync("StatusNovel.NoTranslate");
    emit shown();
}

} // namespace Code
