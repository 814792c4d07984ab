import QtQuick
import Platform
import Game

PracticeSheetBehaviour {
    id: widget

    readonly property string goods: [["Store.Donuts", donuts], ["Store.Coffee", coffee], ["Store.Stars", stars]].filter(part => part[1] > 0).map(part => Localisation.text(part[0]) + ": " + part[1]).join("\n") || Localisation.text("Store.Subscriptions")

    objectName: "PracticeSheet"
    anchors.fill: parent

    CanvasGroup { // the store below is veiled already
        covers: true
    }

    Rectangle {
        anchors {
            horizontalCenter: parent.horizontalCenter
            bottom: parent.bottom
            bottomMargin: -radius - edges.below
        }
        width: Math.min(parent.width, Theme.frame.maxContent)
        height: rows.height + radius + edges.below
        radius: Theme.radius.popup
        color: Theme.colour.night3

        SafeEdges {
            id: edges
        }

        Column {
            id: rows
            x: 60
            width: parent.width - 2 * x
            topPadding: 60
            bottomPadding: 48
            spacing: 30

            GameText {
                width: parent.width
                text: Localisation.text("Practice.Header")
                look: Theme.type.caption
                color: Theme.colour.milk
            }

            Item {
                width: parent.width
                height: Math.max(what.height, price.height)

                GameText {
                    id: what
                    width: parent.width - price.width - 36
                    text: widget.goods
                    look: Theme.type.label
                    size: 44
                }

                GameText {
                    id: price
                    anchors.right: parent.right
                    text: widget.price
                    look: Theme.type.label
                    size: 44
                }
            }

            GameText {
                width: parent.width
                text: Localisation.text("Practice.NoMoney")
                color: Theme.colour.milk
                size: 34
            }

            GameButton {
                objectName: "pay"
                width: parent.width
                kind: "glaze"
                text: Localisation.text("Practice.Pay")
                takes: widget.price
                onClicked: widget.Pay()
            }

            GameButton {
                objectName: "notNow"
                BackKey.presses: true
                width: parent.width
                text: Localisation.text("WebBrowser.NotNow")
                onClicked: widget.Close()
            }

            Row {
                anchors.horizontalCenter: parent.horizontalCenter
                spacing: 60

                FootLink {
                    objectName: "declined"
                    text: Localisation.text("Practice.Declined")
                    onClicked: widget.Decline()
                }
                FootLink {
                    objectName: "payLater"
                    text: Localisation.text("Practice.Later")
                    onClicked: widget.PayLater()
                }
            }
        }
    }
}
