import QtQuick
import Platform
import Game

MainMenuScreenBehaviour {
    id: screen
    objectName: "MainMenuScreen"
    anchors.fill: parent
    name: UIScreen.MainMenu

    CanvasGroup {
        anchors.fill: parent

        Ground {
            anchors.fill: parent
        }

        // The column stays in the middle of a wide window.
        Item {
            id: column
            anchors.horizontalCenter: parent.horizontalCenter
            width: Theme.frame.maxContent
            height: parent.height

            Flickable {
                y: 216
                width: parent.width
                height: parent.height - y
                contentHeight: cards.height + 2 * Theme.space.l
                clip: true

                Flow {
                    id: cards
                    x: Theme.frame.margin
                    width: parent.width - 2 * Theme.frame.margin
                    spacing: Theme.space.s

                    Repeater {
                        model: screen.stories

                        StoryCard {
                            required property var modelData
                            width: (cards.width - cards.spacing) / 2
                            name: modelData.name
                            tags: modelData.status
                            progress: modelData.progress

                            StoryArt {
                                banner: modelData.banner
                                title: modelData.title
                            }
                        }
                    }
                }
            }

            TopBarView {
                width: parent.width
            }
        }
    }
}
