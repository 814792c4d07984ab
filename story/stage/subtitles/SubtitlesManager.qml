import QtQuick
import Platform
import Game

SubtitlesManagerBehaviour {
    _layer: layer

    SubtitlesLayerBehaviour {
        id: layer
        anchors.fill: parent

        GameText {
            anchors.horizontalCenter: parent.horizontalCenter
            y: parent.height - 390
            width: Theme.frame.width - 2 * Theme.frame.margin
            horizontalAlignment: Text.AlignHCenter
            look: Theme.type.heading
            style: Text.Outline
            styleColor: Theme.colour.night0
            text: layer.line
        }
    }
}
