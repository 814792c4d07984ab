/*
 * Keeps the server's list of what the player bought in the stories and answers questions from that
 * copy. Fetch replaces the copy as a whole, and a change of user empties it. Outfits are also held
 * in two sets over all stories, one from the server's list and one filled by AddOutfit.
 */
#include "economy/InGamePurchasesService.h"

#include "server/IAccountService.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"

namespace Code {

namespace {
constexpr auto GET_PURCHASES = "user/data/get_purchases";
}

void InGamePurchasesService::Construct(
    IAppServerService& appServerService, IRequestService& requestService, IAccountService& accountService)
{
    _appServerService = &appServerService;
    _requestService = &requestService;
    _accountService = &accountService;
}

void InGamePurchasesService::Initialize()
{
    _userChange = _accountService->userIdProperty().Watch([this](const QString& user) {
        // Stores the new id and tests the old one. From no user to "7" the purchases stay; from
        // "7" to "8", or to none, they are forgotten.
        if (std::exchange(_user, user).isEmpty()) // after a login the purchases may come before the id
            return;
        _purchases = {};
        _isTold = false;
        _outfits.clear();
        _toldOutfits.clear();
    });
}

Task<> InGamePurchasesService::Fetch(bool isPatient, std::stop_token stop)
{
    const auto user = _user;
    auto request = RequestData::Get(_appServerService->GetBackendURL() + GET_PURCHASES);
    request.IsPatient = isPatient;
    request.Source = std::move(stop);
    auto answer = co_await _requestService->Ask<InGamePurchasesDto>(std::move(request));
    // Comes before the test for a record, so that a caller can tell a cancelled request from a
    // failed one.
    if (answer.Status == RequestProcessStatus::Cancelled)
        throw Cancelled();
    if (!answer.Record)
        throw std::runtime_error("Failed to retrieve purchase data.");
    // Drops an answer meant for another user or asked for before the one already held. If requests
    // from seconds 10 and 12 are answered in reverse order, the one from 10 changes nothing, and
    // the task still ends normally.
    if ((!user.isEmpty() && user != _user) || answer.AskedAt < _toldAt)
        co_return;
    _toldAt = answer.AskedAt;
    _purchases = std::move(*answer.Record);
    _isTold = true;
    // `_outfits` is left alone: an outfit the player has just got may be missing from this list.
    _toldOutfits.clear();
    for (const auto& [_, outfits] : _purchases.images)
        _toldOutfits.insert(outfits.begin(), outfits.end());
}

bool InGamePurchasesService::IsOutfitPurchased(int id) const
{
    return _outfits.contains(id) || _toldOutfits.contains(id);
}

// A story without an entry counts as nothing bought.
bool InGamePurchasesService::Has(const InGamePurchasesDto::Bought& bought, int storyId, int id)
{
    const auto story = bought.find(storyId);
    return story != bought.end() && std::ranges::find(story->second, id) != story->second.end();
}

} // namespace Code
