#pragma once

#include "platform/Container.h"
#include "ui/popups/BaseInfoPopupWidget.h"
#include "ui/popups/IPopupBuilderService.h"

#include <deque>

namespace Code {

// One popup at a time, first come, first served. Between two that darken the screen it stays dark.
class PopupsQueue : public IInfoPopupsQueue, public IDisposable
{
public:
    Task<Ref<IInfoPopupWidget>> AddPopupToQueueWaitForCreation(std::shared_ptr<InfoPopupDesc> description,
        InfoPopupFactory factory, bool once, std::stop_token stop = {}) override;
    bool IsOpen() const { return bool(_currentInstance); }
    // The program ends: nobody gets a popup any more.
    void Dispose() override;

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

// What one level of the composition has shown of the queue that all share: the application, or a scene, whose popups
// close with it.
class OwnPopups : public IInfoPopupsQueue
{
public:
    void ComeFrom(PopupsQueue& queue) { _queue = &queue; }
    Task<Ref<IInfoPopupWidget>> AddPopupToQueueWaitForCreation(std::shared_ptr<InfoPopupDesc> description,
        InfoPopupFactory factory, bool once, std::stop_token stop = {}) override;
    void Close();

private:
    PopupsQueue* _queue = nullptr;
    std::stop_source _life;
    std::vector<Ref<IInfoPopupWidget>> _created;
};

} // namespace Code
