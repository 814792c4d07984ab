import QtQuick
import Platform
import Game

ClearCacheWidgetBehaviour {
    id: widget

    objectName: "ClearCacheWidget"
    anchors.fill: parent
    _canvasGroup: group
    _simpleLoadingScreen: waiting
    _okButton: ok

    CanvasGroup {
        id: group
        anchors.fill: parent

        Veil {
            anchors.fill: parent
        }

        PopupBox {
            title.text: Localisation.text(widget.needsRestart ? "Resrart.Attention" : "ClearCacheWidget.Header")
            textRows: BalancedText {
                text: Localisation.text(widget.needsRestart ? "Restart.RestartApp" : "ClearCacheWidget.Content")
                size: 38
                color: Theme.colour.milk
            }
            buttonRows: GameButton {
                id: ok
                visible: !widget.needsRestart
                width: parent.width
                kind: "lamp"
                text: Localisation.text("GameUpdateWidget.Ok")
            }
        }
    }

    SimpleLoadingScreen {
        id: waiting
    }
}
