/*
 * Shows the won prizes one after another in the wheel's view and lets the player pick where a
 * prize is a choice of outfits. Begin must come before Give, which works on the view it stores. A
 * picked outfit goes to the server, and after a failed pick the choice is offered again.
 */
#include "economy/fortune_wheel/FortuneRewardQueue.h"

#include "economy/fortune_wheel/FortuneWheelNotices.h"
#include "economy/fortune_wheel/FortuneWheelServerService.h"
#include "outfits/IOutfitContainerService.h"

namespace Code {

using enum FortuneSectorRewardType;

void FortuneRewardQueue::Construct(
    FortuneWheelServerService& server, FortuneWheelNotices& notices, IOutfitContainerService* outfits)
{
    _server = &server;
    _notices = &notices;
    _outfits = outfits;
}

void FortuneRewardQueue::Begin(IFortuneWheelView& view)
{
    _view = &view;
    _life = view.Life();
    _isChoicePutOff = false;
}

Task<> FortuneRewardQueue::Give(std::vector<FortuneWheelSectorData> prizes)
{
    const auto isUnknown = [](const FortuneWheelSectorData& prize) {
        return prize.RewardType == Mixed || (prize.RewardType == Selection && prize.Models.empty());
    };
    // Mixed prizes and choices without outfits are taken out before the loop; the player hears of
    // them after the rest.
    const bool isAllKnown = std::erase_if(prizes, isUnknown) == 0;
    for (const auto& prize : prizes) {
        // Closing a choice only puts that choice off and the next prize follows, while closing
        // another prize ends the loop.
        if (prize.RewardType == Selection)
            co_await LetChoose(prize.Models);
        else if ((co_await _view->GiveReward({prize.RewardType, prize.RewardAmount, prize.Models})).IsClosed)
            break;
    }
    _view->HideReward();
    if (!isAllKnown)
        co_await _notices->TellOfUnshownPrizes();
}

Task<> FortuneRewardQueue::LetChoose(Outfits outfits)
{
    // The first offer can't be closed. After a failed pick the next one can, so the player isn't
    // held in the loop while the server fails.
    for (RewardItem reward{.RewardType = Selection, .Count = 1, .CanClose = false};; reward.CanClose = true) {
        // Checked again in each round, as Select may have refreshed what is owned; with nothing
        // left to choose the offer ends.
        std::erase_if(outfits, [this](const auto& outfit) { return _outfits->IsPurchased(outfit->Id); });
        if (outfits.empty())
            co_return;
        reward.OutfitModels = outfits;
        const auto answer = co_await _view->GiveReward(reward);
        _isChoicePutOff = answer.IsClosed;
        if (answer.IsClosed || co_await Select(answer.OutfitId))
            co_return;
        co_await _notices->TellOfFailure();
    }
}

// When the server hasn't clearly done it, ownership tells.
Task<bool> FortuneRewardQueue::Select(int outfitId)
{
    if (co_await _server->SelectAsync(outfitId) != FortuneOutcome::Done) {
        co_await _outfits->RefreshData();
        if (!_outfits->IsPurchased(outfitId))
            co_return false;
    }
    Forget(_outfits->ReceiveOutfits({outfitId}), "FortuneRewardQueue");
    co_return true;
}

} // namespace Code
