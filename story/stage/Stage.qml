import QtQuick
import Platform
import Game

// People are put into it: Stage { ActorBuilder { anchors.fill: parent } }
StageBehaviour {
    id: stage

    default property alias people: people.data
    // The frame is scaled to the window: no effect works on more pixels than can be seen.
    readonly property real pixelsPerUnit: Window.height > 0 ? Theme.pixelsPerUnit(stage) : 1

    _background: background
    _effectManager: effectManager
    _flash: flash
    _particleTypes: ({ 1: sparks, 2: rain, 3: dust })

    Component {
        id: sparks
        ParticlesWarmSparks {}
    }
    Component {
        id: rain
        ParticlesRain {}
    }
    Component {
        id: dust
        ParticlesDust {}
    }

    Item {
        id: picture

        readonly property bool isChanged: !effectManager.isHidden && (effectManager.intensity > 0 || effectManager.grey > 0)

        anchors.fill: parent
        layer.enabled: isChanged && GraphicsInfo.api !== GraphicsInfo.Software
        layer.smooth: true
        layer.textureSize: Qt.size(width * stage.pixelsPerUnit, height * stage.pixelsPerUnit)
        layer.effect: ShaderEffect {
            id: vignette

            property var source
            // What is blurred is drawn small, which takes a small part of the work.
            readonly property var soft: ShaderEffectSource {
                sourceItem: ShaderEffect {
                    readonly property var source: vignette.source
                    readonly property real intensity: effectManager.intensity
                    readonly property real fadeRadius: effectManager.fadeRadius
                    readonly property vector2d column: Qt.vector2d(Theme.frame.width / Math.max(1, picture.width), 1)
                    readonly property vector2d reach: Qt.vector2d(
                        30 / Math.max(1, picture.width), 30 / Math.max(1, picture.height))
                    width: Math.ceil(picture.width / 8)
                    height: Math.ceil(picture.height / 8)
                    fragmentShader: "qrc:/shaders/vignette_blur.frag.qsb"
                }
                textureSize: Qt.size(sourceItem.width, sourceItem.height)
            }
            readonly property real grey: effectManager.grey
            blending: false // the picture covers all
            fragmentShader: "qrc:/shaders/vignette.frag.qsb"
        }

        BackgroundCompositionSystem {
            id: background
            anchors.fill: parent
            pixelsPerUnit: stage.pixelsPerUnit
            _postProcess: effectManager
            _subtitlesManager: subtitles
        }

        Item {
            id: people
            anchors.fill: parent
        }
    }

    SubtitlesManager {
        id: subtitles
        anchors.fill: parent
    }

    EffectManagerBehaviour {
        id: effectManager
    }

    OverlayFlashEffect {
        id: flash
        anchors.fill: parent
    }
}
