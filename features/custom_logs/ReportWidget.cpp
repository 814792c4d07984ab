/*
 * Opens the support page outside the app and then closes the popup.
 */
#include "features/custom_logs/ReportWidget.h"

#include "core/Settings.h"

#include <QDesktopServices>

namespace Code {

void ReportWidget::openSupport()
{
    QDesktopServices::openUrl(Settings::SupportUrl());
    Close();
}

} // namespace Code
