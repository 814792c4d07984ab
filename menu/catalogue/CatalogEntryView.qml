import QtQuick
import Platform
import Game

// A story of the catalogue: its picture, and beside it what it is about.
Button {
    id: entry

    required property int index
    required property var story

    implicitHeight: 363

    PressBody {
        pressed: entry.pressed

        Surface {
            anchors.fill: parent
            radius: Theme.radius.card
            look: Theme.surface.panel
        }

        RoundedArt {
            x: 18
            y: 18
            width: 261
            height: parent.height - 2 * y
            radius: Theme.radius.tile

            StoryArt {
                banner: entry.story ? entry.story.banner : undefined
                faded: false
            }
        }

        Column {
            x: 309
            y: 30
            width: parent.width - x - 36
            spacing: 3

            GameText {
                width: parent.width
                text: entry.story ? entry.story.name : ""
                look: Theme.type.heading
                wrapMode: Text.NoWrap
                elide: Text.ElideRight
            }

            GameText {
                width: parent.width
                text: entry.story ? entry.story.tags : ""
                look: Theme.type.caption
                color: Theme.colour.lamp
                wrapMode: Text.NoWrap
                elide: Text.ElideRight
            }

            GameText {
                width: parent.width
                text: entry.story ? entry.story.description : ""
                size: 32
                color: Theme.colour.milk
                maximumLineCount: 4
                elide: Text.ElideRight
            }
        }
    }
}
