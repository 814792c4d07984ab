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

        readonly property var widths: Array.from(children).map(one => one.width)
        readonly property real wanted: widths.reduce((sum, one) => sum + one, 0)
        readonly property bool crowded: wanted + (widths.length - 1) * 36 > panel.room

        width: Math.min(wanted + Math.max(0, widths.length - 1) * spacing, panel.room)
        spacing: crowded ? 12 : 36
    }
}
