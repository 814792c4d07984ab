import QtQuick
import Platform
import Game

RewardedAdViewBehaviour {
    id: ad

    implicitWidth: tile.implicitWidth
    implicitHeight: tile.implicitHeight

    QuickTile {
        id: tile
        objectName: "rewardedAd"
        anchors.fill: parent
        interactable: ad.interactable
        icon: "ad"
        text: "+" + (ad.bonus || "")
        textIcon: "donut"
        secondLine: ad.timeLeft || Localisation.text("Menu.Tile.Ad") + (ad.maxAmount > 0 ? " " + ad.viewed + " " + Localisation.text("StoriesInfo.Of") + " " + ad.maxAmount : "")
        onClicked: ad.PlayAds()
    }
}
