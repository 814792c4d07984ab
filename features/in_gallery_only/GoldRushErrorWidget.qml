import Game

GoldRushErrorWidgetBehaviour {
    id: widget
    objectName: "GoldRushErrorWidget"
    anchors.fill: parent

    Notice {
        failed: true
        title: Localisation.text("ChoiceWidget.Oops")
        text: Localisation.text("GoldRushWidget.Description")
        onClosed: widget.Close()
    }
}
