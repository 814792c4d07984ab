import QtQuick
import Platform
import Game

// The box of every popup: its title, then texts, then buttons. What failed stands on brick.
Panel {
    id: box

    readonly property alias title: words
    readonly property alias texts: texts
    readonly property alias buttons: buttons
    property alias textRows: texts.data
    property alias buttonRows: buttons.data
    property bool failed: false
    property bool closable: false

    signal closed

    anchors.centerIn: parent
    width: 888
    height: rows.height
    radius: Theme.radius.popup

    SeenFirst {}

    RoundedArt {
        visible: box.failed
        anchors.fill: parent
        radius: parent.radius
        edge: Theme.surface.brick

        Rectangle {
            width: parent.width
            height: heading.height
            gradient: Gradient {
                GradientStop {
                    position: 0
                    color: Theme.surface.brick.fillTop
                }
                GradientStop {
                    position: 1
                    color: Theme.surface.brick.fillBottom
                }
            }
        }
    }

    Column {
        id: rows
        x: 60
        width: parent.width - 2 * x
        bottomPadding: 60

        Item {
            id: heading
            width: parent.width
            height: words.text === "" ? 60 : words.height + (box.failed ? 104 : 108)

            BalancedText {
                id: words
                y: box.failed ? 54 : 72
                room: parent.width - (box.closable ? 60 : 0)
                look: Theme.type.title
            }
        }

        Column {
            id: texts
            width: parent.width
            topPadding: box.failed && children.length > 0 ? 24 : 0
            bottomPadding: children.length > 0 && buttons.height > 0 ? 48 : 0
            spacing: 24
        }

        Column {
            id: buttons
            width: parent.width
            spacing: 24
        }
    }

    RoundButton {
        objectName: "close"
        visible: box.closable
        anchors {
            right: parent.right
            top: parent.top
            margins: -18
        }
        icon: "close"
        BackKey.presses: true
        onClicked: box.closed()
    }
}
