/*
 * Reads the wheel from the server together with the account and the outfits, and gives an answer
 * only when all of it is known. Where there is no outfit service, the outfits count as known.
 */
#include "economy/fortune_wheel/FortuneWheelReader.h"

#include "economy/fortune_wheel/FortuneWheelServerService.h"
#include "outfits/IOutfitContainerService.h"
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

Task<bool> FortuneWheelReader::RefreshOutfits() const
{
    if (!_outfits)
        co_return true;
    // Both loads are called before either is awaited, and both are awaited before the results are
    // joined, so an unknown box doesn't cut the other short.
    const auto box = _outfits->LoadWheelBoxAsync(), owned = _outfits->RefreshData();
    const bool isBoxKnown = co_await box;
    co_return co_await owned&& isBoxKnown;
}

bool FortuneWheelReader::AreOutfitsKnown() const
{
    return !_outfits || _outfits->IsLoaded();
}

Task<std::optional<FortuneWheelCheckResponseDto>> FortuneWheelReader::ReadAll() const
{
    const auto account = _account->UpdateAccount();
    const auto outfits = RefreshOutfits();
    const auto check = co_await _server->CheckFortuneWheelAsync();
    const bool areOutfitsKnown = co_await outfits;
    // The account gets at most one more second after the rest; if it isn't done by then, the
    // answer is dropped for nullopt.
    co_await SettledWithin(1s, account);
    co_return areOutfitsKnown&& account.IsDone() ? check : std::nullopt;
}

} // namespace Code
