import Game

SubscribeConfWidgetBehaviour {
    id: widget
    objectName: "SubscribeConfWidget"
    anchors.fill: parent

    SubscriptionQuestionBox {
        words: "SubscribeConfWidget"
        consent: "Profile.Subscribe"
        costs: true
        onAgreed: widget.OnContinue()
        onClosed: widget.Close()
    }
}
