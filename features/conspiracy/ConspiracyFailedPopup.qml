import QtQuick
import Platform
import Game

ConspiracyFailedPopupBehaviour {
    id: popup

    objectName: "ConspiracyFailedPopup"
    anchors.fill: parent
    z: 1
    _bodyCanvasGroup: stage.body
    _blackoutCanvasGroup: stage.blackout
    _bodyRectTransform: stage.box

    PopupStage {
        id: stage
        title: Localisation.text("Conspiracy.Lost.Title")
        textRows: BalancedText {
            text: Localisation.text("Conspiracy.Lost")
            size: 38
            color: Theme.colour.milk
        }
        buttonRows: [
            GameButton {
                objectName: "restartChapter"
                width: parent ? parent.width : 0
                kind: "lamp"
                meaning: Button.Danger // what was read of the chapter is lost, though this is the only way on
                busy: popup.isBusy
                interactable: !popup.isBusy
                text: Localisation.text("Conspiracy.Restart")
                price: "1"
                priceIcon: "coffee"
                onClicked: popup.restartChapter()
            },
            GameButton {
                objectName: "backToMenu"
                BackKey.presses: true
                width: parent ? parent.width : 0
                text: Localisation.text("Conspiracy.Leave")
                onClicked: popup.backToMenu()
            }
        ]
    }
}
