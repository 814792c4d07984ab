import QtQuick
import Game

// Through a price that nobody pays today. It goes inside the price's text.
Item {
    anchors.fill: parent

    Rectangle {
        anchors.centerIn: parent
        width: parent.width + 18
        height: 7
        radius: height / 2
        rotation: -14
        color: Theme.colour.lampLight
    }
}
