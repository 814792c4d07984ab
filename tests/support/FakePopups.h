/*
 * Takes the place of both the popup builder and the popup queue: each builder it hands out gets
 * this same object as its queue, and a popup queued here leaves its slag in one list.
 */
#pragma once

#include "ui/popups/IPopupBuilderService.h"

namespace Code {

// Notes what the player would have been told.
struct FakePopups : IPopupBuilderService, IInfoPopupsQueue
{
    std::vector<QString> shown;

    Task<Ref<IInfoPopupWidget>> AddPopupToQueueWaitForCreation(
        std::shared_ptr<InfoPopupDesc> description, InfoPopupFactory, bool, std::stop_token) override
    {
        shown.push_back(description->UniqueSlag);
        // Done at once and with a null widget, as nothing is drawn here.
        return Finished(Ref<IInfoPopupWidget>());
    }
    PopupBuilder NewPopup(QString slag) override { return PopupBuilder(*this, {}, slag); }
    PopupBuilder NewAnimatedPopup(QString slag) override { return NewPopup(slag); }
    PopupBuilder NewStoryPopup(QString slag) override { return NewPopup(slag); }
    PopupBuilder NewStoryAnimatedPopup(QString slag) override { return NewPopup(slag); }
};

} // namespace Code
