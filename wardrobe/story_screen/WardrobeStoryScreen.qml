import QtQuick
import Platform
import Game

WardrobeStoryScreenBehaviour {
    id: room

    objectName: "WardrobeStoryScreen"
    anchors.fill: parent
    _canvasGroup: group
    _bg: background
    _actorBuilder: actors
    _wardrobeWidget: wardrobe
    _screenBlackout: blackout

    NoGreetings {}

    CanvasGroup {
        id: group
        anchors.fill: parent
        covers: true

        WholeWindow {
            Rectangle {
                anchors.fill: parent
                color: Theme.colour.night0
            }

            BackgroundCompositionSystem {
                id: background
                anchors.fill: parent
            }

            ActorBuilder {
                id: actors
                anchors.fill: parent
            }
        }

        WardrobeWidget {
            id: wardrobe
        }

        ScreenBlackout {
            id: blackout
        }
    }
}
