import Game

ComingSoonWidgetBehaviour {
    id: widget
    anchors.fill: parent

    Notice {
        icon: "emblem"
        title: Localisation.text("ComingSoon.Header")
        text: Localisation.text("ComingSoon.Description")
        onClosed: widget.Close()
    }
}
