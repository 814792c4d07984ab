import QtQuick
import Platform
import Game

ReplicaWidgetBehaviour {
    id: line

    objectName: "ReplicaWidget"
    anchors.fill: parent
    _canvasGroup: frame
    _phrase: phrase
    _parentForChooses: choices
    _currencyPanel: currencies

    LineFrame {
        id: frame
        hasFace: line.hasFace
        hangsAt: line.hangsAt
        risen: line.risen
        grown: line.grown
        plate: Math.max(66, -currencies.y)

        SpeechBox {
            id: box
            visible: !line.isOnPaper
            width: parent.width
            speaker: line.speaker
            side: line.side
            leadsOn: line.leadsOn
            complete: line.isComplete

            // Long words scroll beside the choices.
            Pages {
                objectName: "words"
                width: parent.width + 36 // with its bar in the margin
                room: Math.max(line.fontSize * 4.2, frame.room - box.padding - gap.height - choices.height)
                turns: line.isComplete

                RevealedText {
                    id: phrase
                    objectName: "phrase"
                    width: parent.width - 36
                    look: Theme.type.read
                    size: line.fontSize
                    color: Theme.colour.cream
                    alignment: line.speaker === "" ? Qt.AlignHCenter : Qt.AlignLeft
                }
            }
        }

        // A page from a letter or a book.
        Surface {
            visible: line.isOnPaper
            width: parent.width
            height: visible ? written.height + 132 : 0
            radius: Theme.radius.chip
            look: Theme.surface.porcelain

            RevealedText {
                id: written
                x: 60
                y: 66
                width: parent.width - 2 * x
                look: Theme.type.read
                size: line.fontSize
                color: Theme.colour.porcelainInk
                text: line.isOnPaper ? phrase.text : ""
            }

            GoOnSign {
                visible: line.isComplete && line.leadsOn
                anchors {
                    right: parent.right
                    bottom: parent.bottom
                    rightMargin: 36
                    bottomMargin: 24
                }
                color: Theme.colour.lampDeep
            }
        }

        LineGap {
            id: gap
            width: parent.width
            isTimed: line.isTimed
            timePassed: line.timePassed
            hasAnswers: choices.children.length > 0
        }

        Column {
            id: choices
            width: parent.width
            spacing: 18
        }
    }

    LineBalances {
        id: currencies
        parent: frame.balances
        side: line.side
        plateWidth: box.plateWidth
    }
}
