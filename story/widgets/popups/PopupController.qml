import QtQuick
import Game

PopupControllerBehaviour {
    anchors.fill: parent
    anchors.topMargin: Math.max(24, (isLowered ? 390 : 216) - (parent?.y ?? 0))
}
