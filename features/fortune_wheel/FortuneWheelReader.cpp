/*
 * Starts the account, outfit and wheel requests before waiting for any of them, then hands over
 * the wheel's answer only if the outfits are known and the account update is done.
 */
#include "features/fortune_wheel/FortuneWheelReader.h"

#include "characters/IOutfitContainerService.h"
#include "features/fortune_wheel/FortuneWheelServerService.h"
#include "platform/SettledWithin.h"
#include "server/IAccountService.h"

namespace Code {

void FortuneWheelReader::Construct(
    FortuneWheelServerService& server, IAccountService& account, IOutfitContainerService* outfits)
{
    _server = &server;
    _account = &account;
    _outfits = outfits;
}

Task<> FortuneWheelReader::RefreshOutfits() const
{
    if (_outfits)
        co_await WhenAll(std::vector{_outfits->Load(), _outfits->LoadWheelBoxAsync(), _outfits->RefreshData()});
}

bool FortuneWheelReader::AreOutfitsKnown() const
{
    // Without a container service there is nothing to load, so this doesn't hold up ReadAll.
    return !_outfits || _outfits->IsLoaded();
}

Task<std::optional<FortuneWheelCheckResponseDto>> FortuneWheelReader::ReadAll() const
{
    const auto account = _account->UpdateAccount();
    const auto outfits = RefreshOutfits();
    const auto check = co_await _server->CheckFortuneWheelAsync();
    co_await outfits;
    // The account gets up to one more second once the other two have ended. If it is still running
    // then, the result is none even when the wheel has answered.
    co_await SettledWithin(1s, account);
    co_return AreOutfitsKnown() && account.IsDone() ? check : std::nullopt;
}

} // namespace Code
