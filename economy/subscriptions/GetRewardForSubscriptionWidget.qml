import Game

GetRewardForSubscriptionWidgetBehaviour {
    id: widget
    anchors.fill: parent

    SubscriptionRewardBox {
        title: Localisation.text("GetRewardForSubscriptionWidget.Header").replace("{0}", widget.days)
        text: Localisation.text("GetRewardForSubscriptionWidget.Description")
        donuts: widget.donuts
        onTaken: widget.OnClickOkButton()
    }
}
