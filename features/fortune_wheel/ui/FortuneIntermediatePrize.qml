import QtQuick
import Platform
import Game

FortuneIntermediatePrizeBehaviour {
    id: prize

    readonly property string story: justReached ? (donuts > 0 ? "RageBarWidget.IntermediatePrize" : "RageBarWidget.FinalPrize") : spinsLeft > 0 ? "RageBarWidget.IncompleteIntermediatePrize" : "RageBarWidget.AchievedIntermediatePrize"

    objectName: "FortuneIntermediatePrize"
    anchors.fill: parent
    _bodyCanvasGroup: stage.body
    _blackoutCanvasGroup: stage.blackout
    _bodyRectTransform: stage.box

    component Serving: Column {
        property alias icon: plate.icon
        property int amount: 0

        spacing: 18

        Saucer {
            id: plate
            implicitWidth: 210
        }

        GameText {
            visible: parent.amount > 0
            anchors.horizontalCenter: parent.horizontalCenter
            text: Theme.figure(parent.amount)
            look: Theme.type.figure
            size: 60
        }
    }

    PopupStage {
        id: stage
        closable: true
        onClosed: prize.Close()
        textRows: [
            Row {
                anchors.horizontalCenter: parent ? parent.horizontalCenter : undefined
                topPadding: 12
                bottomPadding: 12
                spacing: 60

                Serving {
                    visible: prize.donuts > 0
                    icon: "donut"
                    amount: prize.donuts
                }
                Serving {
                    visible: prize.stars > 0
                    icon: "star"
                    amount: prize.stars
                }
                Serving {
                    visible: prize.donuts + prize.stars === 0
                    icon: "costume"
                }
            },
            GameText {
                width: parent ? parent.width : 0
                horizontalAlignment: Text.AlignHCenter
                text: Localisation.text(prize.story, prize.spinsLeft)
                size: 38
                color: Theme.colour.milk
            }
        ]
        buttonRows: GameButton {
            objectName: "closePrize"
            width: parent ? parent.width : 0
            kind: "lamp"
            text: Localisation.text("RageBarWidget.RageBarInfoButton")
            onClicked: prize.Close()
        }
    }
}
