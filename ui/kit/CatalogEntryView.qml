import QtQuick
import Platform
import Game

// A story with room to say what it is about: its picture, and the words beside it.
Button {
    id: entry

    property var story // as in a StoryRow, with its description
    property bool hasProgress: false
    property bool isNear: true // to the window: else it needs no picture

    implicitWidth: 984
    implicitHeight: 363

    PressBody {
        pressed: entry.pressed

        Surface {
            anchors.fill: parent
            radius: Theme.radius.card
            look: Theme.surface.panel
        }

        StoryArt {
            x: 18
            y: 18
            width: 261
            height: parent.height - 2 * y
            fadesFrom: 1
            banner: entry.isNear && entry.story ? entry.story.banner : null
        }

        Column {
            x: 309
            y: 30
            width: parent.width - x - 36
            spacing: 3

            GameText {
                id: title
                width: parent.width
                text: entry.story ? entry.story.name : ""
                look: Theme.type.heading
                wrapMode: Text.NoWrap
                elide: Text.ElideRight
            }

            GameText {
                id: tags
                visible: text !== ""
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
                maximumLineCount: Math.max(1, 7 - 2 * title.lineCount - tags.visible - bar.visible)
                elide: Text.ElideRight
            }
        }

        ProgressBar {
            id: bar
            visible: entry.hasProgress && entry.story.progress > 0
            x: 309
            y: parent.height - height - 36
            width: parent.width - x - 36
            height: 15
            value: visible ? entry.story.progress : 0
        }
    }
}
