import QtQuick
import Platform
import Game

// The button. The screen that has it gives it `_loadingScreen`, which covers the screen while the player waits.
UnsubscribeManagerBehaviour {
    id: manager

    implicitWidth: 984
    implicitHeight: isSubscribed ? button.implicitHeight : 0

    GameButton {
        id: button
        objectName: "changeRenewal"
        visible: manager.isSubscribed
        width: parent.width
        interactable: !manager.isBusy
        text: Localisation.text(manager.isCancelled ? "Profile.Subscribe" : "Profile.Unsubscribe")
        onClicked: manager.OnClickButton()
    }
}
