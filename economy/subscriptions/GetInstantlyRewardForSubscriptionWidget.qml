import Game

GetInstantlyRewardForSubscriptionWidgetBehaviour {
    id: widget
    anchors.fill: parent

    SubscriptionRewardBox {
        title: Localisation.text("GetInstantlyRewardForSubscriptionWidget.Header")
        donuts: widget.donuts
        onTaken: widget.OnClickOkButton()
    }
}
