#pragma once

#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

class IMainMenuScreensManager;
class IPopupBuilderService;

// Offers the newcomer's pack.
class NewbieWidget : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(NewbieWidgetBehaviour)
public:
    struct Factory : UIFactory<NewbieWidget>
    {
    };

    void Construct(IMainMenuScreensManager& mainMenuScreensManager, IPopupBuilderService& popups);

    // Its time is over: says so, and closes.
    void Expire();

private:
    IMainMenuScreensManager* _mainMenuScreensManager = nullptr;
    IPopupBuilderService* _popups = nullptr;
};

} // namespace Code
