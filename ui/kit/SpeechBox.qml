import QtQuick
import Platform
import Game

// Somebody speaks, or the story tells. The speaker's name stands on the upper edge, at their side, and its tip points at
// them; without a name it is narration. What belongs on the box, the text itself, goes inside. Where a tap leads on there
// is room for the sign that says so.
Surface {
    id: box

    property string speaker
    property int side: Qt.AlignLeft
    property bool complete: false
    property bool leadsOn: true
    // Above and below what is inside.
    readonly property real padding: inside.y + (leadsOn ? 60 : 42)
    readonly property real plateWidth: plate.visible ? plate.width : 0
    default property alias contents: inside.data

    implicitWidth: Theme.frame.maxContent - 2 * Theme.frame.margin
    implicitHeight: inside.childrenRect.height + padding
    radius: Theme.radius.card
    look: Theme.surface.glass

    Item {
        id: inside
        x: 48
        y: box.speaker !== "" ? 60 : 42
        width: parent.width - 2 * x
        height: childrenRect.height
    }

    Surface {
        id: plate
        visible: box.speaker !== ""
        x: box.side === Qt.AlignLeft ? 42 : box.side === Qt.AlignRight ? parent.width - width - 42 : (parent.width - width) / 2
        y: -30
        width: name.width + 60
        height: 66
        radius: 21
        look: Theme.surface.porcelain

        Glyph {
            visible: box.side !== Qt.AlignHCenter
            anchors.horizontalCenter: parent.horizontalCenter
            y: -20
            width: 54
            height: 27
            name: "tail"
        }

        GameText {
            id: name
            anchors.centerIn: parent
            anchors.verticalCenterOffset: -3
            width: Math.min(implicitWidth, box.width - 144)
            wrapMode: Text.NoWrap
            elide: Text.ElideRight
            text: box.speaker
            look: Theme.type.button
            size: 36
            color: Theme.colour.porcelainInk
        }
    }

    GoOnSign {
        visible: box.complete && box.leadsOn
        anchors {
            right: parent.right
            bottom: parent.bottom
            rightMargin: 36
            bottomMargin: 24
        }
    }
}
