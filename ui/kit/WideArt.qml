import QtQuick
import Platform
import Game

// A story's picture from edge to edge. In a window wider than the picture it stands in the middle, with soft sides over
// a blurred, darkened copy of itself.
Item {
    id: art

    property alias image: picture.image
    property bool keepsTop: false // when it has to be cropped: people have their heads there
    property real artWidth: 1440
    readonly property bool framed: width > artWidth && GraphicsInfo.api !== GraphicsInfo.Software

    clip: keepsTop
    implicitWidth: picture.implicitWidth
    implicitHeight: picture.implicitHeight

    SoftPicture {
        visible: art.framed
        anchors.fill: parent
        image: picture.image
        opacity: 0.4
    }

    Picture {
        id: picture
        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.min(parent.width, art.artWidth)
        height: art.keepsTop && implicitWidth > 0 ? Math.max(parent.height, width * implicitHeight / implicitWidth) : parent.height
        fillMode: Picture.Crop
        fitsWindow: true
        layer.enabled: art.framed
        layer.smooth: true
        layer.effect: ShaderEffect {
            fragmentShader: "qrc:/shaders/sides.frag.qsb"
        }
    }
}
