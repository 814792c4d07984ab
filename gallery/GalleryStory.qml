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

        WideArt {
            y: -110
            width: parent.width
            height: 1350
            image: story.art
            artWidth: Theme.frame.width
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
            height: Math.max(0, parent.height - y)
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

            Flickable {
                y: 846 - 12
                width: parent.width
                height: place.y - 21 - y
                contentHeight: Math.max(details.visible ? details.height : 0, strip.visible ? strip.height : 0) + 24
                boundsBehavior: Flickable.StopAtBounds
                interactive: contentHeight > height
                clip: interactive

                GameText {
                    id: details
                    x: Theme.frame.margin
                    y: 12
                    width: parent.width - 2 * x
                    text: story.description
                    look: Theme.type.read
                    size: 40
                }

                SlotViewsController {
                    id: strip
                    x: Theme.frame.margin
                    y: 12
                }
            }

            GameText {
                id: place
                y: parent.height - 393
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
