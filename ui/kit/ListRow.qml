import QtQuick
import Platform
import Game

// A row of a panel: glyph, name, perhaps an explanation, and at the right a value, a chevron or any item put inside.
Button {
    id: row

    property string icon
    property string text
    property string explanation
    property string value
    property color valueColour: Theme.colour.milk
    property bool leads: true
    property bool dangerous: false
    property bool last: false
    property bool lit: false
    property real lineMargin: 0 // at the line's right end
    default property alias extra: side.data
    readonly property color ink: !interactable ? Theme.colour.dust : dangerous ? Theme.colour.coral : lit ? Theme.colour.lamp : Theme.colour.cream

    implicitWidth: Theme.frame.maxContent - 2 * Theme.frame.margin
    implicitHeight: Math.max(132, words.height + 48)

    Rectangle {
        anchors.fill: parent
        anchors.margins: 6
        radius: Theme.radius.tile
        color: Theme.faded(Theme.colour.cream, 0.06)
        visible: row.pressed
    }

    Glyph {
        id: glyph
        visible: row.icon !== ""
        x: 36
        anchors.verticalCenter: parent.verticalCenter
        width: 54
        height: width
        name: row.icon
        color: row.dangerous || row.lit || !row.interactable ? row.ink : Theme.colour.milk
    }

    Column {
        id: words
        anchors {
            left: parent.left
            leftMargin: glyph.visible ? 126 : 36
            right: side.left
            rightMargin: 24
            verticalCenter: parent.verticalCenter
        }

        GameText {
            width: parent.width
            text: row.text
            look: Theme.type.label
            size: 36
            color: row.ink
            maximumLineCount: 2
            elide: Text.ElideRight
        }

        GameText {
            width: parent.width
            visible: row.explanation !== ""
            text: row.explanation
            size: 28
            color: Theme.colour.milk
            maximumLineCount: 2
            elide: Text.ElideRight
        }
    }

    Row {
        id: side
        anchors {
            right: parent.right
            rightMargin: 34
            verticalCenter: parent.verticalCenter
        }
        spacing: 12

        GameText {
            visible: row.value !== ""
            anchors.verticalCenter: parent.verticalCenter
            text: row.value
            color: row.valueColour
        }

        Glyph {
            visible: row.leads
            anchors.verticalCenter: parent.verticalCenter
            width: 36
            height: width
            name: "chevron"
            color: row.dangerous ? Theme.colour.coral : Theme.colour.milk
        }
    }

    Rectangle {
        visible: !row.last
        anchors {
            left: parent.left
            leftMargin: glyph.visible ? 126 : 36
            right: parent.right
            rightMargin: row.lineMargin
            bottom: parent.bottom
        }
        height: 2
        color: Theme.faded(Theme.colour.cream, 0.08)
    }
}
