import QtQuick
import Platform
import Game

BundlesStatusPanelBehaviour {
    id: panel

    property string opened // the name of the one whose details are shown

    anchors.fill: parent
    z: 1001
    _canvasGroup: group
    _closeButton: close

    CanvasGroup {
        id: group
        anchors.fill: parent

        Panel {
            anchors.centerIn: parent
            width: Math.min(parent.width, Theme.frame.maxContent) - 48
            height: parent.height - 240

            GameText {
                anchors.verticalCenter: close.verticalCenter
                x: 48
                look: Theme.type.label
                text: "bundles"
            }

            RoundButton {
                id: close
                BackKey.presses: true
                anchors {
                    right: parent.right
                    top: parent.top
                    margins: 36
                }
                icon: "close"
            }

            Flickable {
                anchors {
                    fill: parent
                    margins: 48
                    topMargin: 204
                }
                clip: true
                contentHeight: rows.height

                Column {
                    id: rows
                    width: parent.width
                    spacing: 24

                    Repeater {
                        model: panel.bundles

                        MouseArea {
                            id: row

                            required property int index
                            required property var modelData
                            readonly property bool isOpen: panel.opened === modelData.name

                            width: rows.width
                            height: lines.height
                            onClicked: panel.opened = isOpen ? "" : modelData.name

                            Rectangle {
                                id: lamp
                                y: 12
                                width: 24
                                height: 24
                                radius: 12
                                color: row.modelData.status === "Completed" ? Theme.colour.mint
                                     : row.modelData.status === "InProgress" ? Theme.colour.lamp : Theme.colour.coral
                            }

                            Column {
                                id: lines
                                anchors {
                                    left: lamp.right
                                    right: copy.left
                                    margins: 24
                                }

                                GameText {
                                    width: parent.width
                                    look: Theme.type.caption
                                    wrapMode: GameText.WrapAnywhere
                                    maximumLineCount: 2
                                    elide: GameText.ElideRight
                                    text: "name: " + row.modelData.name
                                }

                                GameText {
                                    width: parent.width
                                    look: Theme.type.caption
                                    color: lamp.color
                                    text: "status: " + row.modelData.status
                                }

                                GameText {
                                    visible: row.isOpen
                                    width: parent.width
                                    look: Theme.type.caption
                                    color: Theme.colour.milk
                                    text: row.modelData.details
                                }
                            }

                            RoundButton {
                                id: copy
                                objectName: "copy"
                                anchors.right: parent.right
                                visible: row.isOpen
                                icon: "copy"
                                onClicked: panel.copy(row.index)
                            }
                        }
                    }
                }
            }
        }
    }
}
