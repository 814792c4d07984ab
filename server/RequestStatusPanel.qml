import QtQuick
import Platform
import Game

RequestStatusPanelBehaviour {
    id: panel

    component Figure: Row {
        property alias label: figure
        property string caption

        spacing: 16

        GameText {
            anchors.baseline: figure.baseline
            look: Theme.type.caption
            color: Theme.colour.milk
            text: parent.caption
        }

        GameText {
            id: figure
            look: Theme.type.figure
        }
    }

    anchors.fill: parent
    z: 1001
    _canvasGroup: group
    _closeButton: close
    _copyButton: copy
    _clearButton: clear
    _runningText: running.label
    _waitingText: waiting.label
    _linesText: lines.label
    _logText: log

    CanvasGroup {
        id: group
        anchors.fill: parent

        Panel {
            anchors.centerIn: parent
            width: Math.min(parent.width, Theme.frame.maxContent) - 48
            height: parent.height - 240

            Row {
                id: figures
                x: 48
                y: 36
                height: close.height
                spacing: 48

                Figure {
                    id: running
                    anchors.verticalCenter: parent.verticalCenter
                    caption: "running"
                }

                Figure {
                    id: waiting
                    anchors.verticalCenter: parent.verticalCenter
                    caption: "waiting"
                }

                Figure {
                    id: lines
                    anchors.verticalCenter: parent.verticalCenter
                    caption: "sent"
                }
            }

            Row {
                anchors {
                    right: parent.right
                    top: parent.top
                    margins: 36
                }
                spacing: 12

                RoundButton {
                    id: copy
                    icon: "copy"
                }

                RoundButton {
                    id: clear
                    icon: "restart"
                }

                RoundButton {
                    id: close
                    BackKey.presses: true
                    icon: "close"
                }
            }

            Flickable {
                anchors {
                    fill: parent
                    margins: 48
                    topMargin: 204
                }
                clip: true
                contentHeight: log.height

                GameText {
                    id: log
                    width: parent.width
                    wrapMode: GameText.WrapAnywhere
                    size: 26
                }
            }
        }
    }
}
