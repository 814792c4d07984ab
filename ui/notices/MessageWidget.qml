import Game

MessageWidgetBehaviour {
    id: widget
    anchors.fill: parent

    Notice {
        text: widget.message
        onClosed: widget.Close()
    }
}
