import QtQuick
import Platform
import Game

// In a window wider than the picture it stands in the middle, with soft sides over a blurred, darkened copy of itself.
// Where it is moved aside, its sides go with it.
BackgroundCompositionSystemBehaviour {
    id: system

    property real pixelsPerUnit: 1
    readonly property bool isFramed: width > Theme.frame.width && GraphicsInfo.api !== GraphicsInfo.Software

    _backgroundComposition: composition

    SoftPicture {
        visible: system.isFramed
        anchors.fill: parent
        image: composition.image
        film: composition.film
        opacity: 0.4
    }

    Item {
        id: frame

        readonly property real aside: composition.root.anchoredPosition.x
        readonly property real pictureWidth: height * composition.aspect * composition.root.localScale.x
        readonly property real spare: Math.max(0, (pictureWidth - width) / 2)

        anchors.horizontalCenter: parent.horizontalCenter
        anchors.horizontalCenterOffset: system.isFramed
            ? Math.sign(aside) * Math.max(0, Math.abs(aside) - spare) : 0
        width: Math.min(parent.width, 1440)
        height: parent.height
        layer.enabled: system.isFramed
        layer.smooth: true
        layer.textureSize: Qt.size(width * system.pixelsPerUnit, height * system.pixelsPerUnit)
        layer.effect: ShaderEffect {
            fragmentShader: "qrc:/shaders/sides.frag.qsb"
        }

        BackgroundComposition {
            id: composition
            x: -frame.anchors.horizontalCenterOffset
            width: parent.width
            height: parent.height
        }
    }
}
