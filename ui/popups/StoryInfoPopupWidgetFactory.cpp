/*
 * Makes a popup from a named template and hands it to the overlay canvas. Construct has to run
 * before Create, which works through the pointers kept there.
 */
#include "ui/popups/StoryInfoPopupWidgetFactory.h"

#include "ui/popups/BaseInfoPopupWidget.h"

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
    // Place only gives it a parent; being listed lets the overlay's Clear close it.
    _uiCanvas->AddToUIElements(popup);
    return popup;
}

} // namespace Code
