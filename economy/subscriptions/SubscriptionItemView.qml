import QtQuick
import Platform
import Game

// A plan to choose from.
SubscriptionItemViewBehaviour {
    id: item

    property bool selected: false

    signal clicked

    objectName: "plan" + planId
    implicitWidth: 312
    implicitHeight: 360
    productId: innerProductId

    Button {
        id: button
        anchors.fill: parent
        onClicked: item.clicked()

        PressBody {
            pressed: button.pressed

            Surface {
                readonly property var rest: Theme.surface.porcelain

                function shaded(colour) {
                    return Qt.tint(colour, Theme.faded(Theme.colour.night3, 0.2));
                }

                anchors.fill: parent
                radius: Theme.radius.card
                edgeWidth: item.selected ? 9 : 3
                look: item.selected ? rest.edged(Theme.colour.lamp, Theme.colour.lampDeep) : rest.filled(shaded(rest.fillTop), shaded(rest.fillBottom)).flat()
            }

            Column {
                anchors {
                    left: parent.left
                    right: parent.right
                    margins: 18
                    verticalCenter: parent.verticalCenter
                }

                component Line: GameText {
                    width: parent.width
                    color: Theme.colour.porcelainInk
                    horizontalAlignment: Text.AlignHCenter
                }

                Line {
                    text: item.days
                    look: Theme.type.figure
                    size: 92
                }
                Line {
                    text: Localisation.text("Subscription.Days")
                    look: Theme.type.label
                    opacity: 0.75
                    bottomPadding: 36
                }
                Line {
                    text: item.price === "" ? "…" : item.price
                    look: Theme.type.figure
                    size: 44
                }
                Line {
                    text: Localisation.text(item.sale > 0 ? "Subscribe.Sale" : "Subscribe.WithoutSale").replace("{0}", item.sale)
                    look: Theme.type.caption
                    opacity: 0.75
                }
            }
        }
    }
}
