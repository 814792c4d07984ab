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
        property bool isOn

        visible: isOn && !time.hasStopped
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
                id: time
                isPremium: clock.isPremium
            }
        }
    }

    PopupPage {
        id: page
        panelHeight: 834 + (clocks.width > 0 ? 216 : 48) + (widget.canSubscribe ? 195 : 0)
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

        BalancedText {
            y: 726
            room: 768
            text: Localisation.text(!widget.isForAll ? "GoldRushMenuWidget.Description.Premium"
                : widget.isLongerForSubscribers ? "GoldRushMenuWidget.Description.Longer"
                : "GoldRushMenuWidget.Description.ForAll")
            size: 38
            color: Theme.colour.milk
        }

        Row {
            id: clocks
            anchors.horizontalCenter: parent.horizontalCenter
            y: 882
            spacing: 24

            Clock {
                icon: "clock"
                text: Localisation.text("GoldRushMenuWidget.ForAll")
                isOn: widget.isForAll
            }

            Clock {
                icon: "crown"
                text: Localisation.text("GoldRushMenuWidget.Premium")
                isPremium: true
                isOn: widget.isForSubscribers
            }
        }

        GameButton {
            objectName: "subscribe"
            visible: widget.canSubscribe
            x: Theme.frame.margin
            y: page.panelHeight - 195
            width: parent.width - 2 * x
            height: 144
            kind: "porcelain"
            icon: "crown"
            text: Localisation.text("Rewind.BuySubscription")
            onClicked: widget.OnClickBuyButton()
        }
    }
}
