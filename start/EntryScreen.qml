import QtQuick
import Game

EntryScreenBehaviour {
    anchors.fill: parent

    Ground {
        anchors.fill: parent
    }

    Glyph {
        name: "emblem"
        anchors.horizontalCenter: parent.horizontalCenter
        y: 204
        width: 252
        height: 252
    }

    // Only when the server lets the player wait.
    Waiting {
        anchors.centerIn: parent
        opacity: 0

        SequentialAnimation on opacity {
            PauseAnimation {
                duration: 1000
            }
            NumberAnimation {
                to: 1
                duration: Theme.motion.fade.ms
            }
        }
    }
}
