import QtQuick
import Platform
import Game

PosterScrollerBehaviour {
    id: scroller

    readonly property real posterWidth: 936
    readonly property real posterHeight: 527

    implicitWidth: Theme.frame.width
    implicitHeight: posterHeight + 54
    cellWidth: posterWidth + 24
    _dragArea: area
    _chapterInfoView: info

    DragArea {
        id: area
        width: parent.width
        height: scroller.posterHeight

        Repeater {
            model: scroller.views

            Button {
                id: poster

                required property var modelData

                objectName: "poster"
                x: (area.width - width) / 2 + modelData.x
                width: scroller.posterWidth
                height: scroller.posterHeight
                interactable: scroller.interactable
                onClicked: scroller.press(modelData)

                Surface {
                    anchors.fill: parent
                    radius: Theme.radius.card
                    look: Theme.surface.panel
                }

                StoryArt {
                    anchors.fill: parent
                    radius: Theme.radius.card
                    image: poster.modelData.image
                    bannerHeight: 0.15 // of a story's banner, which is high, the part with the faces
                    fadesFrom: 0.5
                }
            }
        }

        // These belong to the place in the middle, whichever poster is there.
        ChapterInfoView {
            id: info
            x: (parent.width - scroller.posterWidth) / 2 + 42
            width: (isReadable ? read : look).x - 24 - x
            anchors.bottom: parent.bottom
            anchors.bottomMargin: 12
        }

        Choose {
            id: read
            visible: info.isReadable
            kind: "lamp"
            icon: "play"
            text: Localisation.text("StoryPage.Read")
        }

        Choose {
            id: look
            visible: !info.isReadable
            text: Localisation.text("Poster.See")
        }
    }

    component Choose: GameButton {
        objectName: "readPoster"
        x: (parent.width + scroller.posterWidth) / 2 - 36 - width
        anchors.bottom: parent.bottom
        anchors.bottomMargin: 30
        small: true
        interactable: scroller.interactable
        onClicked: scroller.choose()
    }

    PageDots {
        visible: count > 1
        anchors {
            horizontalCenter: parent.horizontalCenter
            bottom: parent.bottom
            bottomMargin: 3
        }
        count: scroller.count
        current: scroller.current
    }
}
