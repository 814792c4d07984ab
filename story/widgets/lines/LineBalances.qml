import QtQuick
import Game

// What the player can pay with, on a line's upper edge: at the side where the speaker's name isn't, or above it where
// there is no room for both.
CurrencyPanel {
    id: balances

    property int side // of the name
    property real plateWidth // of the name; 0 without one

    readonly property real space: parent ? parent.width : 0 // of the line
    readonly property real margin: 33
    readonly property bool fits: width <= space - taken - 2 * margin
    readonly property real taken: plateWidth === 0 ? 0 : side === Qt.AlignHCenter ? (space + plateWidth) / 2 : plateWidth + 42

    room: space - 2 * margin
    x: side === Qt.AlignLeft ? space - width - margin : side === Qt.AlignRight || fits ? margin : (space - width) / 2
    y: fits ? -45 : -42 - height
}
