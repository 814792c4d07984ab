#include "ui/popups/PopupBuilderService.h"

#include "ui/popups/SimpleFadeScaleAnimation.h"

namespace Code {

void StoryInfoPopupWidgetFactory::Construct(Container& container, Templates& templates, UICanvasOverlay& uiCanvas)
{
    _container = &container;
    _templates = &templates;
    _uiCanvas = &uiCanvas;
}

BaseInfoPopupWidget& StoryInfoPopupWidgetFactory::Create(const QString& popupTemplate)
{
    auto& popup = _templates->Create<BaseInfoPopupWidget>(popupTemplate, *_container);
    _uiCanvas->Place(popup);
    _uiCanvas->AddToUIElements(popup);
    return popup;
}

PopupBuilderService::PopupBuilderService()
    : _defaultAnimation(std::make_shared<SimpleFadeScaleAnimation>(0.5s, 0.3s, 0.9, 0.9))
{
}

void PopupBuilderService::Construct(BaseInfoPopupWidgetFactory& popupsFactory,
    StoryInfoPopupWidgetFactory& storyPopupsFactory, const StoredGameObject& storyTemplates)
{
    _popupsFactory = &popupsFactory;
    _storyPopupsFactory = &storyPopupsFactory;
    _storyTemplates = &storyTemplates;
}

PopupBuilder PopupBuilderService::NewPopup(QString uniqueSlag)
{
    return PopupBuilder(_popupsQueue, GetPopupFactory(), std::move(uniqueSlag));
}
PopupBuilder PopupBuilderService::NewAnimatedPopup(QString uniqueSlag)
{
    return PopupBuilder(_popupsQueue, GetPopupFactory(), std::move(uniqueSlag), _defaultAnimation);
}
PopupBuilder PopupBuilderService::NewStoryPopup(QString uniqueSlag)
{
    return PopupBuilder(_popupsQueue, GetStoryPopupFactory(), std::move(uniqueSlag));
}
PopupBuilder PopupBuilderService::NewStoryAnimatedPopup(QString uniqueSlag)
{
    return PopupBuilder(_popupsQueue, GetStoryPopupFactory(), std::move(uniqueSlag), _defaultAnimation);
}

InfoPopupFactory PopupBuilderService::GetPopupFactory() const
{
    return [factory = _popupsFactory]() -> BaseInfoPopupWidget& { return factory->Create(); };
}

// The story's template as it is now, not when the popup's turn comes.
InfoPopupFactory PopupBuilderService::GetStoryPopupFactory() const
{
    const auto storyTemplate = _storyTemplates->StoryInfoPopupWidget;
    if (storyTemplate.isEmpty())
        return GetPopupFactory();
    return [factory = _storyPopupsFactory, storyTemplate]() -> BaseInfoPopupWidget& {
        return factory->Create(storyTemplate);
    };
}

} // namespace Code
