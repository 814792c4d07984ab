import QtQuick
import Platform
import Game

// A slice of the wheel with its prize, upright at the top of a disc whose middle is its lower edge.
Item {
    id: sector

    property int index: 0
    property string icon
    property int count: 0
    property bool won: false // the player owns all that it could give
    property bool lit: false
    property real growth: 0
    readonly property bool isOutfit: icon === "costume"
    readonly property color berry: Theme.surface.berry.fillTop
    readonly property color tone: won ? Theme.colour.night2 : [Theme.colour.porcelain, berry, Theme.colour.night3, Theme.colour.glazeDeep, Theme.colour.night4, berry, Theme.colour.night3, Theme.colour.glazeDeep][index]

    width: 318
    height: 396
    transformOrigin: Item.Bottom
    rotation: 45 * index

    FortuneSectorShape {
        anchors.fill: parent
        color: sector.lit ? Qt.tint(sector.tone, Theme.faded(Theme.colour.lampDeep, 0.35)) : sector.tone
        edge: sector.lit ? Theme.colour.lamp : Theme.colour.lampInk
        edgeWidth: sector.lit ? 6 : 5
        hub: 96
    }

    Item {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 42
        width: 120
        height: 168
        scale: 1 + 0.1 * sector.growth

        Glyph {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 108
            height: width
            name: sector.won ? "check" : sector.icon
            color: sector.won ? Theme.colour.dust : Theme.colour.glazeDeep
        }

        GameText {
            anchors.horizontalCenter: parent.horizontalCenter
            y: 138 - height / 2
            visible: !sector.won
            text: sector.isOutfit ? Localisation.text("FortuneWheel.Outfit") : Theme.figure(sector.count)
            look: sector.isOutfit ? Theme.type.label : Theme.type.figure
            size: sector.isOutfit ? 32 : 50
            color: sector.isOutfit ? Theme.colour.porcelainInk : Theme.colour.cream
            wrapMode: Text.NoWrap
        }
    }
}
