import QtQuick
import Platform
import Game

ReportWidgetBehaviour {
    id: widget

    objectName: "ReportWidget"
    anchors.fill: parent
    _bodyCanvasGroup: stage.body
    _blackoutCanvasGroup: stage.blackout
    _bodyRectTransform: stage.box

    PopupStage {
        id: stage
        title: Localisation.text("CustomLogs.SuccessfullyCopied.Settings")
        closable: true
        onClosed: widget.Close()
        textRows: BalancedText {
            text: Localisation.text("CustomLogs.ReportWidget.Description")
            size: 38
            color: Theme.colour.milk
        }
        buttonRows: GameButton {
            objectName: "support"
            width: parent ? parent.width : 0
            kind: "lamp"
            text: Localisation.text("CustomLogs.ReportWidget.Support")
            onClicked: widget.openSupport()
        }
    }
}
