/*
 * Keeps the busy products in a map, each with a cover or without, and counts the living covers.
 * Begin() adds a product with its cover, Resume() without one; AwaitCredit() lifts the cover after
 * a while but leaves the product busy, and End() removes both.
 */
#include "economy/purchases/PurchaseProgress.h"

#include "platform/SettledWithin.h"
#include "server/IAccountService.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

namespace {
constexpr Seconds Patience = 15s;
}

void PurchaseProgress::Construct(IAccountService& accountService, IPopupBuilderService& popups)
{
    _accountService = &accountService;
    _popups = &popups;
}

void PurchaseProgress::Initialize()
{
    _userChange = _accountService->userIdProperty().Watch([this](const QString&) { EndAll(); });
}

PurchaseProgress::Cover PurchaseProgress::MakeCover()
{
    _isCovered = ++_covers > 0;
    // A shared_ptr runs its deleter even for null, so dropping the last copy lowers the count.
    // With two covers it goes 2, 1, 0, and only 0 uncovers.
    return Cover(nullptr, [this](void*) { _isCovered = --_covers > 0; });
}

void PurchaseProgress::Begin(const QString& innerId)
{
    _busy[innerId] = MakeCover();
    Changed();
}

void PurchaseProgress::Resume(const QString& innerId)
{
    if (_busy.try_emplace(innerId).second)
        Changed();
}

void PurchaseProgress::AwaitCredit(const QString& innerId)
{
    if (const auto busy = _busy.find(innerId); busy != _busy.end())
        Forget(Uncover(innerId, busy->second));
}

Task<> PurchaseProgress::Uncover(QString innerId, std::weak_ptr<void> cover)
{
    co_await DelayRealtime(Patience);
    // The purchase has ended, or a new Begin() has replaced the cover, which must then stay.
    if (cover.expired())
        co_return; // in time
    // Set to null and not erased: the screens are free, but the product stays busy.
    _busy[innerId] = nullptr;
    co_await NewSimpleOkPopup(
        *_popups, "Purchase.Late.Header", "Purchase.Late.Description", "GameUpdateWidget.Ok", "PurchaseProgress.Late")
        .CreateAndShow();
}

void PurchaseProgress::End(const QString& innerId)
{
    if (_busy.erase(innerId))
        Changed();
}

void PurchaseProgress::EndAll()
{
    if (!std::exchange(_busy, {}).empty())
        Changed();
}

void PurchaseProgress::CoverDuring(const Task<>& work)
{
    // The callback owns the cover, so it lasts until the work settles or 15 seconds have passed.
    SettledWithin(Patience, work).WhenDone([cover = MakeCover()] {});
}

} // namespace Code
