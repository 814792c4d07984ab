import Game

UnsubscribeConfWidgetBehaviour {
    id: widget
    objectName: "UnsubscribeConfWidget"
    anchors.fill: parent

    SubscriptionQuestionBox {
        words: "UnsubscribeConfWidget"
        consent: "Profile.Unsubscribe"
        onAgreed: widget.OnContinue()
        onClosed: widget.Close()
    }
}
