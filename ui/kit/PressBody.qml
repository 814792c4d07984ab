import QtQuick
import Game

// What a button wears: it gives way under the finger and comes back.
Item {
    id: body

    property bool pressed: false
    property real press: pressed ? 1 : 0

    anchors.fill: parent
    scale: 1 - 0.02 * press
    transform: Translate {
        y: 4 * body.press
    }

    Behavior on press {
        NumberAnimation {
            duration: body.pressed ? Theme.motion.press.ms : Theme.motion.release.ms
            easing.type: body.pressed ? Theme.motion.press.easing : Theme.motion.release.easing
        }
    }
}
