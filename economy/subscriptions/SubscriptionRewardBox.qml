import QtQuick
import Platform
import Game

// The saucer with the donuts, and the button that takes them.
CanvasGroup {
    id: reward

    property string title
    property string text
    property int donuts

    signal taken

    anchors.fill: parent
    alpha: donuts > 0 ? 1 : 0
    interactable: donuts > 0

    Veil {
        anchors.fill: parent
    }

    PopupBox {
        title.text: reward.title
        textRows: [
            Saucer {
                anchors.horizontalCenter: parent.horizontalCenter
                implicitWidth: 300
                icon: "donut"
            },
            GameText {
                width: parent.width
                text: "+" + Theme.figure(reward.donuts)
                look: Theme.type.figure
                size: 84
                horizontalAlignment: Text.AlignHCenter
            },
            BalancedText {
                visible: text !== ""
                text: reward.text
                size: 38
                color: Theme.colour.milk
            }
        ]
        buttonRows: GameButton {
            objectName: "takeReward"
            BackKey.presses: true
            width: parent.width
            kind: "lamp"
            text: Localisation.text("Subscription.GetReward.Button")
            onClicked: reward.taken()
        }
    }
}
