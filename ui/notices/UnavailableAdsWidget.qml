import Game

UnavailableAdsWidgetBehaviour {
    id: widget
    anchors.fill: parent

    Notice {
        title: Localisation.text("UnavailableAds.Header")
        text: Localisation.text("UnavailableAds.Description") + "\n" + Localisation.text("UnavailableAds.TryLater")
        onClosed: widget.Close()
    }
}
