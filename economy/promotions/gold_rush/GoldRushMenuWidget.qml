import QtQuick
import Platform
import Game

GoldRushMenuWidgetBehaviour {
    id: widget

    objectName: "GoldRushMenuWidget"
    anchors.fill: parent
    _bodyCanvasGroup: page.body
    _blackoutCanvasGroup: page.blackout
    _bodyRectTransform: page.box

    component Clock: Surface {
        id: clock

        property string icon
        property string text
        property bool isPremium

        width: 432
        height: 114
        radius: Theme.radius.tile
        look: Theme.surface.sunk

        Glyph {
            x: 30
            anchors.verticalCenter: parent.verticalCenter
            width: 54
            height: width
            name: clock.icon
            color: Theme.colour.milk
        }

        Column {
            x: 108
            anchors.verticalCenter: parent.verticalCenter

            GameText {
                text: clock.text
                size: 28
                color: Theme.colour.milk
            }

            GoldRushTimeView {
                isPremium: clock.isPremium
            }
        }
    }

    PopupPage {
        id: page
        panelHeight: widget.canSubscribe ? 1245 : 1050
        onClosed: widget.Close()

        Picture {
            x: 24
            y: 48
            width: 936
            height: 330
            image: widget.title
        }

        GoldRushPrice {
            anchors.horizontalCenter: parent.horizontalCenter
            y: 432
        }

        GameText {
            anchors.horizontalCenter: parent.horizontalCenter
            y: 726
            width: 768
            text: Localisation.text("GoldRushMenuWidget.Description")
            size: 38
            color: Theme.colour.milk
            horizontalAlignment: Text.AlignHCenter
        }

        Row {
            x: Theme.frame.margin
            y: 882
            spacing: 24

            Clock {
                icon: "clock"
                text: Localisation.text("GoldRushMenuWidget.ForAll")
            }

            Clock {
                icon: "crown"
                text: Localisation.text("GoldRushMenuWidget.Premium")
                isPremium: true
            }
        }

        GameButton {
            objectName: "subscribe"
            visible: widget.canSubscribe
            x: Theme.frame.margin
            y: 1050
            width: parent.width - 2 * x
            height: 144
            kind: "porcelain"
            icon: "crown"
            text: Localisation.text("Rewind.BuySubscription")
            onClicked: widget.OnClickBuyButton()
        }
    }
}
