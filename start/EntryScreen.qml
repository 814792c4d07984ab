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
    component Later: SequentialAnimation {
        id: later

        property int after

        PauseAnimation {
            duration: later.after
        }
        NumberAnimation {
            to: 1
            duration: Theme.motion.fade.ms
        }
    }

    Waiting {
        id: ring
        anchors.centerIn: parent
        opacity: 0

        Later on opacity {
            after: 1000
        }
    }

    GameText {
        anchors {
            top: ring.bottom
            topMargin: Theme.space.l
            horizontalCenter: parent.horizontalCenter
        }
        width: 840
        text: Localisation.text("Loading.Slow")
        look: Theme.type.read
        italic: true
        color: Theme.colour.milk
        horizontalAlignment: Text.AlignHCenter
        opacity: 0

        Later on opacity {
            after: 3000
        }
    }
}
