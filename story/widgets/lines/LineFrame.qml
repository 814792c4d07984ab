import QtQuick
import Platform
import Game

// Where a line stands: it hangs from its place and grows downwards. What would leave the screen is lifted, as far as the
// speaker's face stays free; at last everything scrolls.
CanvasGroup {
    id: frame

    property bool hasFace // of a speaker
    property real hangsAt // as a part of the screen's height
    property real risen: 1
    property real grown: 1
    property real plate: 66 // room for the name and the balances, which stand on the upper edge
    readonly property real highest: hasFace ? height * 0.43 - 66 : 190
    // Below the upper edge of a line that was lifted as far as it goes.
    readonly property real room: height - highest - plate - Theme.frame.safeBottom
    readonly property alias balances: edge // the line's upper edge
    default property alias parts: column.data

    anchors.fill: parent
    alpha: 0

    Pages {
        id: view

        anchors.horizontalCenter: parent.horizontalCenter
        y: Math.max(frame.highest, Math.min(frame.hangsAt * parent.height - frame.plate, parent.height - contentHeight)) + 36 * (1 - frame.risen)
        width: Theme.frame.maxContent
        room: parent.height - frame.highest
        scale: frame.grown

        Column {
            id: column
            x: Theme.frame.margin
            y: frame.plate
            width: parent.width - 2 * x
            bottomPadding: Theme.frame.safeBottom
        }

        Item {
            id: edge
            x: column.x
            y: column.y
            width: column.width
        }
    }
}
