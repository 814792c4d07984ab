/*
 * Hands out builders that pair this level's OwnPopups with a widget factory and, for the animated
 * kinds, one animation that they share. Construct has to run before the New methods, because they
 * read the pointers it stores. Plain and story popups differ only in the factory that is passed to
 * the builder.
 */
#include "ui/popups/PopupBuilderService.h"

#include "ui/popups/SimpleFadeScaleAnimation.h"
#include "ui/popups/StoryInfoPopupWidgetFactory.h"

namespace Code {

PopupBuilderService::PopupBuilderService()
    : _defaultAnimation(std::make_shared<SimpleFadeScaleAnimation>(0.5s, 0.3s, 0.9, 0.9))
{
}

void PopupBuilderService::Construct(PopupsQueue& popupsQueue, BaseInfoPopupWidgetFactory& popupsFactory,
    StoryInfoPopupWidgetFactory& storyPopupsFactory)
{
    _popupsQueue = &popupsQueue;
    _own.ComeFrom(popupsQueue);
    _popupsFactory = &popupsFactory;
    _storyPopupsFactory = &storyPopupsFactory;
}

PopupBuilder PopupBuilderService::NewPopup(QString uniqueSlag)
{
    return PopupBuilder(_own, GetPopupFactory(), std::move(uniqueSlag));
}
PopupBuilder PopupBuilderService::NewAnimatedPopup(QString uniqueSlag)
{
    return PopupBuilder(_own, GetPopupFactory(), std::move(uniqueSlag), _defaultAnimation);
}
PopupBuilder PopupBuilderService::NewStoryPopup(QString uniqueSlag)
{
    return PopupBuilder(_own, GetStoryPopupFactory(), std::move(uniqueSlag));
}
PopupBuilder PopupBuilderService::NewStoryAnimatedPopup(QString uniqueSlag)
{
    return PopupBuilder(_own, GetStoryPopupFactory(), std::move(uniqueSlag), _defaultAnimation);
}

InfoPopupFactory PopupBuilderService::GetPopupFactory() const
{
    // The lambda copies the pointer and not this service, so it may be called after the service is
    // gone, but not after the factory is.
    return [factory = _popupsFactory]() -> BaseInfoPopupWidget& { return factory->Create(); };
}

// The story's template as it is now, not when the popup's turn comes.
InfoPopupFactory PopupBuilderService::GetStoryPopupFactory() const
{
    const auto storyTemplate = _storyPopupsFactory->Template();
    // Without a story template a story popup is made by the plain factory, so callers need not
    // check for one first.
    if (storyTemplate.isEmpty())
        return GetPopupFactory();
    return [factory = _storyPopupsFactory, storyTemplate]() -> BaseInfoPopupWidget& {
        return factory->Create(storyTemplate);
    };
}

} // namespace Code
