import QtQuick
import Platform
import Game

// A story's picture with its title art on the faded foot, in a box with round corners and a lit edge. Long lists show
// many of them: nothing in it needs a layer.
Item {
    id: art

    property alias banner: banner.source
    property alias title: title.source
    property alias image: banner.image // instead of a banner
    property alias bannerHeight: banner.cropHeight
    property alias fadesFrom: banner.fadesFrom // 1: it doesn't
    property real radius: Theme.radius.tile

    Loader {
        active: banner.implicitWidth === 0
        anchors.centerIn: parent
        width: 0.4 * Math.min(parent.width, parent.height)
        height: width
        sourceComponent: Glyph {
            opacity: 0
            name: "emblem"

            SequentialAnimation on opacity { // most pictures are there before
                PauseAnimation {
                    duration: 300
                }
                NumberAnimation {
                    to: 0.35
                    duration: Theme.motion.fade.ms
                }
            }
        }
    }

    ComingPicture {
        id: banner
        anchors.fill: parent
        fillMode: Picture.Crop
        fitsWindow: true
        fadesFrom: 0.55
        radius: art.radius
        night: Theme.colour.night0
    }

    Picture {
        id: title
        anchors {
            horizontalCenter: parent.horizontalCenter
            bottom: parent.bottom
            bottomMargin: parent.height * 0.09
        }
        width: parent.width * 0.9
        height: implicitWidth > 0 ? width * implicitHeight / implicitWidth : 0
        fitsWindow: true
    }

    Surface {
        anchors.fill: parent
        radius: art.radius
        look: Theme.surface.panel.filled("transparent", "transparent").flat()
    }
}
