#pragma once

#include "story/screen/IStoryScreen.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

// The story rests from now on until the popup has closed.
inline Task<> ShowOverStory(IStoryScreen& screen, PopupBuilder popup, std::stop_token stop)
{
    const auto cover = screen.Cover();
    if (const auto shown = co_await popup.CreateAndShow(stop))
        co_await shown->WaitForClose();
}

} // namespace Code
