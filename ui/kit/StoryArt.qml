import QtQuick
import Platform
import Game

// A story's picture with its title art on the faded foot. Put it into a StoryCard.
Item {
    id: art

    property alias banner: banner.image
    property alias title: title.image
    property bool faded: true
    property alias mipmap: banner.mipmap // for pictures much larger than the card

    anchors.fill: parent

    Glyph {
        visible: banner.implicitWidth === 0
        anchors.centerIn: parent
        width: parent.width * 0.4
        height: width
        opacity: 0.35
        name: "emblem"
    }

    ComingPicture {
        id: banner
        anchors.fill: parent
        fillMode: Picture.Crop
        mipmap: true
    }

    Fade {
        visible: art.faded
        anchors.fill: parent
        from: 0.55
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
        mipmap: banner.mipmap
    }
}
