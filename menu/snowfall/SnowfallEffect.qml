import QtQuick
import Game

ParticlesLayer {
    anchors {
        fill: parent
        topMargin: -edges.above
        bottomMargin: -edges.below
        leftMargin: -edges.before
        rightMargin: -edges.after
    }
    count: 240
    seconds: 14
    colour: "#e6fff8ee"
    cover: 0.5
    radius: 0.0016
    depth: 4
    speed: Qt.vector2d(0.006, 0.05)
    waver: Qt.vector2d(0.012, 0.12)
    area: Qt.rect(-0.1, -0.6, 1.2, 1.5)

    SafeEdges {
        id: edges
    }
}
