import QtQuick
import Platform
import Game

FortuneRageBarViewBehaviour {
    id: bar

    property bool low: false // in a low window

    implicitWidth: Theme.frame.maxContent - 2 * Theme.frame.margin
    implicitHeight: low ? 240 : 291

    Button {
        id: info
        objectName: "rageBar"
        anchors.fill: parent
        onClicked: bar.ShowRageBarInfo()

        Panel {
            anchors.fill: parent
            solid: false
        }

        GameText {
            x: 36
            y: (bar.low ? 42 : 48) - height / 2
            width: sign.x - x - 24
            text: Localisation.text("FortuneWheel.SureOutfit", bar.spinsLeft)
            look: Theme.type.label
            wrapMode: Text.NoWrap
            elide: Text.ElideRight
        }

        Glyph {
            id: sign
            anchors {
                right: parent.right
                rightMargin: 33
            }
            y: (bar.low ? 42 : 48) - height / 2
            width: 48
            height: width
            name: "info"
            color: Theme.colour.milk
        }
    }

    ProgressBar {
        id: trough
        anchors.horizontalCenter: parent.horizontalCenter
        y: (bar.low ? 126 : 145) - height / 2
        width: 876
        implicitHeight: 36
        value: bar.progress

        Behavior on value {
            NumberAnimation {
                duration: Theme.motion.count.ms
                easing.type: Theme.motion.count.easing
            }
        }
    }

    Repeater {
        model: bar.marks

        Button {
            id: mark

            required property int index
            required property int modelData
            readonly property bool reached: bar.spins >= modelData
            readonly property bool isLast: index === bar.marks.length - 1
            // On the bar's own button a mark takes no taps beside it, so it is itself as large as a finger.
            readonly property real inset: 10.5

            objectName: "mark" + modelData
            x: trough.x + trough.width * [0.24, 0.6, 0.965][index] - width / 2
            y: trough.y + (trough.height - height) / 2
            width: 96 + 2 * inset
            height: width
            onClicked: isLast ? bar.ShowRageBarInfo() : bar.ShowIntermediatePrizeInfo(index)
            onReachedChanged: coming.restart()

            PressBody {
                anchors.margins: mark.inset
                pressed: mark.pressed

                Surface {
                    anchors.fill: parent
                    radius: height / 2
                    look: mark.reached ? Theme.surface.lamp : Theme.surface.raised

                    Glyph {
                        anchors.centerIn: parent
                        width: 54
                        height: width
                        name: mark.reached ? "check" : mark.isLast ? "costume" : "gift"
                        color: mark.reached ? Theme.colour.lampInk : Theme.colour.cream
                    }

                    NumberAnimation on scale {
                        id: coming
                        running: false
                        from: 0
                        to: 1
                        duration: 300
                        easing.type: Easing.OutBack
                    }
                }
            }

            GameText {
                anchors.horizontalCenter: parent.horizontalCenter
                y: parent.height - mark.inset + (bar.low ? 0 : 12)
                text: mark.modelData
                look: Theme.type.label
                color: Theme.colour.milk
            }
        }
    }
}
