import QtQuick
import Platform
import Game

// A tag that labels. With `marked` it is porcelain: new, +25 %, canon.
Rectangle {
    id: chip

    property string text
    property string icon
    property bool marked: false
    property color ink: marked ? Theme.colour.porcelainInk : Theme.colour.milk

    implicitWidth: contents.implicitWidth + 36
    implicitHeight: 45
    radius: Math.min(Theme.radius.chip, height / 2)
    color: marked ? Theme.colour.porcelain : Theme.colour.night3

    Row {
        id: contents
        anchors.centerIn: parent
        spacing: 9

        Glyph {
            visible: chip.icon !== ""
            anchors.verticalCenter: parent.verticalCenter
            width: 30
            height: width
            name: chip.icon
            color: chip.ink
        }

        GameText {
            text: chip.text
            look: Theme.type.caption
            size: 26
            color: chip.ink
            wrapMode: Text.NoWrap
        }
    }
}
