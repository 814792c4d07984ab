import QtQuick
import Game

PopupControllerBehaviour {
    anchors.fill: parent
    anchors.topMargin: Math.max(isLowered ? 390 : 216, (parent?.covered ?? 0) + 24)

    Behavior on anchors.topMargin {
        NumberAnimation {
            duration: Theme.motion.fade.ms
        }
    }
}
