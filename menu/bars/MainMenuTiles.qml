import QtQuick
import Platform
import Game

MainMenuTilesBehaviour {
    id: view

    _rewardAdView: ad

    readonly property var icons: ({
            Subscription: "crown",
            GoldRush: "rush",
            Outfits: "costume"
        })

    readonly property int count: tiles.length + (ad.hasAds ? 1 : 0)
    readonly property real tileWidth: (width + Theme.space.s) / Math.max(count, 1) - Theme.space.s

    implicitWidth: Theme.frame.maxContent - 2 * Theme.frame.margin
    implicitHeight: count > 0 ? 117 : 0

    Row {
        spacing: Theme.space.s

        RewardedAdView {
            id: ad
            visible: hasAds
            width: view.tileWidth
        }

        Repeater {
            model: view.tiles

            QuickTile {
                required property string modelData
                readonly property string words: "Menu.Tile." + modelData
                readonly property string hint: words + ".Hint"
                readonly property bool isRush: modelData === "GoldRush"

                objectName: "tile" + modelData
                width: view.tileWidth
                kind: modelData === "Subscription" ? "porcelain" : "raised"
                icon: view.icons[modelData]
                text: Localisation.text(words)
                secondLine: isRush && view.rushTime !== "" ? view.rushTime : Localisation.text(hint)
                lit: isRush
                onClicked: view.choose(modelData)
            }
        }
    }
}
