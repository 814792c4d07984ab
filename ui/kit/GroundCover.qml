import QtQuick
import Game

// The ground goes on over what is scrolled up, which fades at its lower edge.
Item {
    id: cover

    property real groundHeight
    property real fading: 36 // what lies on it should end above

    SafeEdges {
        id: edges
    }

    Item {
        x: -edges.before
        y: -edges.above
        width: cover.width + edges.before + edges.after
        height: cover.height + edges.above
        clip: true

        Ground {
            width: parent.width
            height: cover.groundHeight + edges.above + edges.below
            end: parent.height
            fading: cover.fading
        }

        MouseArea {
            anchors.fill: parent
        }
    }
}
