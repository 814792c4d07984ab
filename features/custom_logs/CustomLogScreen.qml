import QtQuick
import Game

CustomLogScreenBehaviour {
    id: screen

    anchors.fill: parent

    RoundButton {
        objectName: "report"
        anchors {
            right: parent.right
            bottom: parent.bottom
            margins: Theme.frame.margin
        }
        kind: "glass"
        icon: "help"
        onClicked: screen.report()
    }
}
