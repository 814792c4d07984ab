import QtQuick
import Platform
import Game
import Gallery

GalleryMenuBehaviour {
    id: menu
    anchors.fill: parent

    CanvasGroup {
        anchors.fill: parent

        Ground {
            anchors.fill: parent
        }

        PosterScroller {
            id: posters
            y: 96
            width: parent.width
        }
        SpritePosterScrollerDataSource {
            _scroller: posters
            _sprites: menu.pictures
        }

        StoryScrollRect {
            y: 750
            width: parent.width

            Repeater {
                model: menu.pictures

                RoundedArt {
                    required property var modelData

                    Picture {
                        anchors.fill: parent
                        image: modelData
                        fillMode: Picture.Crop
                    }
                }
            }
        }

        SwipeDetector {
            anchors.bottom: parent.bottom
            anchors.bottomMargin: 120
            width: parent.width
            height: 240
            onSwiped: direction => dots.current = (dots.current + (direction === SwipeDetector.Left ? 1 : dots.count - 1)) % dots.count

            Panel {
                x: Theme.frame.margin
                width: parent.width - 2 * x
                height: parent.height
            }
            PageDots {
                id: dots
                anchors.centerIn: parent
                count: 7
            }
        }

        MailController {
            anchors {
                right: parent.right
                bottom: parent.bottom
                margins: 12
            }
        }

        CloseButton {
            objectName: "wayOut"
            anchors {
                left: parent.left
                bottom: parent.bottom
                margins: 12
            }
        }
    }
}
