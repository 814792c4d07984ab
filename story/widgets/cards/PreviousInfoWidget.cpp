/*
 * Leaves the title card once: waits for the Leaving handlers under a loading cover, then fades out
 * and calls OnClose.
 */
#include "story/widgets/cards/PreviousInfoWidget.h"

namespace Code {

namespace {

constexpr Seconds TimeInTheDark = 0.75s;

} // namespace

void PreviousInfoWidget::begin()
{
    if (!std::exchange(_isClosing, true))
        Forget(Leave());
}

Task<> PreviousInfoWidget::Leave()
{
    {
        // Ends with this block, before the blackout starts.
        const LoadingCover cover(*_loadingScreen);
        for (const auto handlers = Leaving(); const auto& handler : handlers)
            co_await handler;
    }
    _blackout->ChangeVisibility(1, 0s, TimeInTheDark, false, [this] { OnClose(); });
}

} // namespace Code
