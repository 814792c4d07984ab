import QtQuick
import Game

PurchaseCoverBehaviour {
    anchors.fill: parent
    z: 10
    _loadingScreen: screen

    SimpleLoadingScreen {
        id: screen
    }
}
