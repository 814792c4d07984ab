import Game

UnavailableIOSShopWidgetBehaviour {
    id: widget
    anchors.fill: parent

    Notice {
        title: Localisation.text("UnavailableShop.Header")
        text: Localisation.text("UnavailableShop.Description")
        onClosed: widget.Close()
        buttons: [
            GameButton {
                width: parent.width
                icon: "vk"
                text: Localisation.text("Login.VK")
                onClicked: widget.OpenVKGroup()
            },
            GameButton {
                width: parent.width
                icon: "telegram"
                text: Localisation.text("Login.Telegram")
                onClicked: widget.OpenTelegramGroup()
            }
        ]
    }
}
