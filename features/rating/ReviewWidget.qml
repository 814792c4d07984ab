import QtQuick
import Platform
import Game

ReviewWidgetBehaviour {
    id: widget

    objectName: "ReviewWidget"
    anchors.fill: parent
    _bodyCanvasGroup: stage.body
    _blackoutCanvasGroup: stage.blackout
    _bodyRectTransform: stage.box

    PopupStage {
        id: stage
        title: Localisation.text("Review.Header")
        closable: true
        onClosed: widget.Close()
        textRows: [
            BalancedText {
                text: Localisation.text("Review.Description")
                size: 38
                color: Theme.colour.milk
            },
            TextField {
                id: review
                objectName: "review"
                width: parent ? parent.width : 0
                lines: 5
                hint: Localisation.text("Review.Hint")
                AboveKeyboard.button: send
            }
        ]
        buttonRows: GameButton {
            id: send
            objectName: "sendReview"
            width: parent ? parent.width : 0
            kind: "lamp"
            interactable: review.typed !== ""
            text: Localisation.text("Review.Send")
            onClicked: widget.send(review.typed)
        }
    }
}
