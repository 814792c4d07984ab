import QtQuick
import Platform
import Game
import Tests

StandInPlace {
    id: place
    anchors.fill: parent
    objectName: title

    CanvasGroup {
        anchors.fill: parent

        Ground {
            anchors.fill: parent
        }
        GameText {
            anchors.centerIn: parent
            text: place.title
            look: Theme.type.display
        }
        ControlScreen {
            name: place.screen
        }
    }
}
