import QtQuick
import Platform
import Game

// A word in passing, on porcelain: what happened, and at the right what it changed.
Surface {
    id: note

    property string icon
    property color iconColour: Theme.colour.glazeLight
    property string text
    property string change
    property bool lost: false
    readonly property alias plate: saucer
    readonly property alias words: words

    implicitWidth: Theme.frame.maxContent - 2 * Theme.frame.margin
    implicitHeight: Math.max(114, words.implicitHeight + 36)
    radius: Math.min(height / 2, 57)
    look: Theme.surface.porcelain

    Saucer {
        id: saucer
        visible: note.icon !== ""
        x: 12
        anchors.verticalCenter: parent.verticalCenter
        implicitWidth: 90
        icon: note.icon
        iconShare: 0.54
        iconColour: note.iconColour
    }

    GameText {
        id: words
        anchors {
            left: saucer.visible ? saucer.right : parent.left
            leftMargin: saucer.visible ? 24 : 48
            right: gain.visible ? gain.left : parent.right
            rightMargin: gain.visible ? 24 : 48
            verticalCenter: parent.verticalCenter
        }
        text: note.text
        look: Theme.type.label
        size: 36
        color: Theme.colour.porcelainInk
    }

    GameText {
        id: gain
        visible: note.change !== ""
        anchors {
            right: parent.right
            rightMargin: 42
            verticalCenter: parent.verticalCenter
        }
        text: note.change
        look: Theme.type.figure
        color: note.lost ? Theme.surface.brick.fillTop : Theme.surface.teal.fillBottom
    }
}
