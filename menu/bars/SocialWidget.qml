import QtQuick
import Platform
import Game

SocialWidgetBehaviour {
    id: widget

    objectName: "SocialWidget"
    anchors.fill: parent

    NoGreetings {}

    CanvasGroup {
        anchors.fill: parent

        Veil {
            anchors.fill: parent
        }

        PopupBox {
            closable: true
            title.text: Localisation.text("SocialWidget.Header")
            onClosed: widget.Close()
            textRows: BalancedText {
                text: Localisation.text("SocialWidget.Description")
                size: 38
                color: Theme.colour.milk
            }
            buttonRows: [
                GameButton {
                    width: parent.width
                    icon: "vk"
                    text: Localisation.text("Login.VK")
                    onClicked: widget.open("VK")
                },
                GameButton {
                    width: parent.width
                    icon: "telegram"
                    text: Localisation.text("Login.Telegram")
                    onClicked: widget.open("Telegram")
                }
            ]
        }
    }
}
