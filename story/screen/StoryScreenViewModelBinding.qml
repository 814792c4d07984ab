import QtQuick
import Platform
import Game

StoryScreenBehaviour {
    id: screen

    objectName: "StoryScreen"
    anchors.fill: parent
    _stage: stage
    _actorBuilder: actors
    _rootForReplica: lines
    _rootForWardrobe: wardrobe
    _screenBlackout: blackout
    _inGameLoadingScreen: loading
    _rootForNotices: notices
    _rootForMenu: menu

    CanvasGroup {
        anchors.fill: parent

        WholeWindow {
            Rectangle {
                anchors.fill: parent
                color: Theme.colour.night0
            }

            MouseArea {
                readonly property bool turnsPages: true // small buttons take no taps beyond their edges here

                anchors.fill: parent
                onClicked: screen.tap()

                // A place for journeys to tap, where nothing but the picture is.
                Item {
                    objectName: "story"
                    anchors.horizontalCenter: parent.horizontalCenter
                    y: 240
                    width: 300
                    height: 90
                }
            }

            Stage {
                id: stage
                anchors.fill: parent

                ActorBuilder {
                    id: actors
                    anchors.fill: parent
                }

                // Darkens the lower part of the picture, so that the words on it can be read.
                Fade {
                    anchors.bottom: parent.bottom
                    width: parent.width
                    height: parent.height * 0.45
                    from: 0
                    opacity: 0.6
                }
            }
        }

        Item {
            id: lines
            anchors.fill: parent

            // At the place where a line at the lower edge has its own.
            GoOnSign {
                objectName: "goOn"
                visible: screen.leadsOn
                x: (parent.width + Theme.frame.maxContent) / 2 - Theme.frame.margin - 36 - width
                y: parent.height - Theme.frame.safeBottom - 24 - height
            }
        }

        Item {
            id: wardrobe
            anchors.fill: parent
        }

        ScreenBlackout {
            id: blackout
        }

        Item {
            id: notices
            anchors.fill: parent
            anchors.topMargin: screen.noticesTop
            z: 25
        }

        // Above the blackout, so that the player can leave the story while it is dark.
        Item {
            id: menu
            anchors.fill: parent
            z: 25
        }

        SimpleLoadingScreen {
            id: loading
            z: 30
        }

        StorySlotCacheLoader {
            _inGameLoadingScreen: loading
        }
    }
}
