import QtQuick
import Platform
import Game

PurchaseErrorWidgetBehaviour {
    objectName: "PurchaseErrorWidget"
    anchors.fill: parent
    _buyButton: buy
    _content: offer
    _contentWithoutWebStore: excuse

    Veil {
        anchors.fill: parent
    }

    PopupBox {
        failed: true
        title.text: Localisation.text("PurchaseError.Header")
        textRows: [
            BalancedText {
                id: offer
                text: Localisation.text("PurchaseError.Description")
                color: Theme.colour.milk
                size: 38
            },
            BalancedText {
                id: excuse
                text: Localisation.text("PurchaseError.WithoutWebStore")
                color: Theme.colour.milk
                size: 38
            }
        ]
        buttonRows: [
            GameButton {
                id: buy
                objectName: "buyInWebShop"
                visible: offer.visible
                width: parent.width
                kind: "lamp"
                text: Localisation.text("PurchaseError.WebShop")
            },
            GameButton {
                id: later
                objectName: "close"
                BackKey.presses: true
                width: parent.width
                text: Localisation.text("WebBrowser.NotNow")

                CloseWidgetButton {
                    _closeButton: later
                }
            }
        ]
    }
}
