import QtQuick
import Game

// A paragraph of a popup.
PopupContent {
    readonly property alias words: words

    width: parent ? parent.width : 0
    height: words.height
    _text: words

    BalancedText {
        id: words
        size: 38
        color: Theme.colour.milk
    }
}
