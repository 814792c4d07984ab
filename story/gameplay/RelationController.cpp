#include "story/gameplay/RelationController.h"

#include "core/ILocalizationManager.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "save/IChapterDataManager.h"
#include "save/SaveError.h"
#include "save/StoriesProgress.h"
#include "server/IAccountService.h"
#include "story/model/StatsService.h"

namespace Code {

void RelationController::Construct(IChapterDataManager& chapterDataManager, StatsService& statsService,
    ILocalizationManager& localization, IAccountService& account)
{
    _chapterDataManager = &chapterDataManager;
    _statsService = &statsService;
    _localization = &localization;
    _account = &account;
}

// A player who has played nothing yet has nothing to load: the last one's points would stay.
void RelationController::Initialize()
{
    _accountChanged = _account->accountIdProperty().Watch([this](const QString&) {
        ++_loads;
        _tables = {};
    });
}

Task<> RelationController::LoadRelationProgress(
    std::vector<StoryProgressModel> progress, Progress sink, std::stop_token stop)
{
    constexpr size_t atOnce = 5;
    const int load = ++_loads;
    std::erase_if(progress, [](const auto& story) { return story.Chapters.empty(); });
    Tables tables;
    std::vector<int> notRead;
    for (size_t from = 0; from < progress.size(); from += atOnce) {
        std::vector<Task<Answer>> reads;
        for (size_t i = from; i < std::min(from + atOnce, progress.size()); ++i)
            reads.push_back(ReadChapterProgress({progress[i].StoryId, progress[i].SaveSlot}));
        const auto answers = co_await WhenAll(std::move(reads));
        for (size_t i = 0; i < answers.size(); ++i) {
            const auto& story = progress[from + i];
            if (answers[i].error) {
                tables.KeepFrom(_tables, story);
                notRead.push_back(story.StoryId);
            } else if (answers[i].progress) {
                tables.Add(*answers[i].progress);
            }
            Report(sink, float(from + i) / float(progress.size()));
            co_await NextFrame(stop);
        }
    }
    if (load != _loads)
        co_return; // a newer load has begun, or another player has come
    _tables = std::move(tables);
    if (!notRead.empty())
        throw RelationsNotRead(std::move(notRead));
}

Task<RelationController::Answer> RelationController::ReadChapterProgress(StorySlot slot)
{
    try {
        co_return Answer{co_await _chapterDataManager->GetRemoteChapterProgress(slot), nullptr};
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        Log::Error(QString("The relations of story %1 could not be read: %2").arg(slot.StoryId).arg(error.what()));
        co_return Answer{std::nullopt, std::current_exception()};
    }
}

void RelationController::Tables::Add(const ChapterProgressData& progress)
{
    if (!relations.try_emplace(progress.ChapterId, progress.RelationData).second)
        Log::Error(
            "The CharactersRelationProgress collection already has a key " + QString::number(progress.ChapterId) + "!");
    if (!lastSlides.try_emplace(progress.ChapterId, progress.LastSavedSlideId).second)
        Log::Error(
            "The LastSavedChapterSlides collection already has a key " + QString::number(progress.ChapterId) + "!");
}

void RelationController::Tables::KeepFrom(const Tables& old, const StoryProgressModel& story)
{
    for (const auto& [chapterId, chapter] : story.Chapters) {
        if (const auto known = old.relations.find(chapterId); known != old.relations.end())
            relations.insert(*known);
        if (const auto known = old.lastSlides.find(chapterId); known != old.lastSlides.end())
            lastSlides.insert(*known);
    }
}

void RelationController::CopyRelationProgress(const Shared<ChapterModel>& current, const Shared<ChapterModel>& previous)
{
    if (!current || !previous || current->id == previous->id)
        return;
    const auto known = _tables.relations.find(previous->id);
    if (known == _tables.relations.end())
        _tables.relations[current->id] = {};
    else
        _tables.relations.try_emplace(current->id, ChapterRelations(known->second));
}

void RelationController::AddChapterRelations(int chapterId, ChapterRelations relations)
{
    _tables.relations.try_emplace(chapterId, std::move(relations));
}

void RelationController::GoOnWith(int chapterId, ChapterRelations relations)
{
    ++_loads;
    _tables.relations[chapterId] = std::move(relations);
}

Task<> RelationController::ApplyRelationOperationToCharacter(StorySlot slot, Shared<ChapterModel> chapterModel,
    int slideId, int characterId, QString charName, int points, RelationOperation operation, bool needSave,
    IChangeStatPopup* storyScreen)
{
    auto& relation = _tables.relations[chapterModel->id]
                         .try_emplace(characterId, CharacterRelationData{characterId, charName, 0})
                         .first.value();
    relation.Points = CalculateResultPoints(slot.StoryId, characterId, relation.Points, operation, points);
    if (storyScreen)
        ShowStatUpdatePopup(slot.StoryId, characterId, points, operation, *storyScreen);
    if (needSave && co_await _chapterDataManager->SaveCurrentChapter(slot, chapterModel, slideId, true) ==
                        ChapterSaveResult::ReadOnElsewhere)
        throw SaveError("the player has read on elsewhere: the changed relation points are void");
    OnRelationOperationApplied();
    ++_revision;
}

int RelationController::CalculateResultPoints(
    int storyId, int characterId, int current, RelationOperation operation, int points) const
{
    if (operation == RelationOperation::Set)
        return points;
    const int result = current + points;
    if (operation != RelationOperation::Sub || result >= 0)
        return result;
    const auto stat = _statsService->GetStatModel(storyId, characterId);
    return stat && stat->IsNotNegative ? 0 : result;
}

void RelationController::ShowStatUpdatePopup(
    int storyId, int characterId, int points, RelationOperation operation, IChangeStatPopup& storyScreen) const
{
    const auto stat = _statsService->GetStatModel(storyId, characterId);
    if (!stat)
        return;
    const auto* sign = operation == RelationOperation::Set || points < 0 ? "" : "+"; // a minus is the number's own
    storyScreen.BuildChangeStatPopup(
        stat->GetName(_localization->CurrentLocaleCode()) + ' ' + sign + QString::number(points), stat->ImagePath);
}

const ChapterRelations* RelationController::GetAllCharactersRelations(int chapterId) const
{
    const auto found = _tables.relations.find(chapterId);
    return found == _tables.relations.end() ? nullptr : &found->second;
}

int RelationController::GetRelationsWithCharacter(int chapterId, int characterId) const
{
    const auto* relations = GetAllCharactersRelations(chapterId);
    if (!relations)
        return 0;
    const auto found = relations->find(characterId);
    return found == relations->end() ? 0 : found->second.Points;
}

int RelationController::GetLastSaveSlideId(int chapterId) const
{
    const auto found = _tables.lastSlides.find(chapterId);
    return found == _tables.lastSlides.end() ? -1 : found->second;
}

} // namespace Code
