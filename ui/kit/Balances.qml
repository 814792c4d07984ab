import QtQuick
import Game

// Counters side by side. Where their figures need more than the room, all of them become a little smaller.
Row {
    property real room

    spacing: 18
    transformOrigin: Item.Left
    scale: Math.min(1, room / Math.max(width, 1))
}
