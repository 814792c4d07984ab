import QtQuick
import Game

PopupControllerBehaviour {
    anchors.fill: parent
    anchors.topMargin: Math.max(24, (isLowered ? 390 : isBelowBar ? 216 : Theme.frame.safeTop) - (parent?.y ?? 0))

    Behavior on anchors.topMargin {
        NumberAnimation {
            duration: Theme.motion.fade.ms
        }
    }
}
