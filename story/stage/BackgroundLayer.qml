import QtQuick
import Platform
import Game

// The picture, blurred or torn apart where an effect wants it, and fog before it. All of it reaches a little beyond the
// edges, so that none shows when the picture shakes.
BackgroundLayerBehaviour {
    id: background

    readonly property bool hasShaders: GraphicsInfo.api !== GraphicsInfo.Software
    readonly property real blur: hasShaders ? Math.max(material.blur, material.glitch) : 0

    _picture: picture

    Item {
        id: moved

        readonly property real beyond: 0.12
        readonly property real pixelsPerUnit: Window.height > 0 ? Theme.pixelsPerUnit(background) : 1
        // The softer the picture, the fewer pixels it needs; too few of them would show as stairs.
        readonly property real detail: Math.min(pixelsPerUnit, background.blur > 3 ? 0.25 : background.blur > 1.5 ? 0.5 : 1)
        readonly property real glitch: background.material.glitch
        readonly property real grey: background.material.grayscale

        x: -beyond * background.width
        y: -beyond * background.height
        width: (1 + 2 * beyond) * background.width
        height: (1 + 2 * beyond) * background.height
        transform: [
            Scale {
                origin.x: background.material.zoomPivot.x * background.width - moved.x
                origin.y: (1 - background.material.zoomPivot.y) * background.height - moved.y
                xScale: background.material.zoomFactor
                yScale: xScale
            },
            Translate {
                x: background.hasShaders ? background.material.shakeOffset.x * background.width : 0
                y: background.hasShaders ? -background.material.shakeOffset.y * background.height : 0
            }
        ]
        layer.enabled: background.hasShaders && (glitch > 0 || grey > 0)
        layer.smooth: true
        layer.textureSize: Qt.size(width * detail, height * detail)
        layer.effect: ShaderEffect {
            readonly property real glitch: moved.glitch
            readonly property real grey: moved.grey
            fragmentShader: "qrc:/shaders/glitch.frag.qsb"
        }

        Item {
            id: focused
            anchors.fill: parent
            layer.enabled: background.blur > 0
            layer.smooth: true
            layer.textureSize: Qt.size(width * moved.detail, height * moved.detail)
            layer.effect: ShaderEffect {
                readonly property real radius: 4 * background.blur
                readonly property vector2d reach: Qt.vector2d(radius / focused.width, radius / focused.height)
                readonly property real samples: Math.max(8, Math.min(24, Math.pow(radius * moved.detail, 2)))
                fragmentShader: "qrc:/shaders/blur.frag.qsb"
            }

            BackgroundPicture {
                id: picture
                x: -moved.x
                y: -moved.y
                width: background.width
                height: background.height
            }
        }
    }

    ShaderEffect {
        visible: background.hasShaders && background.material.fog > 0
        x: moved.x
        width: moved.width
        height: parent.height
        readonly property color fogColour: background.material.fogColour
        readonly property real fog: background.material.fog
        readonly property real aspect: width / Math.max(1, height)
        fragmentShader: "qrc:/shaders/fog.frag.qsb"
    }
}
