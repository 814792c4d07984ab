/*
 * Starts with the loading screen over invisible content; Show swaps the two, and a click on the
 * button raises needsRestart.
 */
#include "menu/widgets/ClearCacheWidget.h"

namespace Code {

void ClearCacheWidget::Awake()
{
    _clicks = _okButton->Clicked.Subscribe([this] {
        _needsRestart = true;
        emit needsRestartChanged();
    });
    _simpleLoadingScreen->Show();
    _canvasGroup->SetAlpha(0);
}

void ClearCacheWidget::Show()
{
    _simpleLoadingScreen->Hide();
    _canvasGroup->SetAlpha(1);
}

} // namespace Code
