import QtQuick
import Platform
import Game

LoadingScreenBehaviour {
    id: screen
    anchors.fill: parent
    _percentText: percent
    _statusText: status
    _operationStatus: operation

    CanvasGroup {
        anchors.fill: parent
        MouseArea { anchors.fill: parent }
        Rectangle { anchors.fill: parent; color: "#1C1014" }
        Label { id: status; y: 1600; width: parent.width; horizontalAlignment: Label.AlignHCenter }
        Label { id: operation; x: 48; y: 1390 }
        Label { id: percent; x: 900; y: 1390 }
        Rectangle { x: 48; y: 1480; height: 24; width: 984 * screen.progress; color: "#FFC46B" }
    }
}
