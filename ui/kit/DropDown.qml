import QtQuick
import Platform
import Game

// One of several values. Its list opens below it, or above where there is no room, over everything else in `page`.
Button {
    id: box

    property var choices: []
    property int current: 0
    property Item page: parent

    signal chosen(int index)

    implicitWidth: Theme.frame.maxContent - 2 * Theme.frame.margin
    implicitHeight: 120
    onClicked: list.shown = !list.shown
    onInteractableChanged: list.shown = false

    PressBody {
        pressed: box.pressed

        Surface {
            anchors.fill: parent
            radius: Theme.radius.card
            look: box.interactable ? Theme.surface.raised : Theme.surface.closed
        }

        GameText {
            anchors {
                left: parent.left
                leftMargin: 36
                right: chevron.left
                rightMargin: 24
                verticalCenter: parent.verticalCenter
            }
            text: box.choices[box.current] || ""
            look: Theme.type.label
            size: 36
            color: box.interactable ? Theme.colour.cream : Theme.colour.dust
            wrapMode: Text.NoWrap
            elide: Text.ElideRight
        }

        Glyph {
            id: chevron
            anchors {
                right: parent.right
                rightMargin: 36
                verticalCenter: parent.verticalCenter
            }
            width: 42
            height: width
            rotation: list.shown ? -90 : 90
            name: "chevron"
            color: Theme.colour.milk
        }
    }

    Item {
        id: list

        property bool shown: false

        parent: box.page
        anchors.fill: parent
        z: 100
        visible: opacity > 0
        opacity: shown ? 1 : 0
        onShownChanged: {
            const below = box.mapToItem(list, 0, box.height + 12);
            panel.x = below.x;
            panel.y = below.y + panel.height <= list.height ? below.y : Math.max(0, below.y - box.height - 24 - panel.height);
        }

        Behavior on opacity {
            NumberAnimation {
                duration: Theme.motion.fade.ms
                easing.type: Theme.motion.fade.easing
            }
        }

        MouseArea {
            anchors.fill: parent
            onClicked: list.shown = false
        }

        Surface {
            id: panel
            width: box.width
            height: rows.height + 12
            radius: Theme.radius.card
            look: Theme.surface.glass
            solid: true

            Column {
                id: rows
                y: 6
                width: parent.width

                Repeater {
                    model: box.choices

                    ListRow {
                        id: choice
                        required property int index
                        required property string modelData

                        width: rows.width
                        height: 108
                        text: modelData
                        leads: false
                        last: index === box.choices.length - 1
                        onClicked: {
                            list.shown = false;
                            box.chosen(index);
                        }

                        Glyph {
                            visible: choice.index === box.current
                            anchors.verticalCenter: parent.verticalCenter
                            width: 42
                            height: width
                            name: "check"
                            color: Theme.colour.lamp
                        }
                    }
                }
            }
        }
    }
}
