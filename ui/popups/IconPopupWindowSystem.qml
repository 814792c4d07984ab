import QtQuick
import Platform
import Game

IconPopupWindowSystemBehaviour {
    id: toast
    objectName: "toast"
    anchors.horizontalCenter: parent ? parent.horizontalCenter : undefined
    y: 216
    width: 984
    height: note.height
    _canvasGroup: group
    _label: note.words

    CanvasGroup {
        id: group
        anchors.fill: parent

        Note {
            id: note
            width: parent.width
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
