import QtQuick
import Platform
import Game

ZoomDotPreviewBehaviour {
    id: preview

    component Percent: TextField {
        width: (parent.width - 48) / 3
        input.inputMethodHints: Qt.ImhFormattedNumbersOnly
        input.onActiveFocusChanged: if (input.activeFocus)
            Qt.callLater(input.selectAll)
    }

    function showPoint() {
        horizontal.text = point.x;
        vertical.text = point.y;
    }

    onActiveChanged: showPoint()

    Panel {
        anchors.fill: parent
    }

    Flickable {
        anchors {
            fill: parent
            margins: 42
            bottomMargin: 204
        }
        clip: true
        contentWidth: copy.width
        contentX: (copy.width - width) / 2

        Picture {
            id: copy
            image: preview.picture
            height: parent.height
            width: implicitHeight > 0 ? height * implicitWidth / implicitHeight : 0

            Rectangle {
                x: copy.width / 2 * (1 + preview.point.x / 100) - width / 2
                y: copy.height / 2 * (1 - preview.point.y / 100) - height / 2
                width: 36
                height: width
                radius: width / 2
                color: Theme.colour.coral
                border.width: 6
                border.color: Theme.colour.cream
            }
        }
    }

    Row {
        anchors {
            left: parent.left
            right: parent.right
            bottom: parent.bottom
            margins: 42
        }
        spacing: 24

        Percent {
            id: horizontal
            objectName: "zoomRight"
            caption: "Вправо, %"
        }

        Percent {
            id: vertical
            objectName: "zoomUp"
            caption: "Вверх, %"
        }

        GameButton {
            width: (parent.width - 48) / 3
            small: true
            text: "OK"
            onClicked: {
                preview.place(horizontal.typed, vertical.typed);
                preview.showPoint();
            }
        }
    }
}
