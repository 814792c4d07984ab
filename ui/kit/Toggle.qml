import QtQuick
import Platform
import Game

// On or off. It doesn't switch by itself: whoever owns the setting sets `on`.
Button {
    id: toggle

    property bool on: false
    property bool touched: false // it slides for the player, not when its screen opens

    implicitWidth: 132
    implicitHeight: 72
    onPressedChanged: touched = true

    Surface {
        anchors.fill: parent
        radius: height / 2
        look: !toggle.interactable ? Theme.surface.closed : toggle.on ? Theme.surface.lamp : Theme.surface.sunk
    }

    Ring {
        x: toggle.on ? toggle.width - width - 7 : 7
        anchors.verticalCenter: parent.verticalCenter
        width: 58
        height: width
        thickness: 0.27
        color: toggle.on && toggle.interactable ? Theme.colour.lampInk : Theme.colour.dust

        Behavior on x {
            enabled: toggle.touched
            NumberAnimation {
                duration: Theme.motion.fade.ms
                easing.type: Theme.motion.fade.easing
            }
        }
    }
}
