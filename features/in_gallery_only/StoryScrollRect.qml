import QtQuick
import Platform
import Game

StoryScrollRectBehaviour {
    id: scroll

    default property alias cards: area.data

    implicitWidth: Theme.frame.width
    implicitHeight: 660
    itemSpacing: Theme.space.s
    _dragArea: area
    Component.onCompleted: init()

    DragArea {
        id: area
        width: parent.width
        height: parent.height - 48
        onWidthChanged: scroll.init()
    }

    PageDots {
        anchors {
            horizontalCenter: parent.horizontalCenter
            bottom: parent.bottom
        }
        count: scroll.count
        current: scroll.active
    }
}
