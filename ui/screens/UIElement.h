#pragma once

#include "platform/Behaviour.h"
#include "platform/Event.h"
#include "platform/Ref.h"

namespace Code {

class UICanvas;

// The base of every screen and widget. Factories make it from a template and put it on a canvas; Close ends it. Hold it
// by Ref: it vanishes at the end of the frame in which it was closed.
class UIElement : public Behaviour
{
    Q_OBJECT
    QML_ELEMENT
public:
    Event<> OnCloseEvent;
    Event<UIElement&> OnCloseElementEvent;

    // Tells the handlers, leaves the canvas and destroys the element, whatever the handlers do.
    Q_INVOKABLE virtual void Close();

protected:
    // What a factory made may be moved into another place; it goes when that place goes.
    void itemChange(ItemChange change, const ItemChangeData& value) override;

private:
    friend UICanvas;
    Ref<UICanvas> _uiCanvas;
};

} // namespace Code
