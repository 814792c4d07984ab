#include "story/widgets/StoryStatsView.h"

#include "content/IAsyncSpriteCreateService.h"
#include "content/IMenuAssetBundlesService.h"
#include "core/AppSettingsConfig.h"
#include "core/ILocalizationManager.h"
#include "save/ISlotsService.h"
#include "story/gameplay/IRelationController.h"
#include "story/model/StatsService.h"

namespace Code {

void StoryStatsView::Construct(IRelationController& relations, ISlotsService& slotsService, StatsService& statsService,
    IAsyncSpriteCreateService& sprites, const AppSettingsConfig& settings, IMenuAssetBundlesService& menuBundles,
    ILocalizationManager& localization, PopupWindowSystem::Factory& popupWindowFactory)
{
    _relationController = &relations;
    _slotsService = &slotsService;
    _statsService = &statsService;
    _spriteCreateService = &sprites;
    _appSettingsConfig = &settings;
    _menuAssetBundlesService = &menuBundles;
    _localizationManager = &localization;
    _popupWindowFactory = &popupWindowFactory;
}

Task<> StoryStatsView::SetStats(int storyId, int chapterId, Shared<ChapterModel> previousChapterModel, bool isStatistic)
{
    const auto models = _statsService->GetStats(storyId);
    if (!models)
        co_return;
    const int previousId = previousChapterModel ? previousChapterModel->id : chapterId;
    std::optional<ChapterRelations> before;
    if (!isStatistic && previousId != chapterId)
        before = co_await _slotsService->LoadRemoteChapterDataById(storyId, previousId);

    const bool isBegun = _relationController->IsChapterContainsRelations(chapterId);
    const int countedIn = isBegun || !isStatistic ? chapterId : previousId;
    std::vector<StoryStat> stats;
    for (const auto& model : *models) {
        const int points = _relationController->GetRelationsWithCharacter(countedIn, model.Character);
        const auto old = before ? before->find(model.Character) : ChapterRelations::iterator();
        const int change = before && old != before->end() ? points - old->second.Points : points;
        stats.push_back({model.GetName(_localizationManager->CurrentLocaleCode()), {}, points, change});
    }
    for (size_t i = 0; i < std::min(_stats.size(), stats.size()); ++i)
        stats[i].icon = _stats[i].icon;
    _stats = std::move(stats);
    _isStatistic = isStatistic;
    emit changed();

    std::vector<Task<>> icons;
    for (size_t i = 0; i < models->size(); ++i)
        icons.push_back(LoadIcon(i, (*models)[i].ImagePath));
    co_await WhenAll(std::move(icons));
}

Task<> StoryStatsView::LoadIcon(size_t place, QString path)
{
    const auto icon = co_await (_appSettingsConfig->ContentDelivery == ContentDelivery::Server
                                    ? _spriteCreateService->CreateSpriteFromPath(path, AssetsGroups::Stats, Life())
                                    : _menuAssetBundlesService->LoadAssetAsync(path));
    if (place >= _stats.size())
        co_return;
    _stats[place].icon = icon;
    emit changed();
}

void StoryStatsView::ShowNamePopup(const QString& statName)
{
    if (_name)
        _name->Close();
    _name = &_popupWindowFactory->Create(statName);
    _name->SetTimer(2);
    _name->Show(true);
}

QVariantList StoryStatsView::Stats() const
{
    QVariantList stats;
    for (const auto& stat : _stats)
        stats << QVariant::fromValue(stat);
    return stats;
}

} // namespace Code
