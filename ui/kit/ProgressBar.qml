import QtQuick
import Platform
import Game

// How far something has come, from 0 to 1.
Surface {
    id: bar

    property real value: 0
    property color from: Theme.colour.lampDeep
    property color to: Theme.colour.lampLight

    implicitWidth: 300
    implicitHeight: Theme.size.progress
    radius: height / 2
    look: Theme.surface.sunk

    Rectangle {
        readonly property real room: bar.width - 8

        x: 4
        y: 4
        visible: bar.value > 0
        width: Math.max(height, room * Math.min(bar.value, 1))
        height: parent.height - 8
        radius: height / 2
        gradient: Gradient {
            orientation: Gradient.Horizontal
            GradientStop {
                position: 0
                color: bar.from
            }
            GradientStop {
                position: 1
                color: bar.to
            }
        }

        Rectangle {
            x: parent.radius / 2
            y: parent.height * 0.08
            width: parent.width - parent.radius
            height: parent.height / 3
            radius: height / 2
            color: Theme.faded(Theme.colour.cream, 0.3)
        }
    }
}
