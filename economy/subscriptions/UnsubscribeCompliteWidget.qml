import Game

UnsubscribeCompliteWidgetBehaviour {
    id: widget
    objectName: "UnsubscribeCompliteWidget"
    anchors.fill: parent

    Notice {
        title: Localisation.text("UnsubscribeCompliteWidget.Header")
        text: Localisation.text("UnsubscribeCompliteWidget.Description")
        onClosed: widget.Close()
    }
}
