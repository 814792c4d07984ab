import QtQuick
import Game

// A text that may be longer than the popup: it scrolls.
PopupContent {
    width: parent ? parent.width : 0
    height: Math.min(words.height, 780)
    _text: words

    Flickable {
        id: view
        anchors.fill: parent
        clip: true
        contentHeight: words.height
        boundsBehavior: Flickable.StopAtBounds

        GameText {
            id: words
            width: parent.width
            color: Theme.colour.milk
        }
    }

    Fade {
        visible: !view.atYEnd
        anchors.bottom: parent.bottom
        width: parent.width
        height: 72
        from: 0
        night: Qt.tint(Theme.colour.night2, Theme.faded(Theme.colour.night3, 0.2)) // the box at this height
    }
}
