import QtQuick
import Platform
import Game

SubscriptionsWidgetBehaviour {
    id: widget

    objectName: "SubscriptionsWidget"
    anchors.fill: parent

    CanvasGroup {
        anchors.fill: parent

        Veil {
            anchors.fill: parent
        }

        Panel {
            id: panel
            anchors.centerIn: parent
            width: Theme.frame.maxContent - 2 * Theme.frame.margin
            height: rows.y + rows.height
            radius: Theme.radius.popup

            RoundedArt {
                anchors.fill: parent
                radius: panel.radius

                ComingPicture {
                    width: parent.width
                    height: 780
                    image: widget.art
                }
            }

            Column {
                id: rows
                x: Theme.frame.margin
                y: 660
                width: parent.width - 2 * x
                bottomPadding: 60
                spacing: Theme.space.l

                GameText {
                    width: parent.width
                    text: Localisation.text("ProfileScreen.Advantages.HeaderInactive")
                    look: Theme.type.title
                    horizontalAlignment: Text.AlignHCenter
                }

                SubscriptionAdvantages {
                    width: parent.width
                    names: widget.advantages
                }

                GameButton {
                    objectName: "tryIt"
                    width: parent.width
                    kind: "lamp"
                    text: Localisation.text("SubscriptionsWidget.TryIt")
                    onClicked: widget.OnClickTryItButton()
                }
            }

            CloseButton {
                objectName: "close"
                anchors {
                    right: parent.right
                    top: parent.top
                    margins: -18
                }
            }
        }
    }
}
