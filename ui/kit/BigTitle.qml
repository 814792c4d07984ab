import QtQuick
import Game

// Stands alone in large letters, which become smaller where a single word is wider than its line.
GameText {
    property int letters: Theme.type.display.size

    function fit() {
        size = letters;
        if (width > 0 && contentWidth > width)
            size = Math.floor(letters * width / contentWidth);
    }

    horizontalAlignment: Text.AlignHCenter
    look: Theme.type.display
    wrapMode: Text.WordWrap
    onWidthChanged: fit()
    onTextChanged: fit()
    Component.onCompleted: fit()
}
