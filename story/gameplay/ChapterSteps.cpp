/*
 * Carries a reader from slide to slide: pays, applies points, logs and saves. Begin fixes the slot
 * and chapter, NoteShown sets the slide on show, and then Leave, Choose or End takes the reader
 * away from it. Leave and Choose set _next once their points are applied, which marks the slide as
 * left until another is shown. A flag shared by these steps keeps them from overlapping, and
 * _isDone stops points and places from being counted once the chapter has ended.
 */
#include "story/gameplay/ChapterSteps.h"

#include "economy/IInGamePurchasesService.h"
#include "platform/Log.h"
#include "save/ISlotChapters.h"
#include "story/gameplay/OpenStory.h"
#include "story/gameplay/StatInfo.h"
#include "story/log/StoryChronicleService.h"

namespace Code {

using PriceKind = StoryCurrencyPanel::CurrencyType;

static void LogUnpayable(const Purchase& purchase)
{
    Log::Error(QString("%1 is taken for nothing: the game doesn't know what its price is paid in").arg(purchase.Id));
}

// One at a time: whoever taps twice means the first.
class ChapterSteps::Step
{
public:
    explicit Step(bool& isStepping) : _isStepping(isStepping)
    {
        // Throws before the flag is set. As the destructor of an object that was never built
        // doesn't run, the step under way keeps its flag.
        if (isStepping)
            throw Cancelled();
        isStepping = true;
    }
    ~Step() { _isStepping = false; }
    // A copy would clear the flag at its own end, while the first step still runs.
    Step(const Step&) = delete;
    Step& operator=(const Step&) = delete;

private:
    bool& _isStepping;
};

void ChapterSteps::Construct(const OpenStory& open, ISlotChapters& slotsService, IRelationController& relations,
    StatsService& stats, IInGamePurchasesService& purchases, IPaymentService& payments, StoryChronicleService* log)
{
    _open = &open;
    _slotsService = &slotsService;
    _relations = &relations;
    _stats = &stats;
    _purchases = &purchases;
    _payments = &payments;
    _log = log;
}

void ChapterSteps::Begin(std::set<int> readBefore)
{
    _readBefore = std::move(readBefore);
    _slot = _open->Slot();
    _chapter = _open->currentChapter;
    _slide = nullptr;
    _next.reset();
    // Without an earlier end, the slide of an empty FinishedPart is taken.
    _lastEnd = _slotsService->GetChapterPlace(_slot, _chapter->id).LastEnd().value_or(FinishedPart()).Slide;
    _isDone = _slotsService->IsChapterDone(_slot, _chapter->id);
    _isEndUnsaved = false;
}

void ChapterSteps::NoteShown(Shared<SlideModel> slide, std::optional<int> lastSlideWithZoom)
{
    // The same slide reported again after it was left changes nothing. Only one that leads to
    // itself passes, as it is then shown anew.
    if (_slide && slide->id == _slide->id && _next && *_next != slide->id)
        return; // it has been left: neither its points nor its place come back
    _slide = std::move(slide);
    _next.reset();
    if (_slide->AsksForClothes() || _isDone)
        return;
    _slotsService->SaveSlide(_slot, _chapter->id, _slide->id, lastSlideWithZoom);
    if (!_log)
        return;
    _log->SavePlace(_slot, _chapter->id, _slide->id);
    // A question is logged together with its answer.
    if (!_slide->cutscene && !_slide->HasChoices() && !_slide->HasItemsChoices())
        _log->SaveReplicaData(_slot, _chapter->id, *_slide);
}

Task<> ChapterSteps::Leave(int nextSlideId)
{
    const Step step(_isStepping);
    // Already left, so its points have been applied; a second tap ends quietly here, whereas Take
    // calls the choice off.
    if (_next)
        co_return;
    const auto points = Points();
    co_await ApplyOwn(nextSlideId);
    // Set only after the points are applied: if that throws, the slide still counts as not left
    // and can be tried again. NoteEarned reads it, so it can't come later either.
    _next = nextSlideId;
    NoteEarned(points);
    if (!_isDone && !_slide->relationChanges.empty())
        Forget(Save(nextSlideId));
}

Task<Payment> ChapterSteps::Choose(ChoiceModel choice, bool isStruckThrough)
{
    const int price = choice.price.value_or(0);
    // The price sent is 0 when struck through, but isOwned goes by the real one. An answer for 20
    // that was struck through and not bought yet is therefore still put to Pay, with a price of 0.
    return Take({
        .purchase = {PurchaseObjectType::Choice, choice.id, _open->currentChapter->ContentId(),
            isStruckThrough ? 0 : price, choice.currencyType},
        .slide = choice.slide,
        .changes = choice.relationChanges,
        .statId = choice.characterId,
        .notice = choice.plate,
        .isOwned = price == 0 || _purchases->IsChoicePurchased(_slot.StoryId, choice.id),
        .log = [this, choice] { _log->SaveChoiceData(_slot, _chapter->id, *_slide, choice); },
    });
}

Task<Payment> ChapterSteps::Choose(ItemChoiceModel item, bool isStruckThrough)
{
    return Take({
        .purchase = {PurchaseObjectType::ItemChoice, item.Id, _open->currentChapter->ContentId(),
            isStruckThrough ? 0 : item.Price, item.CurrencyType},
        .slide = item.Slide,
        .changes = item.RelationChanges,
        .statId = item.StatId,
        .lastNotice = item.Plate,
        .isOwned = item.Price == 0 || _purchases->IsItemChoicePurchased(_slot.StoryId, item.Id),
        .log = [this, id = item.ItemId] { _log->SaveItemChoiceData(_slot, _chapter->id, *_slide, id); },
    });
}

Task<Payment> ChapterSteps::Take(Offer offer)
{
    const Step step(_isStepping);
    if (_next)
        throw Cancelled();
    const bool isForPoints = offer.purchase.Currency == PriceKind::Stat && offer.purchase.Price != 0;
    // Read before paying, so that the log's difference also holds the points spent on the price.
    const auto points = Points();
    const auto payment = co_await Pay(offer);
    // Leaves before _next is set: the reader stays on the slide and may choose again.
    if (payment.Result != PaymentResult::Owned)
        co_return payment;
    Noticed(offer.notice);
    // Only the answer's own changes are applied. Those of the slide belong to Leave and End.
    if (IsAnswerCounted())
        co_await Apply(offer.changes, offer.slide);
    Noticed(offer.lastNotice);
    _next = offer.slide;
    if (_log)
        offer.log();
    NoteEarned(points);
    // Saves only when the answer can have moved points, be it as its price or as its changes.
    if (!_isDone && (isForPoints || !offer.changes.empty()))
        Forget(Save(offer.slide));
    co_return payment;
}

Task<Payment> ChapterSteps::Pay(Offer offer)
{
    if (offer.isOwned)
        co_return Payment();
    switch (offer.purchase.Currency) {
    case PriceKind::None:
    case PriceKind::Donut:
    // The token ends the wait for the payment when this object is disposed of.
    case PriceKind::Coffee: co_return co_await _payments->Pay(offer.purchase, Life());
    case PriceKind::Star: // prices in stars are only shown
        co_return Payment();
    case PriceKind::Stat: co_return co_await PayWithStat(offer);
    }
    LogUnpayable(offer.purchase);
    co_return Payment();
}

// Points are taken off only if the stat allows it and the answer counts. With IsCanPass alone, or
// on a slide read before, the answer is taken and nothing is deducted.
Task<Payment> ChapterSteps::PayWithStat(Offer offer)
{
    const StatInfo stat(offer.statId, offer.purchase.Price, *_open, *_stats, *_relations);
    if (!stat.StatModel) {
        LogUnpayable(offer.purchase);
        co_return Payment();
    }
    const bool isPaidNow = stat.IsCanWrite && IsAnswerCounted();
    if (isPaidNow)
        co_await _slotsService->ApplyRelationOperationToCharacterAsync(_slot, _chapter, offer.slide, stat.CharacterId,
            stat.StatModel->GetName("ru"), -stat.PointsDeducted, RelationOperation::Sub, false, this);
    co_return Payment{.Result = stat.IsCanWrite || stat.IsCanPass ? PaymentResult::Owned : PaymentResult::TooLittle,
        .IsPaidNow = isPaidNow};
}

Task<> ChapterSteps::Apply(std::vector<RelationChangeDto> changes, int slideId)
{
    // One after the other, each waiting for the one before, so the changes apply in their given
    // order.
    for (const auto& change : changes)
        co_await _slotsService->ApplyRelationOperationToCharacterAsync(_slot, _chapter, slideId, change.charId,
            change.charName, change.points, RelationOperationUtils::ParseToEnum(change.operation), false, this);
}

Task<> ChapterSteps::ApplyOwn(int slideId)
{
    std::vector<RelationChangeDto> changes;
    if (IsCounted())
        std::ranges::transform(_slide->relationChanges, std::back_inserter(changes), &LinearRelationModel::relation);
    // Measured around Apply, so the save gets what really changed, not what the slide announced.
    // For a slide that doesn't count, no changes are applied.
    const auto before = Points();
    co_await Apply(std::move(changes), slideId);
    _slotsService->NoteInSave(_slot, _chapter->id, [&](auto& place) { place.NoteTurned(PointsSince(before)); });
}

std::map<int, int> ChapterSteps::Points() const
{
    std::map<int, int> points;
    if (const auto* relations = _relations->GetAllCharactersRelations(_chapter->id))
        for (const auto& [character, relation] : *relations)
            points[character] = relation.Points;
    return points;
}

// Compares the points now with those before. From 3: 5 to 3: 6, 4: 2 it gives 3: 1, 4: 2; a
// character who is missing now comes out negative, and one without a change is dropped.
std::map<int, int> ChapterSteps::PointsSince(const std::map<int, int>& before) const
{
    auto earned = Points();
    for (const auto& [character, points] : before)
        earned[character] -= points;
    std::erase_if(earned, [](const auto& one) { return one.second == 0; });
    return earned;
}

// _next must be set before this is called, as it is read unchecked when there is a log.
void ChapterSteps::NoteEarned(const std::map<int, int>& pointsBefore) const
{
    if (_log)
        _log->SaveStep(_slot, _chapter->id, _slide->id, *_next, PointsSince(pointsBefore));
}

Task<> ChapterSteps::SavePlace()
{
    // 0 stands for nothing to save: no slide shown yet, the chapter done, or begun anew.
    const int noted = _slide && !_isDone && !IsGivenUp() ? _slotsService->GetLastSavedSlide(_slot, _chapter->id) : 0;
    return noted > 0 ? Save(noted) : Finished();
}

Task<> ChapterSteps::Save(int slideId)
{
    Saved(co_await _slotsService->SaveCurrentChapterAsync(_slot, _chapter, slideId));
}

// The first call applies the slide's points and marks the chapter done before it saves. If the
// save isn't taken, _isEndUnsaved stays true, and the next call only saves again without a second
// helping of points. A chapter that was done at Begin returns Taken at once.
Task<ChapterSaveResult> ChapterSteps::End()
{
    const Step step(_isStepping);
    if (!_isDone) {
        co_await ApplyOwn(_slide->id);
        // Must follow ApplyOwn, which applies nothing once _isDone is set.
        _isDone = _isEndUnsaved = true;
    }
    if (!_isEndUnsaved)
        co_return ChapterSaveResult::Taken;
    const auto result = co_await _slotsService->SaveLastChapterAsync(_slot, _chapter, _slide->id);
    _isEndUnsaved = result != ChapterSaveResult::Taken;
    Saved(result);
    co_return result;
}

} // namespace Code
