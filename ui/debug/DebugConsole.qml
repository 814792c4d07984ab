import Platform
import Game

DebugConsoleBehaviour {
    anchors.fill: parent
    z: 1000
    _canvasGroup: group
    _requestStatusPanelButton: requests

    CanvasGroup {
        id: group
        width: requests.width
        height: requests.height
        anchors {
            left: parent.left
            verticalCenter: parent.verticalCenter
            margins: 12
        }

        RoundButton {
            id: requests
            objectName: "requests"
            kind: "glass"
            icon: "log"
        }
    }
}
