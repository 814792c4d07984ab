import Game

AdsFailedPopupBehaviour {
    id: widget
    anchors.fill: parent

    Notice {
        failed: true
        title: Localisation.text("DovrikaAdsFailed.Header")
        text: Localisation.text("DovrikaAdsFailed.Description")
        onClosed: widget.Close()
    }
}
