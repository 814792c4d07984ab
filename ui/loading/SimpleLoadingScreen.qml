import QtQuick
import Platform
import Game

SimpleLoadingScreenBehaviour {
    anchors.fill: parent
    z: 10
    _canvasGroup: group
    _iconRotator: rotator

    CanvasGroup {
        id: group
        anchors.fill: parent

        Veil {
            anchors.fill: parent
        }

        Ring {
            id: ring
            anchors.centerIn: parent
            width: 132
            height: width
            value: 0.3
            color: Theme.colour.lamp
            track: Theme.faded(color, 0.2)
        }

        Rotator {
            id: rotator
            _rectTransform: ring
            _rotateSpeed: 360000 / Theme.motion.spinner.ms
        }
    }
}
