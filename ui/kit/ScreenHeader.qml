import QtQuick
import Platform
import Game

// The head of a menu screen: the way out, the title and at most one action.
Item {
    id: header

    property string title
    property alias wayOut: wayOut
    property alias action: action
    property string wayOutIcon: "back"
    property string actionIcon

    signal closed
    signal acted

    implicitWidth: Theme.frame.maxContent
    implicitHeight: 216

    RoundButton {
        id: wayOut
        objectName: "wayOut"
        x: Theme.frame.margin
        y: 78
        icon: header.wayOutIcon
        BackKey.presses: true
        onClicked: header.closed()
    }

    GameText {
        anchors.horizontalCenter: parent.horizontalCenter
        anchors.verticalCenter: wayOut.verticalCenter
        width: parent.width - 2 * (Theme.frame.margin + 96 + 24)
        horizontalAlignment: Text.AlignHCenter
        text: header.title
        look: Theme.type.title
        wrapMode: Text.NoWrap
        elide: Text.ElideRight
    }

    RoundButton {
        id: action
        visible: header.actionIcon !== ""
        anchors.right: parent.right
        anchors.rightMargin: Theme.frame.margin
        y: wayOut.y
        icon: header.actionIcon
        onClicked: header.acted()
    }
}
