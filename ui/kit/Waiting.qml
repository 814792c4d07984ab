import QtQuick
import Platform
import Game

// The turning ring.
Ring {
    id: ring
    implicitWidth: 132
    height: width
    value: 0.3
    color: Theme.colour.lamp
    track: Theme.faded(color, 0.2)

    RotationAnimator on rotation {
        running: ring.visible // otherwise the window would be drawn for nothing
        from: 0
        to: 360
        duration: Theme.motion.spinner.ms
        loops: Animation.Infinite
    }
}
