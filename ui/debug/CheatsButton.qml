import Platform
import Game

CheatsButtonBehaviour {
    id: cheats

    objectName: "cheats"
    implicitWidth: button.width
    implicitHeight: button.height
    _button: button

    RoundButton {
        id: button
        objectName: "cheatsButton"
        opacity: cheats.isShown ? 1 : 0
        kind: "glass"
        icon: "eye"
    }
}
