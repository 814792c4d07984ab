import QtQuick
import Platform
import Game

StoryScreenCheatsBehaviour {
    id: cheats

    component Jump: Row {
        id: jump

        property alias hint: field.hint
        property alias mistake: field.mistake
        property string caption
        signal wanted(string text)

        function send() {
            wanted(field.typed);
            field.clear();
        }

        width: parent.width
        spacing: 24

        TextField {
            id: field
            width: parent.width - go.width - 24
            input.inputMethodHints: Qt.ImhDigitsOnly
            onAccepted: jump.send()
        }

        GameButton {
            id: go
            width: 330
            small: true
            text: jump.caption
            interactable: !cheats.isBusy
            onClicked: jump.send()
        }
    }

    component Choice: GameButton {
        property bool on: false

        width: parent.width
        small: true
        kind: on ? "lamp" : "raised"
    }

    anchors.fill: parent
    z: 40
    _cheatsButton: button
    _effectsTestingPanel: effects
    _zoomDotPreview: zoom

    CheatsButton {
        id: button
        anchors {
            left: parent.left
            bottom: parent.bottom
            margins: 36
        }
    }

    Panel {
        id: panel
        visible: cheats.isOpen
        anchors.horizontalCenter: parent.horizontalCenter
        y: 120
        width: Math.min(parent.width, Theme.frame.maxContent) - 48
        height: parent.height - 300

        Flickable {
            anchors {
                fill: parent
                margins: 42
            }
            clip: true
            contentHeight: rows.height

            Column {
                id: rows
                width: parent.width
                spacing: 24

                GameText {
                    look: Theme.type.figure
                    text: cheats.currentSlide
                }

                GameText {
                    width: parent.width
                    wrapMode: GameText.Wrap
                    look: Theme.type.caption
                    text: cheats.lastSlides
                }

                Jump {
                    objectName: "slideById"
                    hint: "Id слайда"
                    caption: "К слайду"
                    onWanted: text => cheats.goToSlideById(text)
                }

                Jump {
                    hint: "Номер слайда, с 0"
                    caption: "По номеру"
                    onWanted: text => cheats.goToSlideByIndex(text)
                }

                Jump {
                    hint: "Серия"
                    caption: "К серии"
                    mistake: cheats.isWrongChapter ? "Такой серии нет, или она открыта" : ""
                    onWanted: text => cheats.goToChapter(text)
                }

                GameButton {
                    objectName: "lastSlide"
                    width: parent.width
                    small: true
                    text: "К концу серии"
                    interactable: !cheats.isBusy
                    onClicked: cheats.goToLastSlide()
                }

                Choice {
                    objectName: "hints"
                    on: cheats.hints
                    text: "ПОДСКАЗКИ " + (on ? "БЕЗ ПОДПИСКИ" : "С ПОДПИСКОЙ")
                    onClicked: cheats.switchHints()
                }

                Choice {
                    objectName: "rewind"
                    on: cheats.rewind
                    text: "ПЕРЕМОТКА " + (on ? "БЕЗ УСЛОВИЙ" : "С УСЛОВИЯМИ")
                    onClicked: cheats.switchRewind()
                }

                Choice {
                    objectName: "showMenu"
                    on: cheats.showsMenu
                    text: on ? "Скрывать меню" : "Не скрывать меню"
                    onClicked: cheats.switchMenu()
                }

                Choice {
                    on: effects.active
                    text: "ЭФФЕКТЫ: " + (on ? "ВЫКЛ ПАНЕЛЬ" : "ВКЛ ПАНЕЛЬ")
                    onClicked: effects.active = !on
                }

                EffectsTestingPanel {
                    id: effects
                    width: parent.width
                    active: false
                }

                GameButton {
                    objectName: "zoomPoint"
                    width: parent.width
                    small: true
                    text: "Точка зума"
                    onClicked: cheats.placeZoomPoint()
                }

                GameButton {
                    objectName: "openStats"
                    visible: !stats.visible
                    width: parent.width
                    small: true
                    text: "Очки"
                    onClicked: stats.visible = true
                }

                Column {
                    id: stats

                    property bool inOneLine: false

                    visible: false
                    width: parent.width
                    spacing: 24

                    GameText {
                        width: parent.width
                        wrapMode: GameText.Wrap
                        look: Theme.type.caption
                        text: cheats.relations.join(stats.inOneLine ? ", " : "\n")
                    }

                    Row {
                        width: parent.width
                        spacing: 24

                        GameButton {
                            objectName: "statsLayout"
                            width: (parent.width - 24) / 2
                            small: true
                            text: stats.inOneLine ? "Столбиком" : "В строку"
                            onClicked: stats.inOneLine = !stats.inOneLine
                        }

                        GameButton {
                            objectName: "closeStats"
                            width: (parent.width - 24) / 2
                            small: true
                            text: "Скрыть очки"
                            onClicked: stats.visible = false
                        }
                    }
                }
            }
        }
    }

    ZoomDotPreview {
        id: zoom
        anchors.fill: panel
        active: false
    }
}
