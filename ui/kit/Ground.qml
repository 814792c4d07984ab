import QtQuick
import Game

// What menu screens stand on, to the edges of the window: night, with one lamp above it. See-through colours make it a
// veil with a pool of light.
Item {
    id: ground

    anchors {
        topMargin: -edges.above
        bottomMargin: -edges.below
        leftMargin: -edges.before
        rightMargin: -edges.after
    }

    property real light: 0.33
    property real lampY: -70
    property size reach: Qt.size(900, 720)
    property real end: 0 // where it has faded, for one that lies over something
    property real fading: 36 // over how much of its height

    property color upper: "#3A222A"
    property color middle: Theme.colour.night1
    property color lower: Theme.colour.night0

    SafeEdges {
        id: edges
    }

    Rectangle {
        anchors.fill: parent
        visible: GraphicsInfo.api === GraphicsInfo.Software
        gradient: Gradient {
            GradientStop {
                position: 0
                color: ground.upper
            }
            GradientStop {
                position: 0.45
                color: ground.middle
            }
            GradientStop {
                position: 1
                color: ground.lower
            }
        }
    }

    ShaderEffect {
        readonly property size area: Qt.size(width, height)
        readonly property point lamp: Qt.point(width / 2, ground.lampY)
        readonly property size reach: ground.reach
        readonly property point fades: ground.end > 0 ? Qt.point(ground.end - ground.fading, ground.end) : Qt.point(height + 1, height + 2)
        readonly property color upper: ground.upper
        readonly property color middle: ground.middle
        readonly property color lower: ground.lower
        readonly property color glow: Theme.faded(Theme.colour.lampDeep, ground.light)

        anchors.fill: parent
        blending: ground.upper.a < 1 || ground.end > 0
        fragmentShader: "qrc:/shaders/ground.frag.qsb"
    }
}
