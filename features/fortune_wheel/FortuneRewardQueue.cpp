/*
 * Shows prizes one after the other and lets the player pick an outfit where a prize offers
 * several. Begin has to come before Give, as it sets the view and clears the flags. Give passes
 * selections to LetChoose, which filters the outfits, asks the view and has Select send the answer
 * to the server. _hasChoosingFailed lasts until the next Begin, so after one failure later choices
 * can be closed, too.
 */
#include "features/fortune_wheel/FortuneRewardQueue.h"

#include "characters/IOutfitContainerService.h"
#include "features/fortune_wheel/FortuneWheelNotices.h"
#include "features/fortune_wheel/FortuneWheelServerService.h"
#include "platform/SettledWithin.h"

namespace Code {

using enum FortuneSectorRewardType;

void FortuneRewardQueue::Construct(FortuneWheelServerService& server, FortuneWheelNotices& notices,
    SimpleLoadingScreenContainer::Factory& loadingScreens, IOutfitContainerService* outfits)
{
    _server = &server;
    _notices = &notices;
    _loadingScreens = &loadingScreens;
    _outfits = outfits;
}

void FortuneRewardQueue::Begin(IFortuneWheelView& view)
{
    _view = &view;
    _life = view.Life();
    _isChoicePutOff = _hasChoosingFailed = false;
}

Task<> FortuneRewardQueue::Give(std::vector<FortuneWheelSectorData> prizes)
{
    const auto isUnknown = [](const FortuneWheelSectorData& prize) {
        return prize.RewardType == Mixed || (prize.RewardType == Selection && prize.Models.empty());
    };
    // Prizes that can't be shown are taken out first and mentioned at the end, so they don't hold
    // up the others.
    const bool isAllKnown = std::erase_if(prizes, isUnknown) == 0;
    // Closing a plain reward skips all that follow, while closing a choice ends only that choice.
    for (const auto& prize : prizes) {
        if (prize.RewardType == Selection)
            co_await LetChoose(prize.Models);
        else if ((co_await _view->GiveReward({prize.RewardType, prize.RewardAmount, prize.Models})).IsClosed)
            break;
    }
    _view->HideReward();
    if (!isAllKnown)
        co_await _notices->TellOfUnshownPrizes();
}

// Tells which of these outfits can't be worn. If the server is silent for some seconds, all of them are offered.
Task<std::vector<int>> FortuneRewardQueue::FindUnwearable(std::vector<int> ids)
{
    const OverlayCover cover(*_loadingScreens);
    const auto looking = _outfits->FindUnwearable(std::move(ids));
    co_await SettledWithin(5s, looking);
    // An answer without a value is treated like none: the empty list filters nothing out.
    co_return looking.IsDone() ? looking.Result().value_or(std::vector<int>()) : std::vector<int>();
}

Task<> FortuneRewardQueue::LetChoose(Outfits outfits)
{
    std::vector<int> ids;
    for (const auto& outfit : outfits)
        ids.push_back(outfit->Id);
    const auto unwearable = co_await FindUnwearable(std::move(ids));
    while (true) {
        // Repeated in each round, as Select may have refreshed the purchases. It comes before the
        // other filter because an empty list means something else here: all are owned and nothing
        // is left to choose. If one of two is owned and the other unwearable, the choice is put
        // off instead.
        std::erase_if(outfits, [this](const auto& outfit) { return _outfits->IsPurchased(outfit->Id); });
        if (outfits.empty())
            co_return;
        std::erase_if(outfits, [&](const auto& outfit) { return std::ranges::count(unwearable, outfit->Id) > 0; });
        if (outfits.empty()) { // none can be worn now: the choice waits until one can
            _isChoicePutOff = true;
            co_return co_await _notices->TellOfRefusal();
        }
        // The first choice can't be closed; after a failure it can, so the player isn't caught in
        // the loop.
        const auto answer = co_await _view->GiveReward(
            {.RewardType = Selection, .Count = 1, .OutfitModels = outfits, .CanClose = _hasChoosingFailed});
        _isChoicePutOff = answer.IsClosed;
        if (answer.IsClosed)
            co_return;
        const auto outcome = co_await Select(answer.OutfitId);
        if (outcome == FortuneOutcome::Done)
            co_return;
        _hasChoosingFailed = true;
        if (outcome == FortuneOutcome::Refused) // the next check tells whether it is still open
            co_return co_await _notices->TellOfRefusedChoice();
        // Any other failure leads to another round with the outfits that are left.
        co_await _notices->TellOfFailure();
    }
}

// Takes the outfit. If the answer doesn't say that this worked, the list of what the player owns tells.
Task<FortuneOutcome> FortuneRewardQueue::Select(int outfitId)
{
    const auto outcome = co_await _server->SelectAsync(outfitId);
    if (outcome != FortuneOutcome::Done) {
        // The server may have taken the choice although its answer got lost, so ownership is
        // looked up afresh before the failure is passed on.
        co_await _outfits->RefreshData();
        if (!_outfits->IsPurchased(outfitId))
            co_return outcome;
    }
    _outfits->ReceiveOutfits({outfitId});
    co_return FortuneOutcome::Done;
}

} // namespace Code
