import QtQuick
import Game

EntryScreenBehaviour {
    anchors.fill: parent

    Ground {
        anchors.fill: parent
    }

    Glyph {
        name: "emblem"
        anchors.horizontalCenter: parent.horizontalCenter
        y: 204
        width: 252
        height: 252
    }
}
