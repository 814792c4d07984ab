import QtQuick
import Platform
import Game

GalleryStoryBehaviour {
    id: story

    objectName: "GalleryStory"
    anchors.fill: parent
    _slotViewsController: strip
    _loadingScreen: waiting
    Component.onCompleted: toggle.ToggleContent(false)

    CanvasGroup {
        anchors.fill: parent

        Rectangle {
            anchors.fill: parent
            color: Theme.colour.night0

            MouseArea {
                anchors.fill: parent
            }
        }

        Picture {
            y: -110
            width: parent.width
            height: width * 1.25
            image: story.art
            fillMode: Picture.Crop
        }

        Fade {
            y: 390
            width: parent.width
            height: 540
            from: 0
        }

        Rectangle {
            y: 930
            width: parent.width
            height: parent.height - y
            color: Theme.colour.night0
        }

        Item {
            id: column
            anchors.horizontalCenter: parent.horizontalCenter
            width: Theme.frame.maxContent
            height: parent.height

            RoundButton {
                objectName: "back"
                x: Theme.frame.margin
                y: 78
                kind: "glass"
                icon: "back"
                onClicked: story.Close()
            }

            SlotsContentToggleButton {
                id: toggle
                x: 702
                y: 78
                _detailsContent: details
                _slotsContent: strip
            }

            Picture {
                anchors.horizontalCenter: parent.horizontalCenter
                y: 453
                width: 756
                height: 336
                image: story.title
                fillMode: Picture.Fit
                mipmap: true
            }

            Row {
                anchors.horizontalCenter: parent.horizontalCenter
                y: 774
                spacing: 12

                Repeater {
                    model: story.tags

                    Chip {
                        required property string modelData
                        text: modelData
                    }
                }
            }

            GameText {
                id: details
                x: Theme.frame.margin
                y: 846
                width: parent.width - 2 * x
                text: story.description
                look: Theme.type.read
                size: 40
            }

            SlotViewsController {
                id: strip
                x: Theme.frame.margin
                y: 846
            }

            GameText {
                id: place
                y: 1527
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                text: story.place
                look: Theme.type.caption
                size: 30
                color: Theme.colour.lamp
            }

            GameText {
                anchors.top: place.bottom
                x: Theme.frame.margin
                width: parent.width - 2 * x
                horizontalAlignment: Text.AlignHCenter
                text: story.chapter
                look: Theme.type.title
                wrapMode: Text.NoWrap
                elide: Text.ElideRight
            }

            GameButton {
                objectName: "restartChapter"
                anchors {
                    horizontalCenter: parent.horizontalCenter
                    bottom: parent.bottom
                    bottomMargin: 72
                }
                icon: "restart"
                text: Localisation.text("RestartProgress.StartChapterAgain")
                onClicked: story.restartChapter()
            }
        }

        SimpleLoadingScreen {
            id: waiting
        }
    }
}
