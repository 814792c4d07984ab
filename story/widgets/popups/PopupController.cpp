/*
 * Queues notices and shows them in a column, with a pause before each. BuildPopup only adds to the
 * queue; a single run of ShowWaiting empties it until it is empty or the column is full. When a
 * notice closes, the others move up and ShowWaiting is started again if it is not running.
 * `_isPopupCreating` guards that there is one run at a time, so two runs never fill the same free
 * place.
 */
#include "story/widgets/popups/PopupController.h"

#include "platform/Tween.h"
#include "story/menu_bar/TopPanelAnimator.h"
#include "story/rewind/StoryRewindService.h"

namespace Code {

void PopupController::Construct(PopupWindowSystem::Factory& popupWindowFactory,
    IconPopupWindowSystem::Factory& iconPopupWindowFactory, StoryRewindService* rewind, StoryUpperEdge* edge)
{
    _popupWindowFactory = &popupWindowFactory;
    _iconPopupWindowFactory = &iconPopupWindowFactory;
    // Both the rewind service and the edge may be null; the flag that depends on it then stays
    // false.
    if (rewind)
        _subscriptions += rewind->IsPanelVisible.Watch([this](bool isVisible) {
            _isLowered = isVisible;
            emit isLoweredChanged();
        });
    if (edge)
        _subscriptions += edge->IsTaken.Watch([this](bool isTaken) {
            _isBelowBar = isTaken;
            emit isBelowBarChanged();
        });
}

void PopupController::BuildPopup(const QString& text, const QString& imagePath)
{
    _waitingPopupsQueue.push_back({text, imagePath});
    if (!_isPopupCreating)
        Forget(ShowWaiting());
}

Task<> PopupController::ShowWaiting()
{
    constexpr auto delay = 500ms;
    _isPopupCreating = true;
    while (!_waitingPopupsQueue.empty() && _activePopupsList.size() < MaxActivePopups) {
        co_await Delay(delay, Life());
        // Asked after the pause, for the controller may have been hidden meanwhile. The notice
        // stays in the queue until it can be shown.
        co_await WaitUntil([this] { return isVisible(); });
        const auto info = _waitingPopupsQueue.front();
        _waitingPopupsQueue.pop_front();
        CreateAndShowPopup(info);
    }
    _isPopupCreating = false;
}

void PopupController::CreateAndShowPopup(const PopupInfo& info)
{
    auto& popup = CreatePopup(info);
    popup.setParentItem(this);
    // The place is worked out before the notice joins the list, so that only those above it count.
    popup.setY(GetTop(_activePopupsList.size()));
    _activePopupsList.push_back(&popup);
    _subscriptions += popup.OnCloseEvent.Subscribe([this, &popup] {
        // Removed first, so that the ranks close without it and its place counts as free.
        std::erase(_activePopupsList, &popup);
        CloseRanks();
        if (!_isPopupCreating)
            Forget(ShowWaiting());
    });
    popup.Show(true);
}

PopupWindowSystem& PopupController::CreatePopup(const PopupInfo& info)
{
    if (info.ImagePath.isEmpty())
        return _popupWindowFactory->Create(info.Text);
    auto& popup = _iconPopupWindowFactory->Create(info.Text);
    // Not awaited: a slow picture does not hold up the notice.
    Forget(popup.LoadIcon(info.ImagePath));
    return popup;
}

double PopupController::GetTop(size_t place) const
{
    double top = 0;
    // Adds up heights, not current positions, so notices still on the move do not matter. Below
    // two of 40 and 60 the third stands at 120.
    for (size_t i = 0; i < place; ++i)
        top += _activePopupsList[i]->height() + VerticalSpacing;
    return top;
}

void PopupController::CloseRanks()
{
    constexpr auto moveDuration = 500ms;
    for (size_t i = 0; i < _activePopupsList.size(); ++i) {
        auto* popup = _activePopupsList[i];
        const auto move = [popup](double y) { popup->setY(y); };
        Tween(popup->y(), GetTop(i), moveDuration, move, QEasingCurve::Linear).Start(popup->Life());
    }
}

} // namespace Code
