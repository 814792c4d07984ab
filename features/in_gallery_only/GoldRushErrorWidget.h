#pragma once

#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

// Tells over a story that the gold rush has ended meanwhile. Only the gallery shows it.
class GoldRushErrorWidget : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(GoldRushErrorWidgetBehaviour)
public:
    struct Factory : UIElementFactory<GoldRushErrorWidget>
    {
    };
};

} // namespace Code
