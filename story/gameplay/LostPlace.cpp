#include "story/gameplay/LostPlace.h"

#include "platform/Log.h"
#include "save/ISlotChapters.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/gameplay/LostThings.h"
#include "story/gameplay/NavigationSlidesService.h"
#include "story/gameplay/OpenStory.h"
#include "story/log/StoryChronicleService.h"
#include "story/model/ChapterContents.h"
#include "story/model/IStatsCostumesService.h"

namespace Code {

void LostPlace::Construct(const OpenStory& open, ISlotChapters& slotsService, IRelationController& relations,
    NavigationSlidesService& navigation, ChapterSteps& steps, const LostThings& lostThings,
    const ChapterContents& contents, IStatsCostumesService* statsCostumes, StoryChronicleService* log)
{
    _open = &open;
    _slotsService = &slotsService;
    _relations = &relations;
    _navigation = &navigation;
    _steps = &steps;
    _lostThings = &lostThings;
    _contents = &contents;
    _statsCostumes = statsCostumes;
    _log = log;
}

std::set<int> LostPlace::ReadOn()
{
    const auto slot = _open->Slot();
    const auto place = _contents->FindKnownPlace(_open->chapters, slot);
    _readBefore = place.ReadBefore;
    _left = place.Left;
    _isElsewhere = place.IsElsewhere;
    _isReadOn = place.Left || (place.IsReadOn && place.Next->newId == 0);
    if (!place.IsReadOn) {
        if (!place.IsNoted) // another device has to know what was paid
            Forget(Save(_slotsService->GetLastSavedSlide(slot, _open->currentChapterId)));
        return place.ReadAgain;
    }
    const int slide = FindBeginning();
    _slotsService->SaveSlide(slot, _open->currentChapterId, slide, {});
    if (_log && _left)
        _log->ClearData(slot);
    else if (_log && _readBefore != 0 && _readBefore != slide)
        _log->SaveStep(slot, _open->currentChapterId, _readBefore, slide, {});
    Forget(ReadOnAt(slide));
    return place.ReadAgain;
}

Task<> LostPlace::ReadOnAt(int slideId)
{
    co_await SetPoints(WithLeft(GetPoints()), slideId);
    co_await Save(slideId);
}

// Where the reader's part of the chapter begins. That is in the middle when the studio has made one chapter of two, and
// they had finished the first, or when they had left it there.
int LostPlace::FindBeginning() const
{
    if (_left && _left->Slide != 0)
        return _left->Slide;
    const auto slide = FindSlide(*_open->slides, _readBefore);
    if (!slide)
        return _open->slides->front()->id;
    const auto* next = slide->HasChoices() || slide->HasItemsChoices() ? nullptr : _navigation->CalcNextSlide(*slide);
    return next ? next->id : slide->id;
}

Task<int> LostPlace::FindWayOn(int lostSlideId)
{
    const auto slot = _open->Slot();
    const int first = FindBeginning();
    Log::Warning(QString("Chapter %1 has no slide %2 any more").arg(_open->currentChapterId).arg(lostSlideId));
    if (_slotsService->IsChapterDone(slot, _open->currentChapterId))
        co_return first; // nothing counts there any more
    auto place = _isElsewhere ? std::nullopt : co_await FollowLog(lostSlideId);
    if (!place) {
        const auto points = co_await ReadFirstPoints();
        NoteLeft(lostSlideId, points);
        co_await SetPoints(WithLeft(points), first);
        if (_log)
            _log->ClearData(slot);
        place = first;
    }
    _isElsewhere = false;
    Forget(Save(*place));
    co_return *place;
}

// Another chapter has taken the place of theirs. Should that one come back, they go on in it.
void LostPlace::NoteLeft(int slideId, const Points& firstPoints)
{
    const auto slot = _open->Slot();
    const auto notes = _slotsService->GetChapterPlace(slot, _open->currentChapterId).Notes;
    if (notes.empty() || notes.back().Id == _open->currentChapter->ContentId())
        return;
    LeftChapter left{notes.back().Id, slideId, GetPoints()};
    for (const auto& [character, points] : firstPoints)
        left.Earned[character] -= points;
    std::erase_if(left.Earned, [](const auto& one) { return one.second == 0; });
    _slotsService->NoteInSave(slot, _open->currentChapterId, [&](auto& place) { place.NoteLeft(std::move(left)); });
}

// With what the chapter had brought before it was gone for a while.
LostPlace::Points LostPlace::WithLeft(Points points) const
{
    if (_left)
        for (const auto& [character, earned] : _left->Earned)
            points[character] += earned;
    return points;
}

// Goes back over the log, step by step, as long as each has led to the one behind it. Nothing when no way on is found:
// the points are then as before.
Task<std::optional<int>> LostPlace::FollowLog(int lostSlideId)
{
    const auto slot = _open->Slot();
    const auto before = GetPoints();
    auto points = before;
    int place = lostSlideId;
    const auto finished = _slotsService->GetChapterPlace(slot, _open->currentChapterId).LastEnd();
    bool isFinished = false;
    auto way = _log ? _log->GetWayTo(slot, lostSlideId) : std::vector<ChoiceData>();
    for (; !way.empty() && way.back().Next == place; way.pop_back()) {
        auto& step = way.back();
        place = step.Slide;
        const auto behind = points;
        if (!isFinished) // the points of a part that was finished once stay
            for (const auto& [character, earned] : step.Earned)
                points[character] -= earned;
        isFinished = isFinished || (finished && place == finished->Slide);
        const auto slide = FindSlide(*_open->slides, place);
        if (!slide)
            continue;
        co_await SetPoints(points, lostSlideId);
        const auto next = FindNext(*_lostThings->LeadPast(slide), step);
        if (!next) {
            way.pop_back();
            _log->SetWay(slot, std::move(way));
            co_return place;
        }
        if (FindSlide(*_open->slides, *next) && std::ranges::find(way, *next, &ChoiceData::Slide) == way.end()) {
            co_await SetPoints(behind, lostSlideId);
            step.Next = *next;
            _log->SetWay(slot, std::move(way));
            co_return next;
        }
    }
    co_await SetPoints(before, lostSlideId);
    co_return std::nullopt;
}

// Where the slide leads today, by the answer that the reader gave there.
std::optional<int> LostPlace::FindNext(const SlideModel& slide, const ChoiceData& read) const
{
    if (read.AllChoiceIds && slide.HasChoices()) {
        const auto taken = std::ranges::find(slide.choices, read.SlideId, &ChoiceModel::id);
        return taken == slide.choices.end() ? std::nullopt : std::optional(taken->slide);
    }
    if (read.AllChoiceIds && slide.HasItemsChoices()) {
        const auto taken = std::ranges::find(slide.items_choices, read.SlideId, &ItemChoiceModel::ItemId);
        return taken == slide.items_choices.end() ? std::nullopt : std::optional(taken->Slide);
    }
    const auto* next = _navigation->CalcNextSlide(slide);
    return next ? std::optional(next->id) : std::nullopt;
}

LostPlace::Points LostPlace::GetPoints() const
{
    Points points;
    if (const auto* relations = _relations->GetAllCharactersRelations(_open->currentChapterId))
        for (const auto& [character, relation] : *relations)
            points[character] = relation.Points;
    return points;
}

// The points with which the reader's part begins. They are those with which the chapter had ended once; else those of
// the chapter before it, and what clothes have brought since, as these bring it only once.
Task<LostPlace::Points> LostPlace::ReadFirstPoints() const
{
    const auto slot = _open->Slot();
    const int chapterId = _open->currentChapterId;
    Points points;
    if (const auto finished = _slotsService->GetChapterPlace(slot, chapterId).LastEnd()) {
        for (const auto& [character, relation] : finished->Points)
            points[character] = relation.Points;
        co_return points;
    }
    if (const auto& before = _open->previousChapter; before && before->id != chapterId)
        if (const auto relations = co_await _slotsService->LoadRemoteChapterDataById(slot, before->id))
            for (const auto& [character, relation] : *relations)
                points[character] = relation.Points;
    const auto granted = _statsCostumes ? co_await _statsCostumes->GetStatsDataByStoryId(slot) : std::nullopt;
    if (!granted || !granted->DataByChapters || !granted->DataByChapters->contains(chapterId))
        co_return points;
    if (const auto& here = granted->DataByChapters->at(chapterId); here && here->DataByCostumes)
        for (const auto& [costume, grants] : *here->DataByCostumes)
            for (const auto& grant : grants)
                points[grant.Id] += grant.Points;
    co_return points;
}

Task<> LostPlace::SetPoints(Points points, int slideId)
{
    for (const auto& [character, now] : GetPoints())
        points.try_emplace(character, 0);
    for (const auto& [character, wanted] : points)
        if (wanted != _relations->GetRelationsWithCharacter(_open->currentChapterId, character))
            co_await _slotsService->ApplyRelationOperationToCharacterAsync(_open->Slot(), _open->currentChapter,
                slideId, character, {}, wanted, RelationOperation::Set, false, nullptr);
}

// Nobody waits for this: the reader goes on meanwhile.
Task<> LostPlace::Save(int slideId)
{
    _steps->Saved(co_await _slotsService->SaveCurrentChapterAsync(_open->Slot(), _open->currentChapter, slideId));
}

} // namespace Code
