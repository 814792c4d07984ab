import QtQuick
import Platform
import Game

// A list that opens over its whole parent, below the item that asked for it, or above where there is no room.
Item {
    id: list

    property var choices: []
    property int current: 0
    property bool shown: false
    property alias panelWidth: panel.width

    signal chosen(int index)

    function open(from) {
        const below = from.mapToItem(list, from.width - panel.width, from.height + 12);
        panel.x = below.x;
        panel.y = below.y + panel.height <= height ? below.y : Math.max(0, below.y - from.height - 24 - panel.height);
        view.contentY = Math.max(0, Math.min((current + 0.5) * rows.height / choices.length - view.height / 2, rows.height - view.height));
        shown = !shown;
    }

    objectName: "ChoiceList"
    anchors.fill: parent
    z: 100
    enabled: shown
    visible: opacity > 0
    opacity: shown ? 1 : 0

    Behavior on opacity {
        NumberAnimation {
            duration: Theme.motion.fade.ms
            easing.type: Theme.motion.fade.easing
        }
    }

    WholeWindow {
        Button {
            anchors.fill: parent
            BackKey.presses: true
            onClicked: list.shown = false
        }
    }

    Surface {
        id: panel
        width: 480
        height: Math.min(rows.height, list.height * 0.5) + 12
        radius: Theme.radius.card
        look: Theme.surface.glass.filled("#2E1B22", Theme.colour.night1)
        solid: true

        Flickable {
            id: view
            y: 6
            width: parent.width
            height: parent.height - 2 * y
            contentHeight: rows.height
            boundsBehavior: Flickable.StopAtBounds
            interactive: contentHeight > height
            clip: interactive

            Column {
                id: rows
                width: parent.width

                Repeater {
                    model: list.choices

                    ListRow {
                        id: choice
                        required property int index
                        required property string modelData

                        width: rows.width
                        height: 108
                        text: modelData
                        leads: false
                        last: index === list.choices.length - 1
                        onClicked: {
                            list.shown = false;
                            list.chosen(index);
                        }

                        Glyph {
                            visible: choice.index === list.current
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
