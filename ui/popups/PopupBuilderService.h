/*
 * Declares the service through which one level of the program starts its popups on the common
 * queue. Dispose calls off and closes only what came through this service, and leaves the popups
 * of other levels alone.
 */
#pragma once

#include "ui/popups/PopupsQueue.h"

namespace Code {

class StoryInfoPopupWidgetFactory;

// Of the application, and of each scene for what belongs to it.
class PopupBuilderService : public IPopupBuilderService, public IDisposable
{
public:
    PopupBuilderService();
    void Construct(PopupsQueue& popupsQueue, BaseInfoPopupWidgetFactory& popupsFactory,
        StoryInfoPopupWidgetFactory& storyPopupsFactory);
    void Dispose() override { _own.Close(); }

    // Asks the common queue, so it is also true while another level's popup is up. Needs Construct
    // first: the pointer is null until then.
    bool IsOpen() const override { return _popupsQueue->IsOpen(); }
    PopupBuilder NewPopup(QString uniqueSlag) override;
    PopupBuilder NewAnimatedPopup(QString uniqueSlag) override;
    PopupBuilder NewStoryPopup(QString uniqueSlag) override;
    PopupBuilder NewStoryAnimatedPopup(QString uniqueSlag) override;

private:
    InfoPopupFactory GetPopupFactory() const;
    InfoPopupFactory GetStoryPopupFactory() const;

    const std::shared_ptr<IPopupAnimation> _defaultAnimation;
    PopupsQueue* _popupsQueue = nullptr;
    OwnPopups _own;
    BaseInfoPopupWidgetFactory* _popupsFactory = nullptr;
    StoryInfoPopupWidgetFactory* _storyPopupsFactory = nullptr;
};

} // namespace Code
