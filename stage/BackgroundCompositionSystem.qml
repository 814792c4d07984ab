import QtQuick
import Platform
import Game

// In a window wider than the picture it stands in the middle, with soft sides over a blurred, darkened copy of itself.
BackgroundCompositionSystemBehaviour {
    id: system

    readonly property bool isFramed: width > Theme.frame.width && GraphicsInfo.api !== GraphicsInfo.Software

    _backgroundComposition: composition

    Item {
        id: surroundings
        anchors.fill: parent
        visible: system.isFramed

        Picture {
            id: copy
            anchors.fill: parent
            image: system.isFramed ? composition.image : noImage
            readonly property var noImage: undefined
            fillMode: Picture.Crop
            opacity: 0.4
            layer.enabled: system.isFramed
            layer.smooth: true
            layer.textureSize: Qt.size(64, 36)
        }
    }

    Item {
        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.min(parent.width, 1440)
        height: parent.height
        layer.enabled: system.isFramed
        layer.effect: ShaderEffect {
            fragmentShader: "qrc:/shaders/sides.frag.qsb"
        }

        BackgroundComposition {
            id: composition
            anchors.fill: parent
        }
    }
}
