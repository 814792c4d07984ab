/*
 * Fills the row of meters with names, points, changes and icons. SetStats and SetSavedStats decide
 * which chapter's relations count, and both pass them to Show, which replaces the row at once and
 * then loads the icons side by side. Calls may overlap, so Show numbers itself and only the newest
 * may write the row. Names and icons that arrive later find their meter by its place, so the row
 * has to keep the order of the stat models.
 */
#include "story/widgets/StoryStatsView.h"

#include "core/ILocalizationManager.h"
#include "platform/FrameLoop.h"
#include "save/ISlotChapters.h"
#include "story/SpecialCharReplaceService.h"
#include "story/gameplay/IRelationController.h"
#include "story/model/SavedHeroNames.h"
#include "story/model/StatIcons.h"
#include "story/model/StatsService.h"

namespace Code {

// Keeps only addresses, so everything passed here must outlive the view.
void StoryStatsView::Construct(IRelationController& relations, ISlotChapters& slotsService, StatsService& statsService,
    const StatIcons& icons, ILocalizationManager& localization, const SpecialCharReplaceService& openHero,
    const SavedHeroNames& savedHeroes, PopupWindowSystem::Factory& popupWindowFactory)
{
    _relationController = &relations;
    _slotsService = &slotsService;
    _statsService = &statsService;
    _icons = &icons;
    _localizationManager = &localization;
    _openHero = &openHero;
    _savedHeroes = &savedHeroes;
    _popupWindowFactory = &popupWindowFactory;
}

Task<> StoryStatsView::SetStats(
    StorySlot slot, int chapterId, Shared<ChapterModel> previousChapterModel, bool isStatistic)
{
    // Without a previous chapter this is the chapter itself, which also rules out the remote load
    // below.
    const int previousId = previousChapterModel ? previousChapterModel->id : chapterId;
    ChapterRelations before;
    // The PartBegan relations come first, then those saved for the previous chapter. With neither,
    // or for a statistic, this stays empty and a meter's change equals its points.
    if (const auto began = _slotsService->GetChapterPlace(slot, chapterId).PartBegan; began && !isStatistic)
        before = *began;
    else if (!isStatistic && previousId != chapterId)
        before = (co_await _slotsService->LoadRemoteChapterDataById(slot, previousId)).value_or(before);
    const bool isBegun = _relationController->IsChapterContainsRelations(chapterId);
    // Only a statistic falls back on the previous chapter. The view of gains and losses keeps to
    // its own chapter, even if that has no relations yet.
    const auto* now = _relationController->GetAllCharactersRelations(isBegun || !isStatistic ? chapterId : previousId);
    _isStatistic = isStatistic;
    co_await Show(slot.StoryId, now ? *now : ChapterRelations(), before);
}

Task<> StoryStatsView::SetSavedStats(
    StorySlot slot, Shared<ChapterModel> chapter, Shared<ChapterModel> previousChapterModel)
{
    const auto newer = _reading.Restart();
    // Another slot drops the known name, or the last hero would appear in the new story's meters.
    if (std::exchange(_saved, slot) != slot)
        _savedHero.clear();
    // Not awaited, as the points needn't wait for the name; it is put into the row when found.
    Forget(NameSavedHero(slot, chapter, newer));
    // A row that is already there stays until the new points replace it.
    if (_stats.empty()) {
        _isRead = false;
        Forget(Show(slot.StoryId, {}, {})); // the meters have their room before their points are known
    }
    const auto isBegun = [&](int id) { return _slotsService->HasRegisteredChapter(slot, id); };
    // The previous chapter stands in only if there is one and this one isn't registered. If the
    // chosen one isn't registered either, nothing is loaded and the meters show 0.
    const int savedId = previousChapterModel && !isBegun(chapter->id) ? previousChapterModel->id : chapter->id;
    ChapterRelations saved;
    if (isBegun(savedId))
        saved = (co_await Within(_slotsService->LoadRemoteChapterDataById(slot, savedId), newer)).value_or(saved);
    // Set before Show, whose changed() then tells of it as well.
    _isRead = true;
    co_await Show(slot.StoryId, saved, {});
}

Task<> StoryStatsView::Show(int storyId, ChapterRelations now, ChapterRelations before)
{
    // Taken before the wait: if another Show begins while the models load, the numbers differ and
    // this call leaves the row alone.
    const int shown = ++_shown;
    const auto models = co_await _statsService->LoadStats(storyId, Life());
    if (!models || shown != _shown)
        co_return;
    const auto pointsIn = [](const ChapterRelations& relations, int character) {
        const auto found = relations.find(character);
        return found == relations.end() ? 0 : found->second.Points;
    };
    std::vector<StoryStat> stats;
    for (const auto& model : *models) {
        const int points = pointsIn(now, model.Character);
        // With 7 points now and 4 before, the change is 3. A character missing from the relations
        // counts as 0, so 7 with no entry before gives a change of 7.
        stats.push_back({NameOf(model), {}, points, points - pointsIn(before, model.Character)});
    }
    // Old icons stay in their places until the new ones load, so the row doesn't go blank; places
    // beyond the old row start with a null icon.
    for (size_t i = 0; i < std::min(_stats.size(), stats.size()); ++i)
        stats[i].icon = _stats[i].icon;
    _stats = std::move(stats);
    emit changed();

    std::vector<Task<>> icons;
    for (size_t i = 0; i < models->size(); ++i)
        icons.push_back(LoadIcon(i, (*models)[i]));
    co_await WhenAll(std::move(icons));
}

QString StoryStatsView::NameOf(const StatModel& stat) const
{
    const auto name = stat.GetName(_localizationManager->CurrentLocaleCode());
    // The trim takes off the space that a still empty hero name can leave at either end.
    return _saved ? SpecialCharReplaceService::ReplaceOnHeroName(name, _savedHero).trimmed()
                  : _openHero->ReplaceOnHeroName(name);
}

// Only some stories call a meter after her.
Task<> StoryStatsView::NameSavedHero(StorySlot slot, Shared<ChapterModel> chapter, std::stop_token newer)
{
    const auto models = co_await _statsService->LoadStats(slot.StoryId, newer);
    const auto isNamedAfterHer = [this](const StatModel& stat) {
        return stat.GetName(_localizationManager->CurrentLocaleCode()).contains("&&");
    };
    // The hero is looked up only if some meter's name holds the "&&" mark.
    if (!models || std::ranges::none_of(*models, isNamedAfterHer))
        co_return;
    _savedHero = co_await _savedHeroes->Find(slot, chapter, newer);
    // The row may still be empty or shorter here. A Show that fills it later takes the found name
    // through NameOf.
    for (size_t i = 0; i < std::min(_stats.size(), models->size()); ++i)
        _stats[i].name = NameOf((*models)[i]);
    emit changed();
}

Task<> StoryStatsView::LoadIcon(size_t place, StatModel stat)
{
    const auto icon = co_await _icons->Load(stat, Life());
    // The row may have been replaced by a shorter one during the load.
    if (place >= _stats.size())
        co_return;
    _stats[place].icon = icon;
    emit changed();
    // Goes on in a task of its own, so that Show can end without this icon.
    if (!_icons->IsThere(stat))
        Forget(LoadLateIcon(place, std::move(stat)));
}

// Nobody waits for this, as the network may be away for long.
Task<> StoryStatsView::LoadLateIcon(size_t place, StatModel stat)
{
    // The reference holds during the wait, as the stat lives in this coroutine's frame.
    co_await WaitUntil([this, &stat] { return _icons->IsThere(stat); });
    co_await LoadIcon(place, std::move(stat));
}

// Closes the notice before it, so that two names don't stand there together.
void StoryStatsView::ShowNamePopup(const QString& statName)
{
    if (_name)
        _name->Close();
    _name = &_popupWindowFactory->Create(statName);
    _name->SetTimer(2);
    _name->Show(true);
}

// Builds a new list on each read, so the template sees later names and icons only by reading again
// after changed().
QVariantList StoryStatsView::Stats() const
{
    QVariantList stats;
    for (const auto& stat : _stats)
        stats << QVariant::fromValue(stat);
    return stats;
}

} // namespace Code
