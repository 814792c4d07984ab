import QtQuick
import Game

// Things of one kind in a heap, which fills a pack's shop window.
Item {
    id: heap

    property string icon
    property int pieces: 1
    // The size of each, and where their centres lie.
    readonly property var arrangement: ({
            1: [138, [[156, 131]]],
            2: [110, [[108, 109], [200, 145]]],
            3: [101, [[156, 85], [100, 153], [212, 153]]],
            5: [92, [[116, 73], [196, 73], [77, 147], [235, 147], [156, 160]]],
            6: [84, [[156, 77], [110, 123], [202, 123], [64, 168], [156, 177], [248, 168]]],
            10: [76, [[156, 53], [114, 91], [198, 91], [73, 131], [156, 131], [239, 131], [59, 177], [121, 182], [191, 182], [253, 177]]]
        })[pieces]

    implicitWidth: 312
    implicitHeight: 230

    Repeater {
        model: heap.arrangement[1]

        Glyph {
            required property var modelData

            x: modelData[0] - width / 2
            y: modelData[1] - width / 2
            width: heap.arrangement[0] * 1.1
            height: width
            name: heap.icon
        }
    }
}
