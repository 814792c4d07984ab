/*
 * Fills the rows before the list gets them, then fades the panel in over 320 ms.
 */
#include "story/log/StoryChronicleWidget.h"

namespace Code {

Task<> StoryChronicleWidget::Init()
{
    co_await _rows.Fill(_chronicle->Read(), *_measurer, Life());
    _recycleScroll->SetData(_rows);
    _isEmpty = _rows.GetItemCount() == 0;
    emit filled();
    Tween(0, 1, 320ms, [this](double alpha) { _canvasGroup->SetAlpha(alpha); }).Start(Life());
}

} // namespace Code
