/*
 * Keeps relation points and last slides in one table for each save slot, and answers questions
 * about them from memory. Both load methods read the saves through LoadChapterProgress; a read
 * that outlasts the patience is left to TakeLate, which adds its table when it arrives. _loads
 * numbers the state that a load began in: once it has changed, older answers may no longer touch
 * the tables. _slots says which slot of a story counts when only a chapter id is given. TakeLate
 * and the methods that change points raise _revision.
 */
#include "story/gameplay/RelationController.h"

#include "core/ILocalizationManager.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/SettledInTurn.h"
#include "save/IChapterDataManager.h"
#include "save/SaveError.h"
#include "save/StoriesProgress.h"
#include "server/IAccountService.h"
#include "story/model/StatsService.h"

namespace Code {

namespace {

constexpr Seconds PatienceWithOthers = 8s; // after the last answer

}

void RelationController::Construct(IChapterDataManager& chapterDataManager, StatsService& statsService,
    ILocalizationManager& localization, IAccountService& account)
{
    _chapterDataManager = &chapterDataManager;
    _statsService = &statsService;
    _localization = &localization;
    _account = &account;
}

// Forgets the last player's points. Loading the next one's wouldn't do it if they have played nothing yet.
void RelationController::Initialize()
{
    _accountChanged = _account->accountIdProperty().Watch([this](const QString&) {
        // Makes the loads and late reads of the last player void; otherwise they could fill the
        // cleared tables again.
        ++_loads;
        _tables.clear();
        _slots.clear();
        _late.clear();
    });
}

Task<> RelationController::LoadRelationProgress(
    std::vector<StoryProgressModel> progress, Progress sink, std::stop_token stop)
{
    constexpr size_t atOnce = 5;
    // From here on any older load finds another number and drops its result.
    const int load = ++_loads;
    // The story at the head of the list gets special treatment below. With an empty list there is
    // nothing to load and 0 is never compared.
    const int first = progress.empty() ? 0 : progress.front().StoryId;
    std::map<int, int> counting;
    // Results are gathered here and put in place at the end, so a load that is called off or
    // overtaken doesn't leave a half-changed set.
    std::map<StorySlot, Table> tables;
    std::vector<StorySlot> begun;
    for (const auto& story : progress) {
        const StorySlot slot{story.StoryId, story.SaveSlot};
        // If a story is listed with several slots, the last one counts.
        counting[slot.StoryId] = slot.Index;
        // A slot without chapters needs no read; its empty table replaces whatever was known.
        if (story.Chapters.empty())
            tables[slot] = {};
        else
            begun.push_back(slot);
    }
    std::vector<int> notLoaded;
    // Five at a time: 12 slots are read as 0 to 4, 5 to 9 and 10 to 11.
    for (size_t from = 0; from < begun.size(); from += atOnce) {
        std::vector<Task<Answer>> loads;
        // A read that is still under way from an earlier load is joined, not begun twice. The
        // first story is the exception and is read afresh.
        for (size_t i = from; i < std::min(from + atOnce, begun.size()); ++i)
            if (const auto late = _late.find(begun[i]); late != _late.end() && begun[i].StoryId != first)
                loads.push_back(late->second);
            else
                loads.push_back(LoadChapterProgress(begun[i]));
        // The first story is waited for without a limit, the others only as long as SettledInTurn
        // has patience.
        if (begun[from].StoryId == first)
            co_await Settled(loads.front());
        co_await SettledInTurn(PatienceWithOthers, loads);
        for (size_t i = 0; i < loads.size(); ++i) {
            const auto slot = begun[from + i];
            const bool isLate = !loads[i].IsDone();
            // The read isn't given up: TakeLate adds its table later, and the next load can find
            // it in _late.
            if (isLate)
                Forget(TakeLate(load, slot, loads[i]));
            // Result is asked only of a finished read, hence the order of the two conditions. A
            // table known from before stays, as nothing is put into the new set for this slot.
            if (isLate || loads[i].Result().error)
                notLoaded.push_back(slot.StoryId);
            else
                tables[slot] = MakeTable(loads[i].Result());
            // The share counts the slots before this one: with four of them it goes 0, 0.25, 0.5,
            // 0.75.
            Report(sink, float(from + i) / float(begun.size()));
            co_await NextFrame(stop);
        }
    }
    if (load != _loads)
        co_return; // a newer load has begun, or another player has come
    // Only the story id is compared, so other slots of a listed story keep their tables.
    std::erase_if(_tables, [&](const auto& known) { return !counting.contains(known.first.StoryId); });
    for (auto& [slot, table] : tables)
        _tables[slot] = std::move(table);
    _slots = std::move(counting);
    // Thrown last, so that the tables that did arrive are in place even when some are missing.
    if (!notLoaded.empty())
        throw RelationsNotLoaded(std::move(notLoaded));
}

// Turns a failure into a value, so that one unreadable save doesn't end the whole batch. Only a
// cancellation passes through.
Task<RelationController::Answer> RelationController::LoadChapterProgress(StorySlot slot)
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

RelationController::Table RelationController::MakeTable(const Answer& answer)
{
    // A save tells of one chapter, so the table has one entry in each map, or none without a save.
    // A failed answer would look like an empty save, so callers check the error first.
    const auto& save = answer.progress;
    return save ? Table{{{save->ChapterId, save->RelationData}}, {{save->ChapterId, save->LastSavedSlideId}}} : Table();
}

Task<> RelationController::TakeLate(int load, StorySlot slot, Task<Answer> read)
{
    // Entered before the wait, so that a load that begins in the meantime can join this read.
    _late.insert_or_assign(slot, read);
    const auto answer = co_await read;
    _late.erase(slot);
    // A newer load that has joined this read takes the answer under its own number.
    if (load != _loads || answer.error)
        co_return;
    _tables[slot] = MakeTable(answer);
    ++_revision;
}

Task<> RelationController::LoadRelationsOfOthers(std::vector<StorySlot> slots_)
{
    std::vector<Task<Answer>> loads;
    for (const auto& slot : slots_) {
        // The slot counts for its story at once, before any answer is there.
        _slots[slot.StoryId] = slot.Index;
        loads.push_back(LoadChapterProgress(slot));
        // Each read goes through TakeLate, however fast it is, so the returned task only waits and
        // fills nothing itself. _loads isn't raised, as this adds to the tables and must not void
        // a running load.
        Forget(TakeLate(_loads, slot, loads.back()));
    }
    return SettledInTurn(PatienceWithOthers, std::move(loads));
}

// The slot that is written to counts for its story, unless another one does already.
RelationController::Table& RelationController::TableOf(StorySlot slot)
{
    _slots.try_emplace(slot.StoryId, slot.Index);
    return _tables[slot];
}

void RelationController::CopyRelationProgress(
    StorySlot slot, const Shared<ChapterModel>& current, const Shared<ChapterModel>& previous)
{
    if (!current || !previous || current->id == previous->id)
        return;
    // Points go on from chapter to chapter: if a character had 5 in the previous one, the current
    // one begins with 5. An entry that it has already is then left alone by try_emplace. The copy
    // keeps later changes out of the previous chapter.
    auto& relations = TableOf(slot).relations;
    const auto known = relations.find(previous->id);
    if (known == relations.end())
        relations[current->id] = {};
    else
        relations.try_emplace(current->id, ChapterRelations(known->second));
}

void RelationController::AddChapterRelations(StorySlot slot, int chapterId, ChapterRelations relations)
{
    // Points that the chapter has already win over the given ones.
    TableOf(slot).relations.try_emplace(chapterId, std::move(relations));
}

void RelationController::AddPoints(StorySlot slot, int chapterId, const std::map<int, int>& more)
{
    // Only a chapter with an entry gets points; none is created here.
    if (more.empty() || !GetAllCharactersRelations(slot, chapterId))
        return;
    // The qualifier is needed because the method of the same name hides the free function.
    Code::AddPoints(_tables[slot].relations[chapterId], more);
    OnRelationOperationApplied();
    ++_revision;
}

void RelationController::GoOn(StorySlot slot)
{
    // Voids the loads and late reads under way, so that their older answers can't replace the
    // points in memory.
    ++_loads;
    _slots[slot.StoryId] = slot.Index;
}

Task<> RelationController::ApplyRelationOperationToCharacter(StorySlot slot, Shared<ChapterModel> chapterModel,
    int slideId, int characterId, QString charName, int points, RelationOperation operation, bool needSave,
    IChangeStatPopup* storyScreen)
{
    // A character met for the first time begins at 0. The reference must not be used after the
    // co_await below, since a change of account clears the tables.
    auto& relation = TableOf(slot)
                         .relations[chapterModel->id]
                         .try_emplace(characterId, CharacterRelationData{characterId, charName, 0})
                         .first.value();
    relation.Points = CalculateResultPoints(slot.StoryId, characterId, relation.Points, operation, points);
    if (storyScreen)
        ShowStatUpdatePopup(slot.StoryId, characterId, points, operation, *storyScreen);
    // The points have changed in memory by now. If the save is refused, the exception leaves
    // before the revision is raised.
    if (needSave && co_await _chapterDataManager->SaveCurrentChapter(slot, chapterModel, slideId) ==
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
    // Points to subtract come with their own minus, so both kinds are added. From 3, a Sub of -5
    // gives -2, which becomes 0 if the stat may not be negative. Without a stat model -2 stays.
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
    // Adding 3 shows "+3", subtracting shows "-3", and setting to 3 shows a bare "3".
    const auto* sign = operation == RelationOperation::Set || points < 0 ? "" : "+"; // a minus is the number's own
    storyScreen.BuildChangeStatPopup(
        stat->GetName(_localization->CurrentLocaleCode()) + ' ' + sign + QString::number(points), stat->ImagePath);
}

const ChapterRelations* RelationController::GetAllCharactersRelations(StorySlot slot, int chapterId) const
{
    // Looks up with find, so that asking never creates a table. The pointer returned leads into
    // the table and must not be kept across a wait or a change.
    const auto table = _tables.find(slot);
    if (table == _tables.end())
        return nullptr;
    const auto found = table->second.relations.find(chapterId);
    return found == table->second.relations.end() ? nullptr : &found->second;
}

const ChapterRelations* RelationController::GetAllCharactersRelations(int chapterId) const
{
    // Only the slots that count are searched. Chapter ids don't repeat between stories, so the
    // first hit is the right one.
    for (const auto& [storyId, index] : _slots)
        if (const auto* known = GetAllCharactersRelations({storyId, index}, chapterId))
            return known;
    return nullptr;
}

int RelationController::GetRelationsWithCharacter(int chapterId, int characterId) const
{
    const auto* relations = GetAllCharactersRelations(chapterId);
    // An unknown chapter and an unknown character both count as 0 points.
    if (!relations)
        return 0;
    const auto found = relations->find(characterId);
    return found == relations->end() ? 0 : found->second.Points;
}

int RelationController::GetLastSaveSlideId(StorySlot slot, int chapterId) const
{
    // Answers -1 if nothing is known. Last slides come from loaded saves alone; changing points
    // doesn't touch them.
    const auto table = _tables.find(slot);
    if (table == _tables.end())
        return -1;
    const auto found = table->second.lastSlides.find(chapterId);
    return found == table->second.lastSlides.end() ? -1 : found->second;
}

} // namespace Code
