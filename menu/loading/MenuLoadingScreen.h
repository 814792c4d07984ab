#pragma once

#include "platform/Progress.h"
#include "ui/loading/LoadingScreen.h"

namespace Code {

class IRequestService;

// Covers the menu while it loads, and shows how far that is.
class MenuLoadingScreen
{
public:
    void Construct(LoadingScreen::Factory& screens, ILocalizationManager& localization, IRequestService& requests);

    // Shows how far the loading is, and with `isDetailed` also what it is doing.
    void Show(bool isDetailed);
    void Close();
    const ContextProgress& Progress() const { return _progress; }

private:
    LoadingScreen::Factory* _screens = nullptr;
    ILocalizationManager* _localization = nullptr;
    IRequestService* _requests = nullptr;

    Ref<LoadingScreen> _screen;
    ContextProgress _progress;
};

} // namespace Code
