import QtQuick
import Game

// The plans side by side. Choosing one only marks it: they are bought in the store.
Row {
    id: plans

    property int chosen: 1

    spacing: 24

    Repeater {
        model: 3

        SubscriptionItemView {
            required property int index

            planId: index + 1
            selected: planId === plans.chosen
            onClicked: plans.chosen = planId
        }
    }
}
