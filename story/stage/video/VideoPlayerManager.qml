import QtQuick
import QtMultimedia
import Game

VideoPlayerManagerBehaviour {
    _output: output

    VideoOutput {
        id: output
        objectName: "output"
        anchors.fill: parent
        fillMode: VideoOutput.PreserveAspectCrop
    }
}
