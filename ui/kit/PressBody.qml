import QtQuick
import Game

// What a button wears: it gives way under the finger and comes back. Where it pays, its light comes up softly.
Item {
    id: body

    property bool pressed: false
    property real press: pressed ? 1 : 0
    property bool isLit: true
    property real light: 1

    // What it looks like in this light.
    function lit(look) {
        return light < 1 ? Theme.surface.closed.towards(look, light) : look;
    }
    // Between light ink on a dark button and dark ink on a light one nothing could be read.
    function ink(colour) {
        return light < 0.35 ? Theme.colour.dust : colour;
    }

    onIsLitChanged: if (isLit)
        rising.restart()

    anchors.fill: parent
    scale: 1 - 0.02 * press
    transform: Translate {
        y: 4 * body.press
    }

    NumberAnimation {
        id: rising
        target: body
        property: "light"
        from: 0
        to: 1
        duration: Theme.motion.fade.ms
        easing.type: Theme.motion.fade.easing
    }

    Behavior on press {
        NumberAnimation {
            duration: body.pressed ? Theme.motion.press.ms : Theme.motion.release.ms
            easing.type: body.pressed ? Theme.motion.press.easing : Theme.motion.release.easing
        }
    }
}
