/*
 * Notes the current guest in the device's preferences once they have something to lose. Look
 * searches the saves and outfits for it, when the list of saves has been read and whenever Number
 * is asked. The start of a chapter and NoteBuyer go straight to Note, which passes over players
 * who aren't guests. Construct must come before Initialize, which subscribes to the services.
 */
#include "menu/settings/DeviceGuest.h"

#include "characters/IOutfitContainerService.h"
#include "platform/SignalBus.h"
#include "save/ISaverService.h"
#include "save/StoriesProgress.h"
#include "server/AuthUserPrefs.h"
#include "server/IAccountService.h"
#include "server/IAuthService.h"
#include "story/gameplay/ChapterSignals.h"

namespace Code {

namespace {

// Opening a story's page already makes a save, in which nothing is begun.
bool IsAnyStoryBegun(const UserStoriesProgressCache& stories)
{
    return std::ranges::any_of(stories.GetStoryIds(), [&](int id) {
        const auto& story = *stories.Find(id);
        // Slots listed as unreadable count as begun, so their guest is noted too.
        return !story.UnreadableSlots.empty() ||
               std::ranges::any_of(story.Slots, [](const auto& slot) { return !slot.second.Chapters.empty(); });
    });
}

} // namespace

void DeviceGuest::Construct(AuthUserPrefs& device, const IAuthService& authService, const IAccountService& account,
    ISaverService& saves, IOutfitContainerService* outfits, SignalBus& signalBus)
{
    _device = &device;
    _authService = &authService;
    _account = &account;
    _saves = &saves;
    _outfits = outfits;
    _signalBus = &signalBus;
}

void DeviceGuest::Initialize()
{
    _subscriptions += _saves->ListRead.Subscribe([this] { Look(); });
    _subscriptions += _signalBus->Subscribe<StartChapterSignal>([this](const auto&) { Note(); });
}

void DeviceGuest::Look()
{
    // Where there is no outfit service, the saves alone decide.
    if (IsAnyStoryBegun(_saves->GetUserStoriesProgressData()) ||
        (_outfits && !_outfits->GetAllPurchasedOutfits().empty()))
        Note();
}

QString DeviceGuest::Number()
{
    // Looks again, as something may have been added since the list was read.
    Look();
    return _device->GetGuest();
}

Task<> DeviceGuest::NoteBuyer()
{
    Note();
    return Finished();
}

void DeviceGuest::Note()
{
    if (_authService->GetAuthStatus() == AuthStatus::Guest)
        _device->NoteGuest(_account->GetUId());
}

bool DeviceGuest::AreOthersLeft() const
{
    return _device->HasLeftGuests();
}

} // namespace Code
