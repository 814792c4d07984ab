import QtQuick
import QtMultimedia
import Game

VideoPlayerManagerBehaviour {
    id: film

    // The film's shape: its width, where its height is 1. Players show it with square pixels.
    readonly property real aspect: shape > 0 ? shape : output.aspect

    _output: output

    VideoOutput {
        id: output
        objectName: "output"

        readonly property real aspect: implicitHeight > 0 ? implicitWidth / implicitHeight : 0
        readonly property real stretch: aspect > 0 ? film.aspect / aspect : 1
        width: film.width / stretch
        height: film.height
        transform: Scale {
            xScale: output.stretch
        }
        opacity: film.hasBegun ? 1 : 0
        fillMode: VideoOutput.PreserveAspectCrop
        orientation: film.turn
        layer.enabled: !film.areColoursRight
        layer.effect: ShaderEffect {
            readonly property matrix4x4 colours: film.colours
            fragmentShader: "qrc:/shaders/clip.frag.qsb"
        }
    }
}
