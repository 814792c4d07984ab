import QtQuick
import Platform
import Game

// One tab: an icon over its label, or one of the two alone.
Button {
    id: tab

    property string icon
    property string text
    property bool current: false
    readonly property color ink: current ? Theme.colour.lamp : Theme.colour.milk

    implicitWidth: 186
    implicitHeight: 108
    opacity: interactable ? 1 : 0.5

    Surface {
        anchors.fill: parent
        opacity: tab.current ? 1 : 0
        radius: Math.min(Theme.radius.card - 6, height / 2)
        look: Theme.surface.raised.edged(Theme.colour.lamp, Theme.faded(Theme.colour.lamp, 0.4))

        Behavior on opacity {
            NumberAnimation {
                duration: Theme.motion.fade.ms
                easing.type: Theme.motion.fade.easing
            }
        }
    }

    Column {
        anchors.centerIn: parent
        anchors.verticalCenterOffset: tab.icon !== "" && tab.text !== "" ? 4 : 0
        spacing: 4

        Glyph {
            visible: tab.icon !== ""
            anchors.horizontalCenter: parent.horizontalCenter
            width: 54
            height: width
            name: tab.icon
            color: tab.ink
        }

        GameText {
            visible: tab.text !== ""
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.min(implicitWidth, tab.width - 12)
            text: tab.text
            look: Theme.type.caption
            size: 27
            color: tab.ink
            elide: Text.ElideRight
            wrapMode: Text.NoWrap
        }
    }
}
