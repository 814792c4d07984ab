import QtQuick
import Platform
import Game

SwitchRowBehaviour {
    id: row

    property alias icon: face.icon
    property alias text: face.text
    property alias explanation: face.explanation
    property alias last: face.last

    width: face.width
    height: face.height
    _button: toggle

    ListRow {
        id: face
        leads: false
        onClicked: toggle.Click()

        Toggle {
            id: toggle
            on: row.isOn
        }
    }
}
