#pragma once

#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/popups/PopupWidget.h"
#include "ui/screens/UIFactory.h"

namespace Code {

// Asks whether a profile is to be deleted. Whoever opens this deletes the profile, and then closes it. Only the gallery
// shows it: the settings ask by a popup (SettingsScreen::AskForDeletion).
class DeleteProfileWidget : public PopupWidget
{
    Q_OBJECT
    Q_PROPERTY(Code::SimpleLoadingScreen* _loadingScreen MEMBER _loadingScreen)
    QML_NAMED_ELEMENT(DeleteProfileWidgetBehaviour)
public:
    struct Factory : UIFactory<DeleteProfileWidget>
    {
    };

    Event<> DeleteEvent;
    Event<> CloseEvent; // the player keeps the profile

    void ShowLoadingScreen() { _loadingScreen->Show(); }
    void HideLoadingScreen() { _loadingScreen->Hide(); }

    Q_INVOKABLE void confirm() { DeleteEvent(); }
    Q_INVOKABLE void keep()
    {
        CloseEvent();
        Close();
    }

private:
    SimpleLoadingScreen* _loadingScreen = nullptr;
};

} // namespace Code
