import QtQuick
import Platform
import Game

MainMenuTilesBehaviour {
    id: view

    readonly property var icons: ({
            Ad: "ad",
            Subscription: "crown",
            GoldRush: "rush",
            Outfits: "costume"
        })

    implicitWidth: Theme.frame.maxContent - 2 * Theme.frame.margin
    implicitHeight: tiles.length > 0 ? 117 : 0

    Row {
        spacing: Theme.space.s

        Repeater {
            model: view.tiles

            QuickTile {
                required property string modelData

                objectName: "tile" + modelData
                width: (view.width + Theme.space.s) / view.tiles.length - Theme.space.s
                kind: modelData === "Subscription" ? "porcelain" : "raised"
                icon: view.icons[modelData]
                text: Localisation.text("Menu.Tile." + modelData)
                secondLine: Localisation.text("Menu.Tile." + modelData + ".Hint")
                onClicked: view.choose(modelData)
            }
        }
    }
}
