import QtQuick
import Platform
import Game

CoffeeWidgetBehaviour {
    id: widget

    objectName: "CoffeeWidget"
    anchors.fill: parent
    _storeButton: store

    CanvasGroup {
        anchors.fill: parent

        Veil {
            anchors.fill: parent
        }

        PopupBox {
            closable: true
            title.text: Localisation.text("CoffeeWidget.Header")
            onClosed: widget.Close()
            textRows: [
                Saucer {
                    anchors.horizontalCenter: parent.horizontalCenter
                    implicitWidth: 300
                    icon: "coffee"
                },
                BalancedText {
                    text: Localisation.text(widget.isStatsInfo ? "CoffeeWidget.Stats" : "CoffeeWidget.Description")
                    size: 38
                    color: Theme.colour.milk
                },
                SoftCurrencyWidget {
                    id: coffee
                    width: parent.width
                    height: countdown === "" ? 0 : time.height

                    GameText {
                        id: time
                        visible: coffee.countdown !== ""
                        width: parent.width
                        horizontalAlignment: Text.AlignHCenter
                        text: coffee.countdown
                        look: Theme.type.figure
                        size: 60
                        color: Theme.colour.lamp
                    }
                }
            ]
            buttonRows: GameButton {
                id: store
                objectName: "toStore"
                width: parent.width
                kind: "lamp"
                text: widget.hasStore ? Localisation.text("CoffeeWidget.Store") : Localisation.text("Button.Close")
            }
        }
    }
}
