import QtQuick
import Platform
import Game
import Gallery

GalleryPeopleBehaviour {
    id: screen

    objectName: "GalleryPeople"
    anchors.fill: parent

    CanvasGroup {
        anchors.fill: parent

        Ground {
            anchors.fill: parent
        }

        ScreenHeader {
            id: header
            anchors.horizontalCenter: parent.horizontalCenter
            title: screen.title
            onClosed: screen.Close()
        }

        Flickable {
            anchors {
                top: header.bottom
                bottom: parent.bottom
                horizontalCenter: parent.horizontalCenter
            }
            width: Theme.frame.width
            contentHeight: people.height + 48
            clip: true

            Grid {
                id: people
                x: 18
                columns: 4
                spacing: 12

                Repeater {
                    model: screen.slides

                    Button {
                        id: cell

                        required property var modelData
                        required property int index

                        width: 252
                        height: 448
                        onClicked: large.slide = index

                        GallerySlide {
                            speaker: cell.modelData.speaker
                            text: cell.modelData.text
                            side: cell.modelData.side
                            background: cell.modelData.background
                            scale: cell.width / width
                            transformOrigin: Item.TopLeft
                            Component.onCompleted: screen.show(stage, cell.index)
                        }
                    }
                }
            }
        }

        Loader {
            id: large

            property int slide: -1

            anchors.fill: parent
            active: slide >= 0
            sourceComponent: GallerySlide {
                readonly property var sample: screen.slides[large.slide]

                width: large.width
                height: large.height
                speaker: sample.speaker
                text: sample.text
                side: sample.side
                background: sample.background
                Component.onCompleted: screen.show(stage, large.slide)

                MouseArea {
                    anchors.fill: parent
                    onClicked: parent.stage.ShowChangeCostumeEffect()
                }

                RoundButton {
                    x: Theme.frame.margin
                    y: 78
                    kind: "glass"
                    icon: "close"
                    onClicked: large.slide = -1
                }
            }
        }
    }
}
