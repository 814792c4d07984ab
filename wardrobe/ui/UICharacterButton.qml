import QtQuick
import Platform
import Game

// Somebody's head, or a lock for whom the player hasn't met yet.
Button {
    id: head

    property alias face: picture.image
    property bool met: false
    property bool selected: false

    implicitWidth: 126
    implicitHeight: 132

    PressBody {
        pressed: head.pressed

        Surface {
            id: disc
            anchors.centerIn: parent
            width: 106
            height: width
            scale: head.selected ? 126 / 106 : 1
            radius: width / 2
            edgeWidth: head.selected ? 6 : 3
            look: head.selected ? Theme.surface.glass.edged(Theme.colour.lampLight, Theme.colour.lampDeep) : Theme.surface.glass

            Behavior on scale {
                NumberAnimation {
                    duration: Theme.motion.fade.ms
                    easing.type: Theme.motion.fade.easing
                }
            }

            Picture {
                id: picture
                anchors.fill: parent
                anchors.margins: 9
                fillMode: Picture.Fit
                mipmap: true
            }

            Glyph {
                visible: !head.met
                anchors.centerIn: parent
                width: parent.width * 0.5
                height: width
                name: "lock"
                color: Theme.colour.teal
            }
        }
    }
}
