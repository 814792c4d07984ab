import QtQuick
import Platform
import Game

// Where one is among pages that follow each other. Many of them stand closer together.
Row {
    id: dots

    property int count: 0
    property int current: 0
    property real room: Theme.frame.maxContent - 2 * Theme.frame.margin

    height: 30
    spacing: Math.max(0, Math.min(12, room / count - 30))

    Repeater {
        model: dots.count

        Item {
            id: dot
            required property int index
            readonly property bool current: index === dots.current

            width: Math.min(30, dots.room / dots.count)
            height: 30

            Ring {
                anchors.centerIn: parent
                width: dot.current ? 24 : Math.min(14, dot.width - 2)
                height: width
                thickness: dot.current ? 0.32 : 0.5
                color: dot.current ? Theme.colour.lamp : Theme.colour.night4
            }
        }
    }
}
