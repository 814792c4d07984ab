import QtQuick
import Game

// What the player can pay with, on a line's upper edge: at the side where the speaker's name isn't, or above it where
// there is no room for both.
CurrencyPanel {
    id: balances

    property int side // of the name
    property real plateWidth // of the name; 0 without one

    readonly property real margin: 33
    readonly property bool fits: width <= parent.width - taken - 2 * margin
    readonly property real taken: plateWidth === 0 ? 0 : side === Qt.AlignHCenter ? (parent.width + plateWidth) / 2 : plateWidth + 42

    room: parent.width - 2 * margin
    x: side === Qt.AlignLeft ? parent.width - width - margin : side === Qt.AlignRight || fits ? margin : (parent.width - width) / 2
    y: fits ? -45 : -42 - height
}
