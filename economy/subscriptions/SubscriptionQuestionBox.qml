import QtQuick
import Platform
import Game

// Asks whether the subscription's payments should end, or go on. When they would end, the bright button leaves them as
// they are. When they would go on, the button that agrees looks like a price.
CanvasGroup {
    id: question

    property string words // the beginning of its texts' keys
    readonly property string header: words + ".Header"
    readonly property string description: words + ".Description"
    readonly property string refusal: words + ".Leave"
    property string consent
    property bool costs: false

    signal agreed
    signal closed

    anchors.fill: parent

    Veil {
        anchors.fill: parent
    }

    PopupBox {
        closable: true
        title.text: Localisation.text(question.header)
        onClosed: question.closed()
        textRows: BalancedText {
            text: Localisation.text(question.description)
            size: 38
            color: Theme.colour.milk
        }
        buttonRows: [
            Answer {
                agrees: question.costs
                kind: question.costs ? "glaze" : "lamp"
            },
            Answer {
                agrees: !question.costs
            }
        ]
    }

    component Answer: GameButton {
        property bool agrees: false

        objectName: agrees ? "continue" : "leaveAsItIs"
        width: parent.width
        answers: agrees
        dangerous: agrees && !question.costs
        takes: agrees && question.costs ? "a payment each month" : ""
        text: Localisation.text(agrees ? question.consent : question.refusal)
        onClicked: agrees ? question.agreed() : question.closed()
    }
}
