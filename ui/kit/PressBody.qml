import QtQuick
import Platform
import Game

// What a button wears: it gives way under the finger and comes back.
Item {
    id: body

    required property Button button
    property real press: button.pressed ? 1 : 0

    width: button.width
    height: button.height
    y: 4 * press
    scale: 1 - 0.02 * press

    Behavior on press {
        NumberAnimation {
            duration: body.button.pressed ? Theme.motion.press.ms : Theme.motion.release.ms
            easing.type: body.button.pressed ? Theme.motion.press.easing : Theme.motion.release.easing
        }
    }
}
