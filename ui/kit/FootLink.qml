import Platform
import Game

// A quiet word at a screen's foot that leads somewhere.
Button {
    id: link

    property alias text: words.text

    implicitWidth: words.implicitWidth
    implicitHeight: 96
    opacity: pressed ? 0.6 : 1

    GameText {
        id: words
        anchors.verticalCenter: parent.verticalCenter
        size: 28
        color: Theme.colour.dust
    }
}
