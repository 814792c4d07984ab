import QtQuick
import Platform
import Game

OverlayFlashEffectBehaviour {
    id: flash

    Rectangle {
        anchors.fill: parent
        color: flash.colour
    }
}
