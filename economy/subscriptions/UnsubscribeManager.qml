import QtQuick
import Platform
import Game

// The button; the place that waits is given by the screen that has it (_loadingScreen).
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
