import QtQuick
import Platform
import Game

MainMenuScreenBehaviour {
    id: screen
    objectName: "MainMenuScreen"
    anchors.fill: parent
    name: UIScreen.MainMenu
    onStoriesChanged: entry.restart()

    CanvasGroup {
        anchors.fill: parent

        Ground {
            id: ground
            anchors.fill: parent
        }

        // Two cards side by side; in a wide window more, in even rows, or larger ones.
        GridView {
            id: cards

            readonly property real gap: Theme.space.m
            readonly property real room: screen.width - 2 * Theme.frame.margin + gap
            readonly property int rows: Math.max(1, Math.ceil(count / Math.floor(room / 510)))
            readonly property int columns: Math.max(2, Math.ceil(count / rows))

            x: (parent.width - width + gap) / 2
            width: columns * cellWidth
            height: parent.height
            topMargin: 216
            bottomMargin: 222 + Theme.space.xl
            cellWidth: Math.min(room / columns, 840)
            cellHeight: (cellWidth - gap) * 1.25 + 126
            model: screen.stories

            // They come from below, one after another.
            property real sinceEntry: 0
            NumberAnimation on sinceEntry {
                id: entry
                running: false
                from: 0
                to: 1000
                duration: to
            }

            delegate: Item {
                required property int index
                required property var modelData
                readonly property real late: 1 - (cards.sinceEntry - Theme.motion.stagger.ms * Math.min(index, 12)) / Theme.motion.screenIn.ms

                width: cards.cellWidth
                height: cards.cellHeight

                StoryCard {
                    y: 36 * Math.pow(Math.max(0, late), 3)
                    width: parent.width - cards.gap
                    opacity: 1 - late
                    onClicked: screen.open(index)
                    name: modelData.name
                    tags: modelData.status
                    progress: modelData.progress

                    StoryArt {
                        banner: modelData.banner
                        title: modelData.title
                        mipmap: false
                    }
                }
            }
        }

        // Cards that are scrolled up sink into the night above.
        Rectangle {
            width: parent.width
            height: 252
            opacity: Math.min(1, (cards.contentY + cards.topMargin) / height)
            gradient: Gradient {
                GradientStop {
                    position: 0.6
                    color: ground.upper
                }
                GradientStop {
                    position: 1
                    color: Theme.faded(ground.upper, 0)
                }
            }
        }

        ControlScreen {
            name: UIScreen.MainMenu
        }
    }
}
