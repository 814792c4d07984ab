import QtQuick
import Game

// Fills the screen in which it stands, and goes on to the edges of the window: for pictures and whatever covers all.
Item {
    anchors {
        fill: parent
        topMargin: -edges.above
        bottomMargin: -edges.below
        leftMargin: -edges.before
        rightMargin: -edges.after
    }

    SafeEdges {
        id: edges
    }
}
