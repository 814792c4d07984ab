import QtQuick
import Platform
import Game

PopupWindowSystemBehaviour {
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
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.min(implicitWidth, words.implicitWidth + 96)
            words.horizontalAlignment: Label.AlignHCenter
        }
    }
}
