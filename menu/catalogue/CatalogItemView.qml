import QtQuick
import Platform
import Game

// A tag to choose stories by.
Button {
    id: tag

    property string title
    property bool current: false

    implicitWidth: label.implicitWidth + 42
    implicitHeight: 96
    opacity: pressed ? 0.6 : 1

    Surface {
        width: parent.width
        anchors.verticalCenter: parent.verticalCenter
        height: 60
        radius: height / 2
        look: tag.current ? Theme.surface.raised.edged(Theme.colour.lamp, Theme.colour.lamp).flat() : Theme.surface.closed

        GameText {
            id: label
            anchors.centerIn: parent
            text: tag.title
            look: Theme.type.label
            size: 32
            color: tag.current ? Theme.colour.lamp : Theme.colour.milk
        }
    }
}
