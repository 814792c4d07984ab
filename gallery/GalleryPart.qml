import QtQuick
import Game
import Gallery

// A titled group of pieces on the gallery's page.
Column {
    id: part

    property string title
    default property alias pieces: pieces.data

    width: Theme.frame.maxContent - 2 * Theme.frame.margin
    spacing: 18

    GameText {
        width: parent.width
        text: part.title
        look: Theme.type.caption
        size: 25
        color: Theme.colour.dust
    }

    Flow {
        id: pieces
        width: parent.width
        spacing: 24
    }
}
