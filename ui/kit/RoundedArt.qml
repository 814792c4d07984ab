import QtQuick
import Platform
import Game

// Cuts what is inside to a box with round corners and lays a lit edge over it.
Item {
    id: rounded

    property real radius: Theme.radius.tile
    property var edge: Theme.surface.panel
    default property alias contents: inside.data
    readonly property bool shaders: GraphicsInfo.api !== GraphicsInfo.Software

    Item {
        id: inside
        anchors.fill: parent
        clip: !rounded.shaders
        layer.enabled: rounded.shaders
        layer.smooth: true
        layer.effect: ShaderEffect {
            readonly property real radius: rounded.radius
            readonly property size area: Qt.size(width, height)
            fragmentShader: "qrc:/shaders/round.frag.qsb"
        }
    }

    Surface {
        anchors.fill: parent
        radius: rounded.radius
        look: rounded.edge.filled("transparent", "transparent").flat()
    }
}
