import QtQuick
import Game

// Centred. Where a word or two would be left for the last line, all lines become about as long as each other.
GameText {
    property real room: parent ? parent.width : 0

    function balance() {
        wrapMode = Text.WordWrap;
        width = room;
        const lines = lineCount;
        let least = room / 2, most = room;
        while (lines > 1 && most - least > 6) {
            const middle = (least + most) / 2;
            width = middle;
            if (lineCount > lines || contentWidth > middle)
                least = middle;
            else
                most = middle;
        }
        width = most < room * (1 - 0.5 / lines) ? most : room;
        if (contentWidth > width)
            wrapMode = Text.Wrap; // a word is longer than the line
    }

    anchors.horizontalCenter: parent ? parent.horizontalCenter : undefined
    horizontalAlignment: Text.AlignHCenter
    onRoomChanged: balance()
    onTextChanged: balance()
    Component.onCompleted: balance()
}
