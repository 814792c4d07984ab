import Game

MessageItemWidgetBehaviour {
    id: widget
    anchors.fill: parent

    Notice {
        title: widget.header
        text: widget.message
        onClosed: widget.Close()
    }
}
