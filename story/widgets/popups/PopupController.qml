import QtQuick
import Game

PopupControllerBehaviour {
    anchors.fill: parent
    anchors.topMargin: isLowered ? 390 : 216
}
