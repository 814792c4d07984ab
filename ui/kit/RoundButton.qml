import QtQuick
import Platform
import Game

// A button with a glyph only: `raised` on the ground, `glass` on art, `lamp` where it leads on.
Button {
    id: button

    property string icon
    property real iconRotation: 0
    property string kind: "raised"
    property color iconColour: !interactable ? Theme.colour.dust : kind === "lamp" ? Theme.colour.lampInk : Theme.colour.cream

    implicitWidth: Theme.size.iconButton
    implicitHeight: implicitWidth

    PressBody {
        pressed: button.pressed

        Surface {
            readonly property var rest: Theme.surface[button.kind]

            anchors.fill: parent
            radius: height / 2
            look: !button.interactable ? Theme.surface.closed : button.pressed ? rest.pressed() : rest
        }

        Glyph {
            anchors.centerIn: parent
            width: parent.width * 0.54
            height: width
            name: button.icon
            rotation: button.iconRotation
            color: button.iconColour
        }
    }
}
