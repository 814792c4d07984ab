import Game

AvailableLaterWidgetBehaviour {
    id: widget
    anchors.fill: parent

    Notice {
        title: Localisation.text("AvailableLaterWidget.Header")
        text: Localisation.text("AvailableLaterWidget.Description")
        onClosed: widget.Close()
    }
}
