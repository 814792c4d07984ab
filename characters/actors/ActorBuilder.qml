import QtQuick
import Platform
import Game

ActorBuilderBehaviour {
    id: stage

    readonly property real headroom: 150 // for what hangs from the upper edge

    _actor: actor
    _picture: picture
    _pictureBefore: pictureBefore
    _changeCostumeEffect: sparks

    // The people's column, in wide windows too.
    RectNode {
        anchorMin: Qt.point(0.5, 0)
        anchorMax: Qt.point(0.5, 1)
        anchoredPosition: Qt.point(0, stage.raised * Math.max(0, stage.height - actor.height - stage.headroom))
        width: Theme.frame.width

        Sparks {
            id: sparks
            anchors.fill: actor
            color: Theme.colour.lamp
        }

        RectNode {
            id: actor

            Picture {
                id: picture
                objectName: "figure"
                anchors.fill: parent
                fitsWindow: true
            }

            Picture {
                id: pictureBefore
                anchors.fill: parent
                fitsWindow: true
            }
        }

        // In front of the clothes, while others are on their way.
        Saucer {
            anchors {
                horizontalCenter: parent.horizontalCenter
                bottom: parent.bottom
                bottomMargin: stage.height * 0.45
            }
            implicitWidth: 150
            visible: opacity > 0
            opacity: stage.isWaiting ? 1 : 0

            Behavior on opacity {
                NumberAnimation {
                    duration: Theme.motion.fade.ms
                }
            }

            Waiting {
                anchors.centerIn: parent
                implicitWidth: 84
            }
        }
    }
}
