#pragma once

#include <QString>

namespace Code {

class BaseInfoPopupWidget;
class Container;
class Templates;
class UICanvasOverlay;

// Popups from the template that the open story brings.
class StoryInfoPopupWidgetFactory
{
public:
    void Construct(Container& container, Templates& templates, UICanvasOverlay& uiCanvas);
    // Empty for a story without one: then its popups are the usual ones.
    void UseTemplate(const QString& name) { _template = name; }
    const QString& Template() const { return _template; }
    BaseInfoPopupWidget& Create(const QString& popupTemplate);

private:
    Container* _container = nullptr;
    Templates* _templates = nullptr;
    UICanvasOverlay* _uiCanvas = nullptr;
    QString _template;
};

} // namespace Code
