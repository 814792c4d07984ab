import QtQuick
import Platform
import Game

CurrencyPanelBehaviour {
    id: panel

    property real room: 1000 // in one row

    implicitWidth: row.width
    implicitHeight: row.height
    _row: row
    _currencyButton: Component {
        CurrencyButton {}
    }

    Flow {
        id: row

        readonly property real wanted: children.reduce((sum, one) => sum + one.width + spacing, -spacing)

        width: Math.max(0, Math.min(wanted, panel.room))
        spacing: 36
    }
}
