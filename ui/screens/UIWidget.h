#pragma once

#include "ui/screens/UIElement.h"

namespace Code {

// Anything smaller than a screen: a popup, a notice, a card.
class UIWidget : public UIElement
{
    Q_OBJECT
    QML_ELEMENT
};

} // namespace Code
