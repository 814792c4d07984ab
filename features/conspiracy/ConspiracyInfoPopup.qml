import QtQuick
import Platform
import Game

ConspiracyInfoPopupBehaviour {
    id: popup

    readonly property bool leadsOn: textType !== ConspiracyInfoPopupBehaviour.FirstPointsReceivedText
    readonly property string about: ["Conspiracy.Rules", "Conspiracy.Won", "Conspiracy.FirstCard"][textType]
    readonly property string header: about + ".Title"

    objectName: "ConspiracyInfoPopup"
    anchors.fill: parent
    z: 1
    _bodyCanvasGroup: stage.body
    _blackoutCanvasGroup: stage.blackout
    _bodyRectTransform: stage.box

    PopupStage {
        id: stage
        title: Localisation.text(popup.header)
        textRows: BalancedText {
            text: Localisation.text(popup.about)
            size: 38
            color: Theme.colour.milk
        }
        buttonRows: GameButton {
            objectName: "toCards"
            BackKey.presses: true
            visible: popup.leadsOn
            width: parent ? parent.width : 0
            kind: "lamp"
            text: Localisation.text("GameUpdateWidget.Ok")
            onClicked: popup.Close()
        }
    }
}
