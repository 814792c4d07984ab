import QtQuick
import Platform
import Game

// The turning ring. Where the wait is long it turns once in a while: for each frame the whole window is drawn.
Ring {
    id: ring
    implicitWidth: 132
    height: width
    value: 0.3
    color: Theme.colour.lamp
    track: Theme.faded(color, 0.2)

    component Turns: RotationAnimator {
        target: ring
        from: 0
        to: 360
        duration: Theme.motion.spinner.ms
    }

    SequentialAnimation {
        running: ring.visible // otherwise the window would be drawn for nothing

        Turns {
            loops: 10
        }
        SequentialAnimation {
            loops: Animation.Infinite

            PauseAnimation {
                duration: 10000
            }
            Turns {}
        }
    }
}
