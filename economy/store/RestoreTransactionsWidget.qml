import Game

RestoreTransactionsWidgetBehaviour {
    id: widget
    anchors.fill: parent

    Notice {
        title: widget.header
        text: widget.description
        onClosed: widget.Close()
    }
}
