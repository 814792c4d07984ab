import QtQuick
import Platform
import Game

PracticeAdWidgetBehaviour {
    id: ad

    readonly property bool isOver: secondsLeft === 0

    objectName: "PracticeAd"
    anchors.fill: parent

    Veil {
        anchors.fill: parent
    }

    Panel {
        id: sheet
        anchors {
            bottom: parent.bottom
            bottomMargin: -radius
            horizontalCenter: parent.horizontalCenter
        }
        width: Math.min(parent.width, Theme.frame.maxContent)
        height: rows.height + radius
        radius: Theme.radius.popup

        Column {
            id: rows
            x: Theme.frame.margin
            width: parent.width - 2 * x
            topPadding: 72
            bottomPadding: 96
            spacing: Theme.space.l

            Ring {
                id: ring
                anchors.horizontalCenter: parent.horizontalCenter
                width: 180
                height: width
                value: 1 - ad.secondsLeft / 5
                color: Theme.colour.milk
                track: Theme.faded(color, 0.2)

                GameText {
                    anchors.centerIn: parent
                    text: ad.secondsLeft
                    look: Theme.type.figure
                    visible: !ad.isOver
                }
                Glyph {
                    anchors.centerIn: parent
                    visible: ad.isOver
                    width: 60
                    height: width
                    name: "check"
                    color: Theme.colour.milk
                }
            }

            GameText {
                width: parent.width
                text: Localisation.text("PracticeAd.Title")
                look: Theme.type.title
                horizontalAlignment: Text.AlignHCenter
            }

            GameText {
                width: parent.width
                text: Localisation.text("PracticeAd.Description")
                size: 38
                color: Theme.colour.milk
                horizontalAlignment: Text.AlignHCenter
            }

            GameButton {
                objectName: "closeAd"
                BackKey.presses: true
                width: parent.width
                kind: ad.isOver ? "lamp" : "raised"
                interactable: ad.isOver || ad.isRewarded
                text: Localisation.text(ad.isOver || !ad.isRewarded ? "WebBrowser.Back" : "PracticeAd.Leave")
                onClicked: ad.Close()
            }
        }
    }
}
