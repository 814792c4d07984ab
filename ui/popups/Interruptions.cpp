/*
 * Lets callers share one hold, and delays the creation of popups for as long as anybody keeps it.
 */
#include "ui/popups/Interruptions.h"

namespace Code {

std::shared_ptr<const void> Interruptions::KeepAway()
{
    if (const auto kept = _hold.lock())
        return kept;
    const TaskSource<> over;
    // It owns nothing: the pointer only has to be non-null, and its deleter ends the wait when the
    // last copy goes.
    const std::shared_ptr<const void> hold(this, [over](const void*) { over.Finish(); });
    _hold = hold;
    _isOver = over.GetTask();
    return hold;
}

Task<PopupBuilder::Popup> Interruptions::Create(PopupBuilder popup, std::stop_token stop, bool once) const
{
    // Asked again after each wait, since a new hold may have begun meanwhile.
    while (!_isOver.IsDone())
        co_await Within(_isOver, stop);
    co_return co_await popup.Create(stop, once);
}

Task<> Interruptions::CreateAndShow(PopupBuilder popup) const
{
    if (const auto created = co_await Create(std::move(popup), {}, true))
        co_await created->Show();
}

} // namespace Code
