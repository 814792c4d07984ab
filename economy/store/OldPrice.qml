import QtQuick
import Game

// What something cost before.
GameText {
    id: price

    visible: text !== ""
    look: Theme.type.label

    Rectangle {
        anchors.centerIn: parent
        width: parent.width + 6
        height: 3
        color: price.color
    }
}
