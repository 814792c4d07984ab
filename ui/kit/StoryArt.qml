import QtQuick
import Platform
import Game

// A story's picture with its title art on the faded foot, in a box with round corners and a lit edge. Long lists show
// many of them: nothing in it needs a layer.
Item {
    id: art

    property alias banner: banner.image
    property alias title: title.image
    property alias bannerHeight: banner.cropHeight
    property real fadesFrom: 0.55 // 1: it doesn't
    property real radius: Theme.radius.tile

    Glyph {
        visible: banner.implicitWidth === 0
        anchors.centerIn: parent
        width: 0.4 * Math.min(parent.width, parent.height)
        height: width
        opacity: 0.35
        name: "emblem"
    }

    ComingPicture {
        id: banner
        anchors.fill: parent
        fillMode: Picture.Crop
        fitsWindow: true
        radius: art.radius
    }

    Fade {
        visible: from < 1
        anchors.fill: parent
        radius: art.radius
        from: art.fadesFrom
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
