import QtQuick
import Platform
import Game

// A few words in a popup's box, over everything else on the screen. Further buttons go inside.
CanvasGroup {
    id: notice

    property string icon
    property string title
    property string text
    property alias failed: box.failed
    property alias buttons: further.data

    signal closed

    anchors.fill: parent

    Veil {
        anchors.fill: parent
    }

    PopupBox {
        id: box
        title.text: notice.title
        textRows: [
            Glyph {
                visible: notice.icon !== ""
                anchors.horizontalCenter: parent.horizontalCenter
                width: 210
                height: width
                name: notice.icon
            },
            BalancedText {
                text: notice.text
                size: 38
                color: Theme.colour.milk
            }
        ]
        buttonRows: [
            Column {
                id: further
                visible: children.length > 0
                width: parent.width
                spacing: 24
            },
            GameButton {
                objectName: "close"
                width: parent.width
                BackKey.presses: true
                text: Localisation.text("Button.Close")
                onClicked: notice.closed()
            }
        ]
    }
}
