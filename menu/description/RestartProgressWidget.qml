import QtQuick
import Platform
import Game

RestartProgressWidgetBehaviour {
    id: widget

    objectName: "RestartProgressWidget"
    anchors.fill: parent
    _panels: [ways, story, chapter, other]

    // What will be forgotten, and the button that does it.
    component Question: RestartChaptersConfirm {
        id: question

        property string title
        default property alias above: above.data

        signal confirmed

        anchors.fill: parent

        PopupBox {
            title.text: question.title
            closable: true
            onClosed: widget.Close()
            textRows: [
                Column {
                    id: above
                    width: parent.width
                },
                BalancedText {
                    text: question._confirmText
                    size: 38
                    color: Theme.colour.milk
                }
            ]
            buttonRows: [
                GameButton {
                    objectName: "confirm"
                    width: parent.width
                    interactable: question._confirmText !== ""
                    dangerous: true
                    text: question._labelText
                    price: "1"
                    priceIcon: "coffee"
                    onClicked: question.confirmed()
                },
                GameButton {
                    width: parent.width
                    kind: "lamp"
                    text: Localisation.text("Rating.Back")
                    onClicked: widget.Close()
                }
            ]
        }
    }

    CanvasGroup {
        id: group
        anchors.fill: parent

        Veil {
            anchors.fill: parent
        }

        RestartPanel {
            id: ways
            anchors.fill: parent

            PopupBox {
                closable: true
                title.text: Localisation.text("RestartProgress.Header")
                onClosed: widget.Close()
                textRows: [
                    BalancedText {
                        text: Localisation.text("RestartProgress.Description")
                        size: 38
                        color: Theme.colour.milk
                    },
                    Column {
                        id: rows

                        readonly property int count: 1 + Math.min(2, widget.chapters.length)

                        x: -36
                        width: parent.width + 36
                        height: count * 162 - 24

                        ListRow {
                            objectName: "restartStory"
                            width: parent.width
                            height: 162
                            icon: "restart"
                            text: Localisation.text("RestartProgress.Story")
                            explanation: Localisation.text("RestartProgress.FromFirstPage")
                            last: rows.count === 1
                            onClicked: widget.switchPanel(1)
                        }

                        ListRow {
                            objectName: "restartChapter"
                            visible: rows.count > 1
                            width: parent.width
                            height: 162
                            icon: "bookmark"
                            text: Localisation.text("RestartProgress.Chapter")
                            explanation: widget.currentChapter
                            last: rows.count === 2
                            onClicked: widget.switchPanel(2)
                        }

                        ListRow {
                            objectName: "restartFromChapter"
                            visible: rows.count === 3
                            width: parent.width
                            height: 162
                            icon: "catalogue"
                            text: Localisation.text("RestartProgress.OtherChapter")
                            explanation: Localisation.text("RestartProgress.Reached")
                            last: true
                            onClicked: widget.switchPanel(3)
                        }
                    }
                ]
            }
        }

        Question {
            id: story
            title: Localisation.text("RestartProgress.StoryHeader")
            _confirmText: Localisation.text("RestartProgress.StoryConfirmation")
            _labelText: Localisation.text("RestartProgress.StartStoryAgain")
            onConfirmed: widget.resetStory()
        }

        Question {
            id: chapter
            title: widget.currentChapter
            onConfirmed: widget.resetChapter()
        }

        Question {
            id: other
            title: Localisation.text("RestartProgress.OtherChapterHeader")
            onConfirmed: widget.resetToChapter(choice.current)

            DropDown {
                id: choice
                objectName: "chapters"
                width: parent.width
                page: group
                choices: widget.chapters
                onChosen: index => {
                    current = index;
                    widget.setNumberChapter(index);
                }
            }
        }
    }
}
