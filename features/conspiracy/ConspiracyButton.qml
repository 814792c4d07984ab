import QtQuick
import Platform
import Game

ConspiracyButtonBehaviour {
    objectName: "ConspiracyButton"
    anchors.fill: parent
    z: 2 // also above the popup that tells of it
    _canvasGroup: group
    _button: button

    CanvasGroup {
        id: group
        anchors.fill: parent

        RoundButton {
            id: button
            objectName: "cards"
            anchors {
                right: parent.right
                rightMargin: Theme.frame.margin
            }
            y: 348 // notices come above it
            implicitWidth: 132
            kind: "lamp"
            icon: "cards"
        }
    }
}
