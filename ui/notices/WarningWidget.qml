import Game

WarningWidgetBehaviour {
    id: widget
    objectName: "warning"
    anchors.fill: parent

    Notice {
        failed: true
        title: Localisation.text("Resrart.Attention")
        text: Localisation.text("Something.Went.Wrong")
        onClosed: widget.Close()
    }
}
