import Game

AmazonAuthWillBeLaterPopupBehaviour {
    id: widget
    anchors.fill: parent

    Notice {
        text: Localisation.text("AmazonAuthWillBeLaterPopup.Description")
        onClosed: widget.Close()
    }
}
