/*
 * Starts five seconds of countdown on waking and raises Watched when they are over.
 */
#include "economy/ads/PracticeAdWidget.h"

namespace Code {

void PracticeAdWidget::Awake()
{
    _ticks = _countdown.Left().Watch([this](qint64) { emit secondsLeftChanged(); });
    _countdown.Start(5000, [this] { Watched(); });
}

} // namespace Code
