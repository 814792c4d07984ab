import QtQuick
import Game

// Centred. Where a single word is wider than its line, the letters become smaller, and only then is the word broken.
GameText {
    property int letters: look.size
    property int least: letters * 0.6

    function fit() {
        const cut = elide;
        elide = Text.ElideNone;
        wrapMode = Text.WordWrap;
        size = letters;
        if (width > 0 && contentWidth > width) {
            size = Math.max(least, Math.floor(letters * width / contentWidth));
            if (contentWidth > width)
                wrapMode = Text.Wrap;
        }
        elide = cut;
    }

    horizontalAlignment: Text.AlignHCenter
    maximumLineCount: 9
    onWidthChanged: fit()
    onTextChanged: fit()
    Component.onCompleted: fit()
}
