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

        WholeWindow {
            MouseArea {
                anchors.fill: parent
            }

            Rectangle {
                anchors.fill: parent
                color: "black"
            }
        }
    }
}
