import QtQuick
import QtMultimedia
import Game

VideoPlayerManagerBehaviour {
    id: clip

    // The film's shape: its width, where its height is 1.
    readonly property real aspect: output.implicitHeight > 0 ? output.implicitWidth / output.implicitHeight : 0

    _output: output

    VideoOutput {
        id: output
        objectName: "output"
        anchors.fill: parent
        fillMode: VideoOutput.PreserveAspectCrop
        orientation: clip.turn
        layer.enabled: clip.isGreenWrong
        layer.effect: ShaderEffect {
            fragmentShader: "qrc:/shaders/clip.frag.qsb"
        }
    }
}
