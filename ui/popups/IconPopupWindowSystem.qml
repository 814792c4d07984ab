import QtQuick
import Platform
import Game

IconPopupWindowSystemBehaviour {
    id: toast

    readonly property var gain: said.text.match(/^(.+) ([+-]\d+)$/) // of points, which stands apart

    objectName: "toast"
    anchors.horizontalCenter: parent ? parent.horizontalCenter : undefined
    y: 216
    width: 984
    height: note.height
    _canvasGroup: group
    _label: said

    GameText {
        id: said
        visible: false
    }

    CanvasGroup {
        id: group
        anchors.fill: parent

        Note {
            id: note
            width: parent.width
            text: toast.gain ? toast.gain[1] : said.text
            change: toast.gain ? toast.gain[2].replace("-", "−") : ""
            lost: change.startsWith("−")
            plate.visible: face.implicitWidth > 0

            Picture {
                id: face
                parent: note.plate
                anchors.fill: parent
                anchors.margins: 12
                image: toast.icon
                fillMode: Picture.Fit
            }
        }
    }
}
