import QtQuick
import Platform
import Game

WardrobeCharactersPanelBehaviour {
    id: panel

    implicitWidth: 126
    implicitHeight: list.contentHeight

    // More heads than there is room for can be scrolled.
    Flickable {
        id: list
        x: -24
        width: parent.width + 48
        height: Math.min(contentHeight, parent.height)
        contentHeight: column.height
        boundsBehavior: Flickable.StopAtBounds
        interactive: contentHeight > height
        clip: interactive

        Column {
            id: column
            x: 24

            Repeater {
                model: panel.heads

                UICharacterButton {
                    required property int index
                    required property var modelData

                    objectName: "head" + index
                    face: modelData.face
                    met: modelData.id !== 0
                    selected: met && modelData.id === panel.selected
                    onClicked: panel.choose(index)
                }
            }
        }
    }
}
