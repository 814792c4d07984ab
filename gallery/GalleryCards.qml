import QtQuick
import Platform
import Game
import Gallery

GalleryCardsBehaviour {
    id: screen

    objectName: "GalleryCards"
    anchors.fill: parent
    _stage: slide.stage
    _place: place
    _placeForAnswers: answers
    _blackout: blackout
    _loading: loading

    CanvasGroup {
        anchors.fill: parent

        GallerySlide {
            id: slide
            anchors.fill: parent
            background: screen.background
            speaker: screen.speaker
            text: screen.text
            side: Qt.AlignLeft
            line.y: height / 2
            line.visible: text !== ""
        }

        Item {
            id: answers
            x: slide.line.x
            y: slide.line.y + slide.line.height + 24
            width: slide.line.width
        }

        Item {
            id: place
            anchors.fill: parent
        }

        ScreenBlackout {
            id: blackout
        }

        SimpleLoadingScreen {
            id: loading
        }
    }
}
