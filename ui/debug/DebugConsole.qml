import QtQuick
import Platform
import Game

DebugConsoleBehaviour {
    anchors.fill: parent
    z: 1000
    _canvasGroup: group
    _requestStatusPanelButton: requests
    _bundlesStatusPanelButton: bundles

    CanvasGroup {
        id: group
        width: buttons.width
        height: buttons.height
        anchors {
            left: parent.left
            verticalCenter: parent.verticalCenter
            margins: 12
        }

        Column {
            id: buttons
            spacing: 12

            RoundButton {
                id: requests
                objectName: "requests"
                kind: "glass"
                icon: "log"
            }

            RoundButton {
                id: bundles
                objectName: "bundles"
                kind: "glass"
                icon: "download"
            }
        }
    }
}
