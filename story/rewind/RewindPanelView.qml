import QtQuick
import Platform
import Game

RewindPanelViewBehaviour {
    id: panel

    readonly property var speeds: ["X1", "X3", "X100"]
    readonly property var signs: ["speed_1", "fast_forward", "speed_3"]

    anchors.fill: parent
    _canvasGroup: group
    _pill: pill

    // While the pages turn by themselves, a tap on the picture does nothing more than stopping that.
    MouseArea {
        objectName: "stopRewind"
        anchors.fill: parent
        visible: panel.takesTaps
    }

    CanvasGroup {
        id: group
        anchors.fill: parent

        Surface {
            id: pill
            objectName: "RewindPanel"
            anchors.horizontalCenter: parent.horizontalCenter
            y: 198
            width: 654
            height: 108
            radius: height / 2
            look: Theme.surface.glass
            solid: true

            Glyph {
                x: 36
                anchors.verticalCenter: parent.verticalCenter
                width: 54
                height: width
                name: panel.factor > 0 ? panel.signs[panel.factor - 1] : "fast_forward"
                color: panel.factor > 0 ? Theme.colour.lamp : Theme.colour.milk
            }

            Segments {
                objectName: "speed"
                x: 111
                anchors.verticalCenter: parent.verticalCenter
                width: 432
                count: panel.speeds.length
                current: panel.factor - 1
                face: GameText {
                    text: panel.speeds[index]
                    look: Theme.type.figure
                    color: ink
                }
                onChosen: index => panel.press(index + 1)
            }

            Button {
                objectName: "closeRewind"
                BackKey.presses: true
                anchors.right: parent.right
                width: 108
                height: 108
                onClicked: panel.Close()

                Glyph {
                    anchors.centerIn: parent
                    width: 42
                    height: width
                    name: "close"
                    color: Theme.colour.milk
                }
            }
        }

        Chip {
            visible: panel.factor > 0
            anchors {
                top: pill.bottom
                topMargin: 18
                horizontalCenter: parent.horizontalCenter
            }
            text: visible ? Localisation.text("Rewind.PlaybackSpeed") + " " + panel.speeds[panel.factor - 1] : ""
            ink: Theme.colour.lamp
            color: Theme.faded(Theme.colour.night1, 0.85)
        }
    }
}
