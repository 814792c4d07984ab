import QtQuick
import Platform
import Game

// Tabs side by side. `tabs` is a list of { icon, text, closed }; pressing one only asks for it, the owner sets `current`.
Surface {
    id: bar

    property var tabs: []
    property int current: 0

    signal chosen(int index)

    implicitWidth: Theme.frame.maxContent - 2 * Theme.frame.margin
    implicitHeight: 120
    radius: Theme.radius.card
    look: Theme.surface.sunk

    Row {
        x: 6
        y: 6
        spacing: 12

        Repeater {
            model: bar.tabs

            TabButton {
                required property int index
                required property var modelData

                width: bar.width / bar.tabs.length - 12
                height: bar.height - 12
                icon: modelData.icon || ""
                text: modelData.text || ""
                interactable: !modelData.closed
                current: index === bar.current
                onClicked: bar.chosen(index)
            }
        }
    }
}
