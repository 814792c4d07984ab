import QtQuick
import Platform
import Game

MenuWidgetBehaviour {
    id: widget

    objectName: "MenuWidget"
    anchors.fill: parent

    CanvasGroup {
        anchors.fill: parent

        Veil {
            anchors.fill: parent

            MouseArea {
                anchors.fill: parent
                onClicked: widget.Close()
            }
        }

        Panel {
            x: -radius
            width: 720 + radius
            height: parent.height
            radius: Theme.radius.popup

            MouseArea {
                anchors.fill: parent
            }

            Column {
                x: parent.radius
                y: 96
                width: parent.width - x

                ListRow {
                    width: parent.width
                    icon: "home"
                    text: Localisation.text("Menu.Stories")
                    onClicked: widget.openMain()
                }
                ListRow {
                    width: parent.width
                    interactable: widget.hasStore
                    icon: "store"
                    text: Localisation.text("Menu.Store")
                    onClicked: widget.openShop()
                }
                ListRow {
                    visible: widget.hasSubscription
                    width: parent.width
                    icon: "crown"
                    text: Localisation.text("Menu.Tile.Subscription")
                    onClicked: widget.openSubscription()
                }
                ListRow {
                    width: parent.width
                    icon: "settings"
                    text: Localisation.text("Settings.Title")
                    onClicked: widget.openSettings()
                }
                ListRow {
                    width: parent.width
                    last: true
                    icon: "help"
                    text: Localisation.text("CustomLogs.ReportWidget.Support")
                    onClicked: widget.openSupport()
                }
            }

            Row {
                x: parent.radius + 36
                anchors.bottom: parent.bottom
                anchors.bottomMargin: Theme.space.xl
                spacing: Theme.space.s

                RoundButton {
                    icon: "vk"
                    onClicked: widget.openChannel("VK")
                }
                RoundButton {
                    icon: "telegram"
                    onClicked: widget.openChannel("Telegram")
                }
                RoundButton {
                    icon: "note"
                    onClicked: widget.openChannel("TikTok")
                }
            }
        }
    }
}
