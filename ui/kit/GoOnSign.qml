import QtQuick
import Platform
import Game

// All is read: a tap leads on. It breathes when it appears, then rests: for each frame the whole window is drawn.
Ring {
    id: sign

    width: 30
    height: width
    thickness: 0.28
    color: Theme.colour.lamp

    SequentialAnimation on opacity {
        running: sign.visible
        loops: 2

        OpacityAnimator {
            from: 1
            to: 0.55
            duration: Theme.motion.breathe.ms
            easing.type: Theme.motion.breathe.easing
        }
        OpacityAnimator {
            from: 0.55
            to: 1
            duration: Theme.motion.breathe.ms
            easing.type: Theme.motion.breathe.easing
        }
    }
}
