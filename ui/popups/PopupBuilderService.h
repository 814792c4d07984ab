#pragma once

#include "ui/screens/StoredGameObject.h"
#include "ui/popups/PopupsQueue.h"

namespace Code {

// Popups from a story's own template.
class StoryInfoPopupWidgetFactory
{
public:
    void Construct(Container& container, Templates& templates, UICanvasOverlay& uiCanvas);
    BaseInfoPopupWidget& Create(const QString& popupTemplate);

private:
    Container* _container = nullptr;
    Templates* _templates = nullptr;
    UICanvasOverlay* _uiCanvas = nullptr;
};

class PopupBuilderService : public IPopupBuilderService, public IDisposable
{
public:
    PopupBuilderService();
    void Construct(BaseInfoPopupWidgetFactory& popupsFactory, StoryInfoPopupWidgetFactory& storyPopupsFactory,
        const StoredGameObject& storyTemplates);
    void Dispose() override { _popupsQueue.Stop(); }

    PopupBuilder NewPopup(QString uniqueSlag) override;
    PopupBuilder NewAnimatedPopup(QString uniqueSlag) override;
    PopupBuilder NewStoryPopup(QString uniqueSlag) override;
    PopupBuilder NewStoryAnimatedPopup(QString uniqueSlag) override;

private:
    InfoPopupFactory GetPopupFactory() const;
    InfoPopupFactory GetStoryPopupFactory() const;

    const std::shared_ptr<IPopupAnimation> _defaultAnimation;
    PopupsQueue _popupsQueue;
    BaseInfoPopupWidgetFactory* _popupsFactory = nullptr;
    StoryInfoPopupWidgetFactory* _storyPopupsFactory = nullptr;
    const StoredGameObject* _storyTemplates = nullptr;
};

} // namespace Code
