#pragma once

#include "ui/popups/BaseInfoPopupWidget.h"
#include "ui/popups/IPopupBuilderService.h"

#include <deque>

namespace Code {

// One popup at a time, first come, first served. Between two that darken the screen it stays dark.
class PopupsQueue : public IInfoPopupsQueue
{
public:
    Task<Ref<IInfoPopupWidget>> AddPopupToQueueWaitForCreation(std::shared_ptr<InfoPopupDesc> description,
        InfoPopupFactory factory, bool once, std::stop_token stop = {}) override;
    bool IsOpen() const { return bool(_currentInstance); }
    // The program ends: nobody gets a popup any more.
    void Stop();

private:
    struct QueueItem
    {
        std::shared_ptr<InfoPopupDesc> Description;
        InfoPopupFactory Factory;
        TaskSource<Ref<IInfoPopupWidget>> Created;
        bool IsHandled = false; // the popup before has left its blackout to this one
        bool IsCanceled = false;

        void Cancel();
    };

    void CreateNextPopup();
    void Create(const std::shared_ptr<QueueItem>& item);
    bool HandleCurrentInstanceHiding();
    void HandleCurrentInstanceClosed();

    Ref<BaseInfoPopupWidget> _currentInstance;
    Subscriptions _currentEvents;
    std::deque<std::shared_ptr<QueueItem>> _queue;
    bool _isStopped = false;
};

} // namespace Code
