import QtQuick
import Platform
import Game

WebBrowserScreenBehaviour {
    id: panel

    // The amber button leads on: back, or once more to a page that has to be completed.
    readonly property bool leadsBack: wayBack === "WebBrowser.Back"

    objectName: "WebBrowserScreen"
    anchors.fill: parent

    component OpenButton: GameButton {
        objectName: "openAgain"
        width: parent.width
        text: Localisation.text(panel.isOpened ? "WebBrowser.Again" : "WebBrowser.Copy")
        onClicked: panel.isOpened ? panel.OpenAgain() : panel.CopyAddress()
    }

    Veil {
        anchors.fill: parent
    }

    PopupBox {
        textRows: [
            Waiting {
                anchors.horizontalCenter: parent.horizontalCenter
                visible: panel.isOpened
            },
            BalancedText {
                text: Localisation.text(panel.isOpened ? panel.sentence : "WebBrowser.NoBrowser")
            },
            GameText {
                width: parent.width
                visible: !panel.isOpened
                text: panel.address
                textFormat: Text.PlainText
                look: Theme.type.caption
                color: Theme.colour.milk
                horizontalAlignment: Text.AlignHCenter
                wrapMode: Text.WrapAnywhere
            }
        ]
        buttonRows: [
            OpenButton {
                visible: !panel.leadsBack
                kind: "lamp"
            },
            GameButton {
                objectName: "backToGame"
                BackKey.presses: true
                width: parent.width
                kind: panel.leadsBack ? "lamp" : "raised"
                text: Localisation.text(panel.wayBack)
                onClicked: panel.Hide()
            },
            OpenButton {
                visible: panel.leadsBack
            }
        ]
    }
}
