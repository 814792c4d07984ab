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
                readonly property string words: "Menu.Tile." + modelData
                readonly property string hint: words + ".Hint"

                objectName: "tile" + modelData
                width: (view.width + Theme.space.s) / view.tiles.length - Theme.space.s
                kind: modelData === "Subscription" ? "porcelain" : "raised"
                icon: view.icons[modelData]
                text: Localisation.text(words)
                secondLine: Localisation.text(hint)
                onClicked: view.choose(modelData)
            }
        }
    }
}
