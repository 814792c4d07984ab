import QtQuick
import Platform
import Game

CurrencyPanelBehaviour {
    id: panel

    implicitWidth: row.width
    implicitHeight: row.height
    _row: row
    _currencyButton: Component {
        CurrencyButton {}
    }

    Row {
        id: row
        spacing: 36
    }
}
