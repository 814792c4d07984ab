import QtQuick
import Platform
import Game

StoryMenuBarBehaviour {
    id: bar

    readonly property bool wide: Theme.isWide(width, height)
    readonly property real upperEdge: wide ? Theme.frame.margin : 78

    objectName: "StoryMenuBar"
    anchors.fill: parent
    _canvasGroup: group
    _dropdownListCanvasGroup: list
    _topPanelAnimator: animator
    _buttons: ({
        Menu: menu,
        Exit: exit,
        Logs: logs,
        Wardrobe: wardrobe,
        Settings: settings,
        ChoosesHints: hints,
        Characteristics: stats,
        HowToPlay: howToPlay,
        Glossary: glossary,
        Rewind: rewind,
        Conspiracy: conspiracy
    })

    component MenuRow: ListRow {
        width: 684
        height: 117
        leads: false
        lineMargin: 36
    }

    CanvasGroup {
        id: group
        anchors.fill: parent

        // Brings the faded buttons back. Between them, and when they are there, it does nothing else.
        Button {
            objectName: "topPanel"
            BackKey.leaves: true // the phone's back key first brings the exit back, and presses it the next time
            width: parent.width
            height: 198
            onClicked: animator.OnShowPanelButtonPressed()
        }

        TopPanelAnimator {
            id: animator
            anchors.fill: parent
            _contentCanvasGroup: topPanel

            CanvasGroup {
                id: topPanel
                anchors.fill: parent

                RoundButton {
                    id: exit
                    objectName: "exit"
                    BackKey.leaves: true
                    x: Theme.frame.margin
                    y: bar.upperEdge
                    kind: "glass"
                    icon: "exit"
                }

                Chip {
                    visible: bar.passRate >= 0
                    anchors.horizontalCenter: parent.horizontalCenter
                    y: 102
                    text: Localisation.text("StoryMenu.PassRate", bar.chapter, bar.passRate)
                    ink: Theme.colour.cream
                    color: Theme.faded(Theme.colour.night1, 0.85)
                }

                RoundButton {
                    id: menu
                    objectName: "menu"
                    anchors {
                        right: parent.right
                        rightMargin: Theme.frame.margin
                    }
                    y: bar.upperEdge
                    kind: "glass"
                    icon: "menu"
                }
            }
        }

        CanvasGroup {
            id: list
            objectName: "StoryMenu"
            anchors.fill: parent

            Veil {
                anchors.fill: parent
                onClicked: bar.CloseDropdownList()
            }

            RoundButton {
                id: close
                objectName: "closeMenu"
                BackKey.presses: true
                anchors {
                    right: parent.right
                    rightMargin: Theme.frame.margin
                }
                y: bar.upperEdge
                icon: "close"
                onClicked: bar.CloseDropdownList()
            }

            Surface {
                anchors {
                    top: close.bottom
                    topMargin: 24
                    right: close.right
                }
                width: rows.width
                height: rows.height + 24
                radius: Theme.radius.card
                look: Theme.surface.glass
                solid: true

                Column {
                    id: rows
                    y: 12

                    MenuRow {
                        id: logs
                        icon: "log"
                        text: Localisation.text("StoryMenu.Log")
                    }
                    MenuRow {
                        id: wardrobe
                        icon: "wardrobe"
                        text: Localisation.text("StoryMenu.Wardrobe")
                    }
                    MenuRow {
                        id: stats
                        icon: "stats"
                        text: Localisation.text("StoryMenu.Stats")
                    }
                    MenuRow {
                        id: glossary
                        visible: false
                        icon: "glossary"
                        text: Localisation.text("StoryMenu.Glossary")
                    }
                    MenuRow {
                        id: conspiracy
                        visible: false
                        icon: "cards"
                        text: Localisation.text("StoryMenu.Conspiracy")
                    }
                    MenuRow {
                        id: hints

                        property bool isOn: false

                        icon: "hint"
                        text: Localisation.text("ChoiceHintsPopup.Title")

                        Item {
                            width: 88
                            height: 48

                            Toggle {
                                enabled: false // the whole row is pressed
                                scale: 2 / 3
                                transformOrigin: Item.TopLeft
                                on: hints.isOn
                            }
                        }
                    }
                    MenuRow {
                        id: rewind
                        icon: "fast_forward"
                        text: Localisation.text("Rewind.Title")
                    }
                    MenuRow {
                        id: settings
                        icon: "settings"
                        text: Localisation.text("Settings.Title")
                    }
                    MenuRow {
                        id: howToPlay
                        icon: "help"
                        text: Localisation.text("HowToPlay.Header")
                        last: true
                    }
                }
            }
        }
    }
}
