/*
 * Shows popups one after another and lets each caller wait for its own. A request becomes a
 * QueueItem, whose Created task ends with the popup, with null if it was cancelled, or with the
 * exception that making it threw. When the current popup closes, the next one is made. OwnPopups
 * stands before the queue, passes requests on and remembers the popups that came of them, so that
 * one level can close its own.
 */
#include "ui/popups/PopupsQueue.h"

#include "platform/Log.h"

namespace Code {

Task<Ref<IInfoPopupWidget>> PopupsQueue::AddPopupToQueueWaitForCreation(
    std::shared_ptr<InfoPopupDesc> description, InfoPopupFactory factory, bool once, std::stop_token stop)
{
    const auto isSame = [&](const auto& item) { return item->Description->UniqueSlag == description->UniqueSlag; };
    // Compares with waiting popups only; the one on the screen has already left _queue.
    if (_isStopped || (once && std::ranges::any_of(_queue, isSame)))
        co_return nullptr;
    const auto item = std::make_shared<QueueItem>();
    item->Description = std::move(description);
    item->Factory = std::move(factory);
    // A token that is already stopped cancels the item right here. It still enters the queue, but
    // is dropped there, and the caller gets null.
    const std::stop_callback cancel(stop, [item] { item->Cancel(); });
    _queue.push_back(item);
    CreateNextPopup();
    co_return co_await item->Created.GetTask();
}

void PopupsQueue::QueueItem::Cancel()
{
    if (Created.IsDone())
        return;
    Log::Info(IsHandled ? "Creation can not be cancelled: popup already handled." : "Creation cancelled");
    IsCanceled = true;
    Created.Finish(nullptr);
}

void PopupsQueue::CreateNextPopup()
{
    while (!_currentInstance && !_queue.empty()) {
        const auto item = _queue.front();
        _queue.pop_front();
        // A cancelled item is still made if the popup before left its blackout to it, because
        // someone has to take that away.
        if (!item->IsCanceled || item->IsHandled)
            Create(item);
    }
}

void PopupsQueue::Create(const std::shared_ptr<QueueItem>& item)
{
    try {
        auto& popup = item->Factory();
        _currentInstance = &popup;
        _currentEvents += popup.OnHiding.Subscribe([this] { return HandleCurrentInstanceHiding(); });
        _currentEvents += popup.OnCloseEvent.Subscribe([this] { HandleCurrentInstanceClosed(); });
        popup.Build(item->Description);
    } catch (const std::exception&) {
        // If the factory itself throws, there is no current popup, and the loop in CreateNextPopup
        // goes on to the next item.
        item->Created.Fail(std::current_exception());
        if (_currentInstance)
            _currentInstance->CloseFinallyForce();
        return;
    }
    if (item->IsCanceled) // nobody would ever close it; it only takes the blackout away
        _currentInstance->Close();
    else
        item->Created.Finish(Ref<IInfoPopupWidget>(_currentInstance));
}

// Whether the popup that is closing takes the blackout with it.
bool PopupsQueue::HandleCurrentInstanceHiding()
{
    // Cancelled items go first, so that the blackout is not left to a popup that will not come.
    while (!_queue.empty() && _queue.front()->IsCanceled)
        _queue.pop_front();
    if (_queue.empty())
        return true;
    auto& next = *_queue.front();
    next.IsHandled = true;
    const bool isDark = _currentInstance->GetAnimationParams().BlackoutCanvasGroup.Alpha() > 0;
    // If the screen is dark and the next popup darkens it too, that one is built dark and the
    // closing one keeps its blackout. If the next does not darken, the result is true and the
    // blackout goes.
    next.Description->IsBlackoutedOnBuild = isDark && next.Description->IsBlackouted;
    return !next.Description->IsBlackouted;
}

void PopupsQueue::HandleCurrentInstanceClosed()
{
    _currentEvents.EndAll();
    // Must be empty before the call below, which makes nothing while a popup is current.
    _currentInstance = nullptr;
    CreateNextPopup();
}

void PopupsQueue::Dispose()
{
    _isStopped = true;
    // Walks a queue already taken out of the member, since finishing a task may resume a caller
    // that comes back here.
    for (const auto queue = std::exchange(_queue, {}); const auto& item : queue)
        item->Cancel();
}

Task<Ref<IInfoPopupWidget>> OwnPopups::AddPopupToQueueWaitForCreation(
    std::shared_ptr<InfoPopupDesc> description, InfoPopupFactory factory, bool once, std::stop_token stop)
{
    std::stop_source unwanted;
    const auto callOff = [&unwanted] { unwanted.request_stop(); };
    // Joins two reasons to call off into one token: the caller's own and the end of this level.
    const std::stop_callback byCaller(stop, callOff), byEnd(_life.get_token(), callOff);
    const auto popup = co_await _queue->AddPopupToQueueWaitForCreation(
        std::move(description), std::move(factory), once, unwanted.get_token());
    std::erase_if(_created, [](const auto& one) { return !one; });
    if (popup)
        _created.push_back(popup);
    co_return popup;
}

void OwnPopups::Close()
{
    // Stays stopped for good, so a later request is cancelled at once and gives null.
    _life.request_stop();
    for (const auto& popup : std::exchange(_created, {}))
        if (popup)
            popup->Close();
}

} // namespace Code
