import QtQuick
import QtMultimedia
import Game

VideoPlayerManagerBehaviour {
    id: clip

    // The film's shape: its width, where its height is 1. Players show it with square pixels.
    readonly property real aspect: shape > 0 ? shape : output.aspect

    _output: output

    VideoOutput {
        id: output
        objectName: "output"

        readonly property real aspect: implicitHeight > 0 ? implicitWidth / implicitHeight : 0
        readonly property real stretch: aspect > 0 ? clip.aspect / aspect : 1
        width: clip.width / stretch
        height: clip.height
        transform: Scale {
            xScale: output.stretch
        }
        opacity: clip.hasBegun ? 1 : 0
        fillMode: VideoOutput.PreserveAspectCrop
        orientation: clip.turn
        layer.enabled: clip.isGreenWrong
        layer.effect: ShaderEffect {
            fragmentShader: "qrc:/shaders/clip.frag.qsb"
        }
    }
}
