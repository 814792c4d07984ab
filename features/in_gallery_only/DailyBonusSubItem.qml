import QtQuick
import Platform
import Game

// One of the two gifts of a day's cell.
DailyBonusSubItemBehaviour {
    id: gift

    property var look: Theme.surface.raised
    property color ink: Theme.colour.cream

    component Amount: Row {
        property alias icon: glyph.name
        property alias label: figure

        height: 63
        spacing: 12

        Glyph {
            id: glyph
            anchors.verticalCenter: parent.verticalCenter
            width: 54
            height: width
        }

        GameText {
            id: figure
            anchors.verticalCenter: parent.verticalCenter
            look: Theme.type.figure
            size: 39
            color: gift.ink
        }
    }

    implicitWidth: 234
    implicitHeight: 294
    _blockPanel: blocked
    _iconCheck: check
    _iconLock: lock
    _label: label
    _items: [ofCoffee, ofDonuts, ofStars]

    DailyBonusItemType {
        id: ofCoffee
        _currencyType: "Coffee"
        _element: coffee
        _amount: coffee.label
    }
    DailyBonusItemType {
        id: ofDonuts
        _currencyType: "Donut"
        _element: donut
        _amount: donut.label
    }
    DailyBonusItemType {
        id: ofStars
        _currencyType: "Star"
        _element: star
        _amount: star.label
    }

    Surface {
        anchors.fill: parent
        radius: Theme.radius.tile
        look: gift.look
    }

    GameText {
        id: label
        anchors.horizontalCenter: parent.horizontalCenter
        y: 12
        width: parent.width - 24
        horizontalAlignment: Text.AlignHCenter
        look: Theme.type.label
        size: 28
        color: gift.ink
    }

    Column {
        anchors.centerIn: parent
        anchors.verticalCenterOffset: 30

        Amount {
            id: coffee
            icon: "coffee"
        }
        Amount {
            id: donut
            icon: "donut"
        }
        Amount {
            id: star
            icon: "star"
        }
    }

    Surface {
        id: blocked
        visible: false
        anchors.fill: parent
        radius: Theme.radius.tile
        look: Theme.surface.closed
        opacity: 0.72
    }

    Glyph {
        id: check
        visible: false
        anchors.centerIn: parent
        anchors.verticalCenterOffset: 30
        width: 96
        height: width
        name: "check"
        color: Theme.colour.mint
    }

    Glyph {
        id: lock
        visible: false
        anchors.centerIn: parent
        anchors.verticalCenterOffset: 30
        width: 84
        height: width
        name: "lock"
    }
}
