import QtQuick
import Platform
import Game

// A plan on porcelain, as wide as the column; unlit while there is nothing to buy.
SubscriptionItemStoreViewBehaviour {
    id: item

    property bool lit: true
    readonly property var rest: Theme.surface.porcelain

    objectName: "storePlan" + planId
    implicitWidth: 984
    implicitHeight: 288
    productId: innerProductId
    oldPricesByCurrency: oldPrices

    Surface {
        function shaded(colour) {
            return Qt.tint(colour, Theme.faded(Theme.colour.night3, 0.5));
        }

        anchors.fill: parent
        radius: Theme.radius.card
        look: item.lit ? item.rest : item.rest.filled(shaded(item.rest.fillTop), shaded(item.rest.fillBottom)).edged(Theme.colour.clear, Theme.colour.clear).flat()
    }

    Column {
        x: Theme.frame.margin
        anchors.verticalCenter: parent.verticalCenter
        width: buy.x - x - 24

        Row {
            spacing: 21

            GameText {
                id: figure
                text: item.days
                look: Theme.type.figure
                size: 124
                color: Theme.colour.porcelainInk
            }
            GameText {
                anchors.baseline: figure.baseline
                text: Localisation.text("Subscription.Days")
                look: Theme.type.label
                size: 38
                color: Theme.colour.porcelainInk
                opacity: 0.75
            }
        }

        GameText {
            width: parent.width
            readonly property string plan: "Subscription.Plan." + item.planId
            text: Localisation.text(plan)
            color: Theme.colour.porcelainInk
        }
    }

    GameText {
        id: before
        visible: item.isOldPriceTrue
        anchors {
            horizontalCenter: buy.horizontalCenter
            bottom: buy.top
            bottomMargin: 9
        }
        text: item.oldPrice
        look: Theme.type.label
        size: 36
        color: Theme.colour.porcelainInk
        opacity: 0.7

        Rectangle {
            anchors.centerIn: parent
            width: parent.width + 6
            height: 3
            color: parent.color
        }
    }

    GameButton {
        id: buy
        objectName: "buyPlan" + item.planId
        anchors {
            right: parent.right
            rightMargin: Theme.frame.margin
            verticalCenter: parent.verticalCenter
            verticalCenterOffset: before.visible ? 24 : 0
        }
        width: 360
        height: 120
        kind: item.lit ? "glaze" : "berry"
        busy: item.lit && item.isWaiting
        interactable: !busy
        text: item.price
        onClicked: item.Click()
    }

    Chip {
        visible: item.sale > 0
        anchors {
            right: parent.right
            top: parent.top
            rightMargin: -9
            topMargin: -18
        }
        text: visible ? Localisation.text("Subscribe.PercentSmall").replace("{0}", item.sale) : ""
    }
}
