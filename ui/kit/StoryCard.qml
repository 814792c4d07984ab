import QtQuick
import Platform
import Game

// A story in a row of stories: its art, how far it has been read, its name and a line about it.
Button {
    id: card

    property string name
    property string tags
    property string mark
    property real progress: -1
    readonly property alias art: art

    implicitWidth: 300
    implicitHeight: width * 1.25 + 15 + title.height + about.height

    PressBody {
        pressed: card.pressed

        Surface {
            id: frame
            width: parent.width
            height: width * 1.25
            radius: Theme.radius.tile
            look: Theme.surface.panel
        }

        StoryArt {
            id: art
            anchors.fill: frame
        }

        Loader {
            active: card.progress > 0
            anchors {
                left: frame.left
                right: frame.right
                bottom: frame.bottom
                margins: 18
                bottomMargin: 12
            }
            height: 15
            sourceComponent: ProgressBar {
                value: card.progress
            }
        }

        Loader {
            active: card.mark !== ""
            anchors {
                right: frame.right
                rightMargin: -9
                top: frame.top
                topMargin: -9
            }
            sourceComponent: Chip {
                marked: true
                text: card.mark
            }
        }

        GameText {
            id: title
            anchors.top: frame.bottom
            anchors.topMargin: 15
            width: parent.width
            text: card.name
            look: Theme.type.caption
            size: 30
            wrapMode: Text.NoWrap
            elide: Text.ElideRight
        }

        GameText {
            id: about
            anchors.top: title.bottom
            width: parent.width
            text: card.tags
            size: 26
            color: Theme.colour.milk
            wrapMode: Text.NoWrap
            elide: Text.ElideRight
        }
    }
}
