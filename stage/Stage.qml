import QtQuick
import Platform
import Game

// Where a story plays: the background, the people that are put into it, and what is done to both.
//
//     Stage { id: stage; anchors.fill: parent; Item { id: actors } }
//     _bg: stage.background
Item {
    id: stage

    default property alias people: people.data
    readonly property alias background: background
    readonly property alias effectManager: effectManager
    readonly property alias flash: flash

    Item {
        id: picture

        readonly property bool isChanged: effectManager.intensity > 0 || effectManager.grey > 0

        anchors.fill: parent
        layer.enabled: isChanged && GraphicsInfo.api !== GraphicsInfo.Software
        layer.mipmap: true
        layer.smooth: true
        layer.effect: ShaderEffect {
            readonly property real intensity: effectManager.intensity
            readonly property real fadeRadius: effectManager.fadeRadius
            readonly property real grey: effectManager.grey
            readonly property vector2d column: Qt.vector2d(Theme.frame.width / Math.max(1, picture.width), 1)
            fragmentShader: "qrc:/shaders/vignette.frag.qsb"
        }

        BackgroundCompositionSystem {
            id: background
            anchors.fill: parent
            _postProcess: effectManager
        }

        Item {
            id: people
            anchors.fill: parent
        }
    }

    EffectManagerBehaviour {
        id: effectManager
    }

    OverlayFlashEffect {
        id: flash
        anchors.fill: parent
    }
}
