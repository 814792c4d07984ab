import QtQuick
import Game

// A paragraph of a popup.
PopupContent {
    readonly property alias words: words

    width: parent ? parent.width : 0
    height: words.height
    _text: words

    GameText {
        id: words
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        size: 38
        color: Theme.colour.milk
    }
}
