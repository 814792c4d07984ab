import QtQuick
import QtMultimedia
import Game

VideoPlayerManagerBehaviour {
    id: clip

    _output: output

    VideoOutput {
        id: output
        objectName: "output"
        anchors.fill: parent
        fillMode: VideoOutput.PreserveAspectCrop
        layer.enabled: clip.isGreenWrong
        layer.effect: ShaderEffect {
            fragmentShader: "qrc:/shaders/clip.frag.qsb"
        }
    }
}
