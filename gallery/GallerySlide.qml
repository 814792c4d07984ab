import QtQuick
import Platform
import Game
import Gallery

// A slide as it is read, without anything to tap on.
Item {
    id: slide

    property string speaker
    property string text
    property int side
    property alias background: background.image
    readonly property alias stage: stage
    readonly property alias line: line

    width: Theme.frame.width
    height: Theme.frame.height
    clip: true

    WideArt {
        id: background
        anchors.fill: parent
    }

    ActorBuilder {
        id: stage
        anchors.fill: parent
    }

    Fade {
        anchors.bottom: parent.bottom
        width: parent.width
        height: 960
        opacity: 0.6
    }

    SpeechBox {
        id: line
        anchors.horizontalCenter: parent.horizontalCenter
        y: 1130
        speaker: slide.speaker
        side: slide.side

        GameText {
            width: parent.width
            text: slide.text
            look: Theme.type.read
        }
    }
}
