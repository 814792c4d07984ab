import QtQuick
import Platform
import Game

LastSlideScreenBehaviour {
    id: screen

    objectName: "LastSlideScreen"
    anchors.fill: parent
    z: 10
    opacity: 0
    _canvasGroup: group
    _statsView: stats

    NumberAnimation on opacity {
        to: 1
        duration: Theme.motion.screenIn.ms
    }

    CanvasGroup {
        id: group
        anchors.fill: parent
        covers: true

        WholeWindow {
            Rectangle {
                anchors.fill: parent
                color: Theme.colour.night0
            }

            WideArt {
                id: art

                readonly property real whole: implicitWidth > 0 ? Math.min(width, artWidth) * implicitHeight / implicitWidth : 0

                width: parent.width
                height: shade.end
                artWidth: Math.max(540, Math.min(1440, 2 * texts.upperEdge)) // so the faces stand above the words
                image: screen.banner
                keepsTop: true
            }

            // It begins below the faces, or as high as what stands on it, and ends with the picture.
            Fade {
                id: shade

                readonly property real end: Math.min(texts.upperEdge + 312, Math.max(1080, art.whole))

                y: Math.min(texts.upperEdge - Math.min(396, texts.upperEdge / 2), end - 420)
                width: parent.width
                height: end - y
                from: 0
            }
        }

        Item {
            anchors.horizontalCenter: parent.horizontalCenter
            width: Theme.frame.maxContent
            height: parent.height

            RoundButton {
                objectName: "closeChapter"
                BackKey.presses: true
                anchors.right: parent.right
                anchors.rightMargin: Theme.frame.margin
                y: 78
                kind: "glass"
                icon: "close"
                onClicked: screen.close()
            }

            Column {
                id: texts

                readonly property real upperEdge: y + height * (1 - scale)

                x: Theme.frame.margin
                width: parent.width - 2 * x
                anchors.bottom: parent.bottom
                anchors.bottomMargin: 138
                transformOrigin: Item.Bottom
                scale: Math.min(1, (parent.height - 138 - 78) / height) // many stats in a low window
                spacing: Theme.space.s

                GameText {
                    width: parent.width
                    horizontalAlignment: Text.AlignHCenter
                    text: Localisation.text("ChapterEnd.Place").replace("{0}", screen.season).replace("{1}", screen.order)
                    look: Theme.type.label
                    color: Theme.colour.lamp
                }

                FittingText {
                    width: parent.width
                    text: screen.chapter
                    look: Theme.type.display
                }

                Item {
                    width: 1
                    height: Theme.space.s
                }

                Panel {
                    id: reward

                    readonly property bool isInParts: screen.bonuses.length > 1

                    width: parent.width
                    height: Math.max(147, words.height + 48)

                    Saucer {
                        id: donut
                        x: 24
                        anchors.verticalCenter: parent.verticalCenter
                        implicitWidth: 111
                        icon: "donut"
                    }

                    Column {
                        id: gains
                        anchors.left: donut.right
                        anchors.leftMargin: 30
                        y: reward.isInParts ? words.y : (parent.height - height) / 2
                        spacing: words.spacing

                        Repeater {
                            model: screen.bonuses

                            GameText {
                                required property var modelData

                                height: reward.isInParts ? 48 : implicitHeight
                                verticalAlignment: Text.AlignVCenter
                                text: "+" + Theme.figure(modelData.donuts)
                                look: Theme.type.figure
                                size: reward.isInParts ? 45 : 60
                                color: Theme.colour.glazeLight
                            }
                        }
                    }

                    Column {
                        id: words
                        anchors.left: gains.right
                        anchors.leftMargin: screen.bonuses.length > 0 ? 42 : 0
                        anchors.right: parent.right
                        anchors.rightMargin: 30
                        anchors.verticalCenter: parent.verticalCenter
                        spacing: 3

                        Repeater {
                            model: screen.bonuses

                            GameText {
                                required property var modelData

                                width: words.width
                                height: reward.isInParts ? 48 : implicitHeight
                                verticalAlignment: Text.AlignVCenter
                                text: Localisation.text(modelData.text)
                                look: Theme.type.label
                            }
                        }

                        GameText {
                            visible: !screen.isBonusKnown
                            width: parent.width
                            text: Localisation.text("ChapterEnd.BonusComes")
                            look: Theme.type.label
                        }

                        GameText {
                            width: parent.width
                            text: Localisation.text("ChapterEnd.Balance").replace("{0}", Theme.figure(screen.donuts))
                            look: Theme.type.body
                            size: 28
                            color: Theme.colour.milk
                        }
                    }
                }

                Panel {
                    visible: stats.stats.some(stat => stat.change !== 0)
                    width: parent.width
                    height: stats.y + stats.height + 36

                    GameText {
                        x: 36
                        y: 27
                        text: Localisation.text("ChapterEnd.Changes")
                        look: Theme.type.label
                        color: Theme.colour.milk
                    }

                    StoryStatsView {
                        id: stats
                        x: 24
                        y: 90
                        width: parent.width - 2 * x
                        disc: Math.min(111, cell - 24)
                    }
                }

                GameText {
                    visible: text !== ""
                    width: parent.width
                    horizontalAlignment: Text.AlignHCenter
                    text: screen.saving === 2 ? Localisation.text("ChapterEnd.NotSaved") : screen.isServerSilent ? Localisation.text(screen.saving === 0 ? "ChapterEnd.Silence" : "Loading.Slow") : ""
                    color: Theme.colour.milk
                }

                GameButton {
                    objectName: "watchAds"
                    visible: screen.adBonus !== ""
                    width: parent.width
                    height: 120
                    icon: "ad"
                    price: screen.adBonus
                    text: Localisation.text("ChapterEnd.Ads")
                    meaning: Button.Answer
                    onClicked: screen.watchAds()
                }

                GameButton {
                    readonly property bool leadsOn: screen.saving !== 2 && screen.follows === 0

                    objectName: "continue"
                    width: parent.width
                    height: 150
                    kind: "lamp"
                    busy: screen.isBusy || screen.saving === 0
                    interactable: !busy && (screen.saving === 2 || screen.follows === 0)
                    text: Localisation.text(screen.saving === 2 ? "ChapterEnd.Retry" : ["ChapterEnd.Continue", "ChapterEnd.NoCoffee", "StoriesInfo.ToBeContinued", "StoriesInfo.End"][screen.follows])
                    secondLine: leadsOn ? Localisation.text("Quoted").replace("{0}", screen.next) : screen.saving !== 2 && screen.follows === 1 && coffee.countdown !== "" ? Localisation.text("ChapterEnd.NextCoffee").replace("{0}", coffee.countdown) : ""
                    icon: leadsOn && price === "" ? "play" : ""
                    iconAfter: true
                    price: leadsOn && screen.coffeePrice > 0 ? screen.coffeePrice : ""
                    priceIcon: "coffee"
                    thing: screen.next
                    answers: true
                    onClicked: screen.goOn()
                }
            }

            SoftCurrencyWidget {
                id: coffee
            }
        }
    }
}
