import QtQuick
import Platform
import Game

// A box of few words in the middle of the screen, over everything else there. Further buttons go inside.
CanvasGroup {
    id: notice

    property string title
    property string text
    property bool failed: false
    property string closing: Localisation.text("Button.Close")
    property alias buttons: buttons.data

    signal closed

    anchors.fill: parent

    Veil {
        anchors.fill: parent
    }

    Panel {
        id: box
        anchors.centerIn: parent
        width: 888
        height: rows.height + 120
        radius: Theme.radius.popup

        Item {
            visible: notice.failed
            width: parent.width
            height: heading.height + 108
            clip: true

            Surface {
                width: parent.width
                height: parent.height + radius
                radius: box.radius
                look: Theme.surface.brick
            }
        }

        Column {
            id: rows
            x: 60
            y: notice.failed ? 54 : 60
            width: parent.width - 2 * x
            spacing: 36

            GameText {
                id: heading
                visible: notice.title !== ""
                width: parent.width
                horizontalAlignment: Label.AlignHCenter
                text: notice.title
                look: Theme.type.title
            }

            GameText {
                topPadding: notice.failed ? 48 : 0
                width: parent.width
                horizontalAlignment: Label.AlignHCenter
                text: notice.text
                size: 38
                color: Theme.colour.milk
            }

            Column {
                id: buttons
                topPadding: 12
                width: parent.width
                spacing: 24
            }

            GameButton {
                objectName: "close"
                width: parent.width
                text: notice.closing
                onClicked: notice.closed()
            }
        }
    }
}
