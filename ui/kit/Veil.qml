import QtQuick
import Game

// Lies over a screen that waits, to the edges of the window, and takes its taps, its wheel and its keys.
Rectangle {
    readonly property bool covers: visible && Window.window !== null

    signal clicked

    onCoversChanged: {
        const typedInto = Window.activeFocusItem;
        if (covers && typedInto instanceof TextInput)
            typedInto.focus = false;
    }

    anchors {
        topMargin: -edges.above
        bottomMargin: -edges.below
        leftMargin: -edges.before
        rightMargin: -edges.after
    }
    color: Theme.colour.veil

    SafeEdges {
        id: edges
    }

    MouseArea {
        anchors.fill: parent
        onClicked: parent.clicked()
        onWheel: wheel => wheel.accepted = true
    }
}
