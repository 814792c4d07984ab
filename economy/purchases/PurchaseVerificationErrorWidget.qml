import QtQuick
import Platform
import Game

PurchaseVerificationErrorWidgetBehaviour {
    id: widget
    anchors.fill: parent
    _button: copy

    Veil {
        anchors.fill: parent
    }

    PopupBox {
        failed: true
        closable: true
        title.text: widget.headerText
        onClosed: widget.Close()
        textRows: BalancedText {
            text: Localisation.text("PurchaseVerificationErrorWidget.Description")
            color: Theme.colour.milk
            size: 38
        }
        buttonRows: GameButton {
            id: copy
            width: parent.width
            text: Localisation.text("CopyUID")
        }
    }
}
