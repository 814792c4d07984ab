import QtQuick
import Platform
import Game

GoldRushStoryWidgetBehaviour {
    id: widget

    objectName: "GoldRushStoryWidget"
    anchors.fill: parent
    _bodyCanvasGroup: page.body
    _blackoutCanvasGroup: page.blackout
    _bodyRectTransform: page.box

    PopupPage {
        id: page
        panelWidth: 888
        panelHeight: rows.height
        closable: false

        Column {
            id: rows
            x: 60
            width: parent.width - 2 * x
            topPadding: 84
            bottomPadding: 60
            spacing: Theme.space.m

            GoldRushPrice {
                anchors.horizontalCenter: parent.horizontalCenter
                size: 2 / 3
            }

            Item {
                width: 1
                height: 12
            }

            GameText {
                width: parent.width
                text: Localisation.text("GoldRushStoryWidget.Header")
                look: Theme.type.title
                horizontalAlignment: Text.AlignHCenter
            }

            GameText {
                width: parent.width
                bottomPadding: 18
                text: widget.time ? Localisation.text("GoldRushStoryWidget.Description") + " " + widget.time + "." : Localisation.text("GoldRushMenuWidget.Description.Premium")
                size: 38
                color: Theme.colour.milk
                horizontalAlignment: Text.AlignHCenter
            }

            GameButton {
                objectName: "subscribe"
                visible: widget.canSubscribe
                width: parent.width
                kind: "porcelain"
                icon: "crown"
                text: Localisation.text("Rewind.BuySubscription")
                onClicked: widget.OnClickBuyButton()
            }

            GameButton {
                objectName: "notNow"
                BackKey.presses: true
                width: parent.width
                text: Localisation.text("WebBrowser.NotNow")
                onClicked: widget.Close()
            }
        }
    }
}
