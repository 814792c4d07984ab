/*
 * Creates a new loading screen at each Show, picks how it displays progress, and keeps the
 * function through which the loader reports. Show has to come before Progress is used, for until
 * then that function is empty.
 */
#include "menu/loading/MenuLoadingScreen.h"

#include "server/IRequestService.h"
#include "ui/loading/ProgressStrategies.h"

namespace Code {

void MenuLoadingScreen::Construct(
    LoadingScreen::Factory& screens, ILocalizationManager& localization, IRequestService& requests)
{
    _screens = &screens;
    _localization = &localization;
    _requests = &requests;
}

void MenuLoadingScreen::Show(bool isDetailed)
{
    auto& screen = _screens->Create(true);
    _screen = &screen;
    screen.OperationText().setVisible(isDetailed);
    if (isDetailed)
        screen.SetProgressUpdateStrategy(
            std::make_unique<OperationProgressStrategy>(screen.PercentText(), screen.OperationText()));
    else
        screen.SetProgressUpdateStrategy(std::make_unique<PercentageProgressStrategy>(screen.PercentText()));
    screen.SetStatusStrategy(std::make_unique<RandomStatusProgressStrategy>(screen.StatusText(), *_localization));
    screen.MoveWithEach(_requests->AnsweredEvent);
    // Captures the screen, not this object, so a copy handed out earlier goes on reporting to its
    // own screen.
    _progress = [screen = _screen](const ProgressContext& progress) {
        if (screen)
            screen->UpdateProgress(progress);
    };
}

void MenuLoadingScreen::Close()
{
    // Also called where nothing was shown, as after a story in the same language.
    if (_screen)
        _screen->Close();
}

} // namespace Code
