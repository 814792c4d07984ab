import QtQuick
import Platform
import Game

MenuCheatsScreenBehaviour {
    id: cheats

    objectName: "MenuCheatsScreen"
    _cheatsButton: button
    _canvasGroup: group

    CanvasGroup {
        id: group
        anchors.fill: parent

        Panel {
            anchors.centerIn: parent
            width: 888
            height: rows.height + 96

            Column {
                id: rows
                x: 48
                y: 48
                width: parent.width - 2 * x
                spacing: 36

                Item {
                    width: parent.width
                    height: close.height

                    GameText {
                        anchors.verticalCenter: parent.verticalCenter
                        look: Theme.type.heading
                        text: "Daily bonus"
                    }

                    RoundButton {
                        id: close
                        objectName: "closeCheats"
                        BackKey.presses: true
                        anchors.right: parent.right
                        icon: "close"
                        onClicked: cheats.close()
                    }
                }

                Item {
                    width: parent.width
                    height: always.height

                    GameText {
                        anchors.verticalCenter: parent.verticalCenter
                        look: Theme.type.label
                        text: "Each time the menu opens"
                    }

                    Toggle {
                        id: always
                        objectName: "dailyBonusAlways"
                        anchors.right: parent.right
                        on: cheats.isDailyBonusForced
                        onClicked: cheats.forceShowDailyBonusWidget(!on)
                    }
                }

                TextField {
                    objectName: "dailyBonusOffset"
                    width: parent.width
                    hint: "Days from now"
                    text: cheats.dailyBonusOffset
                    mistake: cheats.mistake
                    input.inputMethodHints: Qt.ImhFormattedNumbersOnly
                    input.onTextEdited: cheats.setDailyBonusOffset(text)
                }

                Item {
                    width: parent.width
                    height: snow.height

                    GameText {
                        anchors.verticalCenter: parent.verticalCenter
                        look: Theme.type.heading
                        text: "Snowfall"
                    }

                    Toggle {
                        id: snow
                        objectName: "snowfall"
                        anchors.right: parent.right
                        on: cheats.isSnowing
                        onClicked: cheats.letSnow(!on)
                    }
                }
            }
        }
    }

    CheatsButton {
        id: button
        anchors {
            right: parent.right
            verticalCenter: parent.verticalCenter
            margins: 12
        }
    }
}
