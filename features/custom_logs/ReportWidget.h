#pragma once

#include "ui/popups/PopupWidget.h"
#include "ui/screens/UIFactory.h"

namespace Code {

// Says that a report was copied, and leads to those who should get it.
class ReportWidget : public PopupWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(ReportWidgetBehaviour)
public:
    struct Factory : OverlayUIFactory<ReportWidget>
    {
    };

    Q_INVOKABLE void openSupport();
};

} // namespace Code
