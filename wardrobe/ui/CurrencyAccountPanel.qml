import QtQuick
import Game

CurrencyAccountPanelBehaviour {
    implicitWidth: counter.implicitWidth
    implicitHeight: counter.implicitHeight
    _storeButton: counter

    CurrencyButton {
        id: counter
    }
}
