import QtQuick
import Platform
import Game

// On or off. It doesn't switch by itself: whoever owns the setting sets `on`.
Button {
    id: toggle

    property bool on: false

    implicitWidth: 132
    implicitHeight: 72

    Surface {
        anchors.fill: parent
        radius: height / 2
        look: !toggle.interactable ? Theme.surface.closed : toggle.on ? Theme.surface.lamp : Theme.surface.sunk
    }

    Ring {
        x: toggle.on ? toggle.width - width - 8 : 8
        anchors.verticalCenter: parent.verticalCenter
        width: 56
        height: width
        thickness: 0.27
        color: toggle.on && toggle.interactable ? Theme.colour.lampInk : Theme.colour.dust

        Behavior on x {
            NumberAnimation {
                duration: Theme.motion.fade.ms
                easing.type: Theme.motion.fade.easing
            }
        }
    }
}
