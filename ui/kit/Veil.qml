import QtQuick
import Game

// Lies over a screen that waits, and takes its taps.
Rectangle {
    color: Theme.colour.veil

    MouseArea {
        anchors.fill: parent
    }
}
