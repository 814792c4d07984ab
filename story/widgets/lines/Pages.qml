import QtQuick
import Game

// What may be higher than its room: it scrolls, and a tap turns the page. On the last one the tap goes on to whatever
// lies below, as it does everywhere else.
Flickable {
    id: pages

    property real room: 0
    property bool turns: true // false: every tap goes on
    default property alias contents: inside.data

    implicitHeight: Math.min(inside.height, room)
    height: implicitHeight
    contentHeight: inside.height
    boundsBehavior: Flickable.StopAtBounds
    interactive: contentHeight > height + 1
    clip: interactive
    // With only one page the words are no place of their own: what lies below takes the tap.
    containmentMask: interactive ? null : nowhere

    Item {
        id: nowhere
    }

    NumberAnimation {
        id: turning
        target: pages
        property: "contentY"
        duration: Theme.motion.slide.ms
        easing.type: Theme.motion.slide.easing
    }

    MouseArea {
        readonly property bool turnsPages: true

        width: pages.width
        height: pages.contentHeight
        visible: pages.interactive
        propagateComposedEvents: true
        onClicked: mouse => {
            mouse.accepted = pages.turns && !pages.atYEnd;
            if (!mouse.accepted)
                return;
            turning.to = Math.min(pages.contentY + pages.height * 0.8, pages.contentHeight - pages.height);
            turning.restart();
        }
    }

    Item {
        id: inside
        width: pages.width
        height: childrenRect.y + childrenRect.height
    }

    Rectangle {
        parent: pages
        visible: pages.interactive
        x: pages.width - 24
        y: pages.visibleArea.yPosition * pages.height
        width: 6
        height: pages.visibleArea.heightRatio * pages.height
        radius: 3
        color: Theme.faded(Theme.colour.cream, 0.4)
    }
}
