import QtQuick
import Platform
import Game

ConspiracyMainWidgetBehaviour {
    id: table

    objectName: "ConspiracyMainWidget"
    anchors.fill: parent
    z: 2
    _canvasGroup: group
    _closeButton: close
    _parentTransform: cards
    _cardSize: Qt.size(150, 210)
    _cardOffset: 18

    CanvasGroup {
        id: group
        anchors.fill: parent
        covers: true

        WholeWindow {
            Rectangle {
                anchors.fill: parent
                color: Theme.colour.night0
            }

            WideArt {
                width: parent.width
                height: Math.max(1200, parent.height * 0.6)
                image: table.background
                opacity: board.isLow ? 0.5 : 1
            }

            Fade {
                y: 60
                width: parent.width
                height: Math.max(1140, parent.height * 0.6 - 60)
                from: 0
            }
        }

        RoundButton {
            id: close
            objectName: "closeCards"
            BackKey.presses: true
            x: Math.max(0, parent.width - Theme.frame.maxContent) / 2 + Theme.frame.margin
            y: 78
            kind: "glass"
            icon: "close"
            onClicked: table.Close()
        }

        // In low windows the picture and the name give way.
        Item {
            id: board

            readonly property bool isLow: table.height < 1800

            anchors.horizontalCenter: parent.horizontalCenter
            width: 822
            height: cards.height
            y: table.height - height - (isLow ? Theme.frame.safeBottom : 108)

            GameText {
                anchors.horizontalCenter: parent.horizontalCenter
                y: board.isLow ? -240 : -285
                text: Localisation.text("Conspiracy.Title")
                look: Theme.type.display
                size: board.isLow ? 60 : 84
            }

            ProgressBar {
                id: bar
                y: -141
                width: parent.width
                implicitHeight: 48
                value: table.progress

                Repeater {
                    model: 4

                    Ring {
                        required property int index
                        readonly property bool reached: table.progress > (index + 1) / 4 - 0.01

                        y: (bar.height - height) / 2
                        x: bar.width * (index + 1) / 4 - (index === 3 ? width + 12 : width / 2)
                        width: 28
                        height: width
                        thickness: 0.3
                        color: reached ? Theme.colour.lampInk : Theme.colour.night4
                    }
                }
            }

            Repeater {
                model: table.people * 4

                Rectangle {
                    required property int index

                    x: (index % 4 + 1) * 168
                    y: Math.floor(index / 4) * 228
                    width: 150
                    height: 210
                    radius: Theme.radius.chip + 6
                    color: "transparent"
                    border {
                        width: 3
                        color: Theme.faded(Theme.colour.cream, 0.1)
                    }
                }
            }

            Item {
                id: cards
                width: parent.width
                height: table.people * 228 - 18
            }
        }
    }
}
