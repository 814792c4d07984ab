import QtQuick
import Platform
import Game

// The four best things that a subscription brings, in two columns.
Grid {
    id: grid

    property var names: [] // keys of the interface's texts
    readonly property var icons: ({
            Gifts: "gift",
            Outfit: "costume",
            Hints: "hint",
            Slot: "slots",
            NoAds: "ad"
        })

    columns: 2
    columnSpacing: 24
    rowSpacing: 18

    Repeater {
        model: grid.names.slice(0, 4)

        Row {
            id: advantage

            required property string modelData

            width: (grid.width - grid.columnSpacing) / 2
            spacing: 21

            Saucer {
                id: plate
                implicitWidth: 72
                icon: grid.icons[advantage.modelData.split(".").pop()]
                iconColour: Theme.colour.lamp
                iconShare: 0.56
            }

            GameText {
                anchors.verticalCenter: parent.verticalCenter
                width: parent.width - plate.width - parent.spacing
                text: Localisation.text(advantage.modelData)
                look: Theme.type.label
                size: 32
            }
        }
    }
}
