/*
 * Closes the elements on the main and story canvases when a scene ends, and clears the overlay
 * except for its loading screen. The signal's subscription lasts from Initialize to Dispose.
 */
#include "ui/screens/ScreensOfScene.h"

#include "platform/SceneObjects.h"
#include "ui/loading/LoadingScreen.h"
#include "ui/screens/UIScreenService.h"

namespace Code {

void ScreensOfScene::Construct(UIScreenService& screens, SignalBus& signalBus)
{
    _screens = &screens;
    _signalBus = &signalBus;
}

void ScreensOfScene::Initialize()
{
    _ends = _signalBus->Subscribe<SceneEndedSignal>([this](const auto&) { CloseAll(); });
}

void ScreensOfScene::CloseAll() const
{
    for (UICanvas* canvas : {&_screens->Canvas(), static_cast<UICanvas*>(&_screens->CanvasElement())})
        for (auto* item : canvas->Container().childItems())
            if (auto* element = qobject_cast<UIElement*>(item))
                element->Close();
    _screens->CanvasOverlay().Clear<LoadingScreen>();
}

} // namespace Code
