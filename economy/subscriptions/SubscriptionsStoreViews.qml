import QtQuick
import Platform
import Game

SubscriptionsStoreViewsBehaviour {
    id: tab

    implicitWidth: 984
    implicitHeight: rows.visible ? rows.implicitHeight : 0

    Column {
        id: rows
        visible: tab.plans.length > 0 || tab.isSubscribed
        width: parent.width
        spacing: Theme.space.s

        GameText {
            width: parent.width
            text: Localisation.text(tab.isSubscribed ? "ProfileScreen.Advantages.HeaderActive" : "ProfileScreen.Advantages.HeaderInactive")
            look: Theme.type.heading
        }

        SubscriptionAdvantages {
            width: parent.width
            names: tab.advantages
            bottomPadding: 12
        }

        Surface {
            visible: tab.isSubscribed
            width: parent.width
            height: 180
            radius: Theme.radius.card
            look: Theme.surface.porcelain

            Saucer {
                id: plate
                x: Theme.frame.margin
                anchors.verticalCenter: parent.verticalCenter
                implicitWidth: 108
                icon: "crown"
                iconColour: Theme.colour.lamp
                iconShare: 0.56
            }

            Column {
                anchors {
                    left: plate.right
                    leftMargin: 30
                    verticalCenter: parent.verticalCenter
                }

                GameText {
                    text: Localisation.text("ProfileScreen.Subscription.StatusActive")
                    look: Theme.type.heading
                    color: Theme.colour.porcelainInk
                }
                SubscribeTimeView {
                    objectName: "subscriptionTime"
                    color: Theme.colour.porcelainInk
                }
            }
        }

        Repeater {
            model: tab.plans

            SubscriptionItemStoreView {
                required property int modelData

                visible: !tab.isSubscribed
                width: rows.width
                planId: modelData
                lit: !(tab.isStoreAway && price === "")
            }
        }

        GameText {
            width: parent.width
            topPadding: 12
            text: Localisation.text(tab.isEnding ? "UnsubscribeConfWidget.Description" : "Subscription.CancelAnyDay")
            look: Theme.type.caption
            size: 30
            color: Theme.colour.milk
            horizontalAlignment: Text.AlignHCenter
        }
    }
}
