import QtQuick
import Platform
import Game

PreviousInfoWidgetBehaviour {
    id: card

    objectName: "PreviousInfoWidget"
    anchors.fill: parent
    _blackout: blackout
    _loadingScreen: loading

    CanvasGroup {
        anchors.fill: parent

        WholeWindow {
            Button {
                objectName: "beginChapter"
                BackKey.presses: true
                anchors.fill: parent
                onClicked: card.begin()
            }

            Rectangle {
                anchors.fill: parent
                color: Theme.colour.night0
            }

            WideArt {
                anchors.fill: parent
                image: card.background
                opacity: 0.32
            }
        }

        Column {
            anchors.centerIn: parent
            width: Math.min(parent.width, Theme.frame.maxContent) - 2 * Theme.frame.margin
            spacing: 30

            GameText {
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                text: Localisation.text("PreviousInfoWidget.Season").replace("{0}", card.season)
                look: Theme.type.label
                size: 39
                color: Theme.colour.lamp
            }

            Ring {
                anchors.horizontalCenter: parent.horizontalCenter
                width: 46
                height: width
                thickness: 0.26
                color: Theme.colour.lamp
            }

            GameText {
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                text: Localisation.text("PreviousInfoWidget.Chapter").replace("{0}", card.chapter)
                look: Theme.type.label
                size: 39
                color: Theme.colour.milk
            }

            FittingText {
                width: parent.width
                text: card.chapterName
                look: Theme.type.title
                letters: 108
            }

            GameText {
                visible: text !== card.chapterName
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                text: card.storyName
                look: Theme.type.read
                italic: true
                color: Theme.colour.milk
            }
        }

        GameText {
            anchors {
                horizontalCenter: parent.horizontalCenter
                bottom: parent.bottom
                bottomMargin: 120
            }
            text: Localisation.text("PreviousInfoWidget.Begin")
            look: Theme.type.label
            size: 30
            color: Theme.colour.milk
        }
    }

    SimpleLoadingScreen {
        id: loading
    }

    ScreenBlackout {
        id: blackout
    }
}
