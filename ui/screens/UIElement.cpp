/*
 * Ends an element step by step, handlers first, then its canvas, then itself, and lets an element
 * on a canvas be owned by whatever item it is moved into.
 */
#include "ui/screens/UIElement.h"

#include "platform/Log.h"
#include "ui/screens/UICanvas.h"

namespace Code {

void UIElement::Close()
{
    // Each event gets its own try, so a std::exception from one can't keep the other, the removal
    // or Destroy from running.
    const auto tell = [this](const auto& event, auto&... element) {
        try {
            event(element...);
        } catch (const std::exception& error) {
            Log::Error(QString("[%1] a close handler failed: %2").arg(metaObject()->className(), error.what()));
        }
    };
    tell(OnCloseEvent);
    tell(OnCloseElementEvent, *this);
    if (_uiCanvas)
        _uiCanvas->RemoveUIElement(*this);
    Destroy();
}

void UIElement::itemChange(ItemChange change, const ItemChangeData& value)
{
    Behaviour::itemChange(change, value);
    if (change == ItemParentHasChanged && value.item && _uiCanvas)
        setParent(value.item);
}

} // namespace Code
