import Platform
import Game

CheatsButtonBehaviour {
    id: cheats

    objectName: "cheats"
    implicitWidth: button.width
    implicitHeight: button.height
    _button: button

    RoundButton {
        id: face
        objectName: "cheatsButton"
        opacity: cheats.isShown ? 1 : 0
        kind: "glass"
        icon: "eye"
    }

    // It is held where nothing can be seen, too.
    Button {
        id: button
        width: face.width
        height: face.height
    }
}
