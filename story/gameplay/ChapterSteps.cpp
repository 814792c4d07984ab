#include "story/gameplay/ChapterSteps.h"

#include "economy/IInGamePurchasesService.h"
#include "platform/Log.h"
#include "save/ISlotsService.h"
#include "story/gameplay/OpenStory.h"
#include "story/widgets/choices/StatInfo.h"

namespace Code {

using PriceKind = StoryCurrencyPanel::CurrencyType;

// One at a time: whoever taps twice means the first.
class ChapterSteps::Step
{
public:
    explicit Step(bool& isStepping) : _isStepping(isStepping)
    {
        if (isStepping)
            throw Cancelled();
        isStepping = true;
    }
    ~Step() { _isStepping = false; }
    Step(const Step&) = delete;
    Step& operator=(const Step&) = delete;

private:
    bool& _isStepping;
};

void ChapterSteps::Construct(const OpenStory& open, ISlotsService& slotsService, IRelationController& relations,
    StatsService& stats, IInGamePurchasesService& purchases, IPaymentService& payments)
{
    _open = &open;
    _slotsService = &slotsService;
    _relations = &relations;
    _stats = &stats;
    _purchases = &purchases;
    _payments = &payments;
}

void ChapterSteps::Begin()
{
    _slot = _open->Slot();
    _chapter = _open->currentChapter;
    _slide = nullptr;
    _next.reset();
    _isDone = _slotsService->IsChapterDone(_slot, _chapter->id);
    _isEndUnsaved = false;
}

void ChapterSteps::Show(Shared<SlideModel> slide, std::optional<int> lastSlideWithZoom)
{
    if (slide == _slide && _next && *_next != slide->id)
        return; // it has been left: neither its points nor its place come back
    _slide = std::move(slide);
    _next.reset();
    if (!_slide->IsWardrobeChoice)
        _slotsService->SaveSlide(_slot, _chapter->id, _slide->id, lastSlideWithZoom, true);
}

Task<> ChapterSteps::Leave(int nextSlideId)
{
    const Step step(_isStepping);
    if (_next)
        co_return;
    co_await ApplyOwn(nextSlideId);
    _next = nextSlideId;
    if (!_isDone && !_slide->relationChanges.empty())
        Forget(Save(nextSlideId));
}

Task<Payment> ChapterSteps::Choose(ChoiceModel choice, bool isStruckThrough)
{
    const int price = choice.price.value_or(0);
    return Take({
        .purchase = {PurchaseObjectType::Choice, choice.id, _chapter->id, isStruckThrough ? 0 : price,
            choice.currencyType},
        .slide = choice.slide,
        .changes = choice.relationChanges,
        .statId = choice.characterId,
        .notice = choice.plate,
        .isOwned = price == 0 || _purchases->IsChoicePurchased(_slot.StoryId, choice.id),
    });
}

Task<Payment> ChapterSteps::Choose(ItemChoiceModel item, bool isStruckThrough)
{
    return Take({
        .purchase = {PurchaseObjectType::ItemChoice, item.Id, _chapter->id, isStruckThrough ? 0 : item.Price,
            item.CurrencyType},
        .slide = item.Slide,
        .changes = item.RelationChanges,
        .statId = item.StatId,
        .lastNotice = item.Plate,
        .isOwned = item.Price == 0 || _purchases->IsItemChoicePurchased(_slot.StoryId, item.Id),
    });
}

Task<Payment> ChapterSteps::Take(Offer offer)
{
    const Step step(_isStepping);
    if (_next)
        throw Cancelled();
    const bool isForPoints = offer.purchase.Currency == PriceKind::Stat && offer.purchase.Price != 0;
    const auto payment = co_await Pay(offer);
    if (payment.Result != PaymentResult::Owned)
        co_return payment;
    Noticed(offer.notice);
    co_await Apply(offer.changes, offer.slide);
    Noticed(offer.lastNotice);
    _next = offer.slide;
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
    case PriceKind::Coffee:
        co_return co_await _payments->Pay(offer.purchase, Life());
    case PriceKind::Star: // only shown
        co_return Payment();
    case PriceKind::Stat:
        if (offer.statId)
            co_return co_await PayWithStat(offer);
    }
    Log::Error(QString("%1 can't be chosen: nothing can pay its price").arg(offer.purchase.Id));
    co_return Payment{PaymentResult::Refused};
}

Task<Payment> ChapterSteps::PayWithStat(Offer offer)
{
    const StatInfo stat(offer.statId, offer.purchase.Price, *_open, *_stats, *_relations);
    const bool isPaidNow = stat.IsCanWrite && !_isDone;
    if (isPaidNow)
        co_await _slotsService->ApplyRelationOperationToCharacterAsync(_slot, _chapter, offer.slide, stat.CharacterId,
            stat.StatModel->GetName("ru"), -stat.PointsDeducted, RelationOperation::Sub, false, this);
    co_return Payment{.Result = stat.IsCanWrite || stat.IsCanPass ? PaymentResult::Owned : PaymentResult::TooLittle,
        .IsPaidNow = isPaidNow};
}

Task<> ChapterSteps::Apply(std::vector<RelationChangeDto> changes, int slideId)
{
    if (_isDone)
        co_return;
    for (const auto& change : changes)
        co_await _slotsService->ApplyRelationOperationToCharacterAsync(_slot, _chapter, slideId, change.charId,
            change.charName, change.points, RelationOperationUtils::ParseToEnum(change.operation), false, this);
}

Task<> ChapterSteps::ApplyOwn(int slideId)
{
    std::vector<RelationChangeDto> changes;
    std::ranges::transform(_slide->relationChanges, std::back_inserter(changes), &LinearRelationModel::relation);
    return Apply(std::move(changes), slideId);
}

Task<> ChapterSteps::Save(int slideId)
{
    Saved(co_await _slotsService->SaveCurrentChapterAsync(_slot, _chapter, slideId));
}

Task<ChapterSaveResult> ChapterSteps::End()
{
    const Step step(_isStepping);
    if (!_isDone) {
        co_await ApplyOwn(_slide->id);
        _isDone = _isEndUnsaved = true;
    }
    if (!_isEndUnsaved)
        co_return ChapterSaveResult::Taken;
    const auto result = co_await _slotsService->SaveLastChapterAsync(_slot, _chapter, _slide->id, true);
    _isEndUnsaved = result != ChapterSaveResult::Taken;
    Saved(result);
    co_return result;
}

} // namespace Code
