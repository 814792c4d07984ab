import QtQuick
import Platform
import Game

LastSlideScreenBehaviour {
    id: screen

    objectName: "LastSlideScreen"
    anchors.fill: parent
    z: 10
    opacity: 0
    _statsView: stats

    NumberAnimation on opacity {
        to: 1
        duration: Theme.motion.screenIn.ms
    }

    CanvasGroup {
        anchors.fill: parent

        Rectangle {
            anchors.fill: parent
            color: Theme.colour.night0
        }

        WideArt {
            width: parent.width
            height: 1080
            image: screen.banner
        }

        Fade {
            y: 372
            width: parent.width
            height: 708
            from: 0
        }

        Item {
            anchors.horizontalCenter: parent.horizontalCenter
            width: Theme.frame.maxContent
            height: parent.height

            RoundButton {
                objectName: "closeChapter"
                anchors.right: parent.right
                anchors.rightMargin: Theme.frame.margin
                y: 78
                kind: "glass"
                icon: "close"
                onClicked: screen.close()
            }

            Column {
                x: Theme.frame.margin
                width: parent.width - 2 * x
                anchors.bottom: parent.bottom
                anchors.bottomMargin: 138
                spacing: Theme.space.s

                GameText {
                    width: parent.width
                    horizontalAlignment: Text.AlignHCenter
                    text: screen.chapter
                    look: Theme.type.display
                }

                Panel {
                    visible: screen.bonus > 0
                    width: parent.width
                    height: 147

                    Saucer {
                        id: donut
                        x: 24
                        anchors.verticalCenter: parent.verticalCenter
                        implicitWidth: 111
                        icon: "donut"
                    }

                    GameText {
                        id: gain
                        anchors.left: donut.right
                        anchors.leftMargin: 30
                        anchors.verticalCenter: parent.verticalCenter
                        text: "+" + screen.bonus
                        look: Theme.type.figure
                        size: 60
                        color: Theme.colour.glazeLight
                    }

                    GameText {
                        anchors.left: gain.right
                        anchors.leftMargin: 42
                        anchors.verticalCenter: parent.verticalCenter
                        text: Localisation.text("ChapterEnd.Bonus").replace("{0}", Theme.figure(screen.donuts))
                    }
                }

                Panel {
                    visible: stats.stats.length > 0
                    width: parent.width
                    height: stats.height + 72

                    StoryStatsView {
                        id: stats
                        x: 24
                        y: 36
                        width: parent.width - 2 * x
                        disc: Math.min(111, cell - 24)
                    }
                }

                GameButton {
                    objectName: "continue"
                    width: parent.width
                    height: 150
                    kind: "lamp"
                    secondLine: screen.follows === 0 ? screen.next : ""
                    busy: screen.isBusy || screen.saving === 0
                    interactable: !busy && (screen.saving === 2 || screen.follows === 0)
                    text: Localisation.text(screen.saving === 2 ? "ChapterEnd.Retry" : ["ChapterEnd.Continue", "ChapterEnd.NoCoffee", "StoriesInfo.ToBeContinued", "StoriesInfo.End"][screen.follows])
                    onClicked: screen.goOn()
                }
            }
        }
    }
}
