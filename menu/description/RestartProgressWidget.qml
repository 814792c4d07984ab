import QtQuick
import Platform
import Game

RestartProgressWidgetBehaviour {
    id: widget

    objectName: "RestartProgressWidget"
    anchors.fill: parent

    // One of the ways to begin again: what will be forgotten, and the button that does it.
    component Page: PopupBox {
        id: question

        property alias icon: confirm.icon
        property alias sentence: sentence.text
        property alias button: confirm.text
        default property alias above: above.data

        signal confirmed

        closable: true
        onClosed: widget.Close()
        textRows: [
            Column {
                id: above
                width: parent.width
            },
            GameText {
                id: sentence
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                size: 38
                color: Theme.colour.milk
            }
        ]
        buttonRows: [
            GameButton {
                id: confirm
                objectName: "confirm"
                width: parent.width
                kind: "lamp"
                icon: "restart"
                onClicked: question.confirmed()
            },
            GameButton {
                width: parent.width
                text: Localisation.text("Rating.Back")
                onClicked: widget.Close()
            }
        ]
    }

    CanvasGroup {
        id: group
        anchors.fill: parent

        Veil {
            anchors.fill: parent
        }

        PopupBox {
            id: ways
            visible: !story.visible && !chapter.visible && !other.visible
            closable: true
            title.text: Localisation.text("RestartProgress.Header")
            onClosed: widget.Close()
            textRows: [
                GameText {
                    width: parent.width
                    horizontalAlignment: Text.AlignHCenter
                    text: Localisation.text("RestartProgress.Description")
                    size: 38
                    color: Theme.colour.milk
                },
                Column {
                    x: -36
                    width: parent.width + 36
                    height: 3 * 162 - 24

                    ListRow {
                        objectName: "restartStory"
                        width: parent.width
                        height: 162
                        icon: "restart"
                        text: Localisation.text("RestartProgress.Story")
                        explanation: Localisation.text("RestartProgress.FromFirstPage")
                        onClicked: story.visible = true
                    }

                    ListRow {
                        objectName: "restartChapter"
                        width: parent.width
                        height: 162
                        icon: "bookmark"
                        text: Localisation.text("RestartProgress.Chapter")
                        explanation: widget.currentChapter
                        onClicked: chapter.visible = true
                    }

                    ListRow {
                        objectName: "restartFromChapter"
                        width: parent.width
                        height: 162
                        icon: "catalogue"
                        text: Localisation.text("RestartProgress.OtherChapter")
                        explanation: Localisation.text("RestartProgress.Reached")
                        last: true
                        onClicked: other.visible = true
                    }
                }
            ]
        }

        Page {
            id: story
            visible: false
            title.text: Localisation.text("RestartProgress.StoryHeader")
            sentence: Localisation.text("RestartProgress.StoryConfirmation")
            button: Localisation.text("RestartProgress.StartStoryAgain")
            onConfirmed: widget.resetStory()
        }

        Page {
            id: chapter
            visible: false
            title.text: Localisation.text("RestartProgress.ChapterHeader")
            sentence: widget.confirmation(widget.chapters.length - 1)
            button: Localisation.text("RestartProgress.StartChapterAgain")
            onConfirmed: widget.resetChapter()
        }

        Page {
            id: other
            visible: false
            title.text: Localisation.text("RestartProgress.OtherChapterHeader")
            sentence: widget.confirmation(choice.current)
            button: Localisation.text("RestartProgress.StartChapterAgain")
            onConfirmed: widget.resetToChapter(choice.current)

            DropDown {
                id: choice
                objectName: "chapters"
                width: parent.width
                page: group
                choices: widget.chapters
                onChosen: index => current = index
            }
        }
    }
}
