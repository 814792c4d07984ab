import QtQuick
import Platform
import Game

// Fades in where it comes later than what stands around it.
Picture {
    opacity: implicitWidth > 0 ? 1 : 0

    Behavior on opacity {
        NumberAnimation {
            duration: Theme.motion.fade.ms
            easing.type: Theme.motion.fade.easing
        }
    }
}
