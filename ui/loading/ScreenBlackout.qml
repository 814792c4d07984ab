import QtQuick
import Platform
import Game

ScreenBlackoutBehaviour {
    anchors.fill: parent
    z: 20
    _canvasGroup: group

    CanvasGroup {
        id: group
        anchors.fill: parent
        covers: true

        WholeWindow {
            Rectangle {
                anchors.fill: parent
                color: "black"
            }
        }
    }
}
