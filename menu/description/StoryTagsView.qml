import QtQuick
import Game

// A story's tags in the middle of the line, in further lines when they are many.
Flow {
    id: view

    property var tags: []
    property real room: Theme.frame.maxContent - 2 * Theme.frame.margin

    function widthOfAll() {
        let all = -spacing;
        for (let i = 0; i < chips.count; ++i)
            all += chips.itemAt(i).implicitWidth + spacing;
        return all;
    }

    width: Math.min(room, widthOfAll())
    spacing: 12

    Repeater {
        id: chips
        model: view.tags

        Chip {
            required property string modelData
            text: modelData
        }
    }
}
