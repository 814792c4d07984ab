import QtQuick

// An item out of focus, drawn small and in two passes.
ShaderEffect {
    id: blurred

    property Item source
    property real radius
    readonly property size small: Qt.size(Math.max(1, width / 8), Math.max(1, height / 8))
    readonly property vector2d step: Qt.vector2d(0, radius / 6 / small.height)
    readonly property var picture: ShaderEffectSource {
        sourceItem: across
        textureSize: blurred.small
    }

    fragmentShader: "qrc:/shaders/blur.frag.qsb"

    ShaderEffect {
        id: across
        visible: false
        width: blurred.width
        height: blurred.height
        readonly property vector2d step: Qt.vector2d(blurred.radius / 6 / blurred.small.width, 0)
        readonly property var picture: ShaderEffectSource {
            sourceItem: blurred.source
            textureSize: blurred.small
        }
        fragmentShader: "qrc:/shaders/blur.frag.qsb"
    }
}
