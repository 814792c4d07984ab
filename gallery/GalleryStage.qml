import QtQuick
import Platform
import Game
import Gallery

GalleryStageBehaviour {
    id: screen

    anchors.fill: parent
    _stage: stage

    CanvasGroup {
        anchors.fill: parent

        Rectangle {
            anchors.fill: parent
            color: Theme.colour.night0

            MouseArea {
                anchors.fill: parent
                onClicked: screen.next()
            }
        }

        Stage {
            id: stage
            anchors.fill: parent

            Picture {
                x: (parent.width - Theme.frame.width) / 2 + (screen.isLeft ? -60 : 250)
                y: parent.height - height
                height: parent.height * 0.83
                width: height * 900 / 1600
                image: screen.person
            }
        }

        RoundButton {
            objectName: "back"
            x: Theme.frame.margin
            y: 78
            kind: "glass"
            icon: "back"
            onClicked: screen.Close()
        }

        GameText {
            anchors.horizontalCenter: parent.horizontalCenter
            y: 102
            text: screen.slide
            look: Theme.type.caption
        }
    }
}
