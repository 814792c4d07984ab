import QtQuick
import Platform
import Game

FullDescriptionStoryViewBehaviour {
    id: page

    // In low windows what hangs from the top gives some of its room to what scrolls below it.
    readonly property real lift: Math.min(210, Math.max(0, (Theme.frame.height - height) / 2))

    objectName: "FullDescriptionStoryView"
    anchors.fill: parent
    _playButton: play
    _replayButton: replay
    _wardrobeButton: wardrobe
    _details: details
    _slotViewsController: strip
    _slotsContentButton: toggle
    _loadingScreen: waiting

    NoGreetings {}

    CanvasGroup {
        id: group
        anchors.fill: parent
        covers: true

        NumberAnimation on opacity {
            from: 0
            to: 1
            duration: Theme.motion.fade.ms
            easing.type: Theme.motion.fade.easing
        }

        WholeWindow {
            Rectangle {
                anchors.fill: parent
                color: Theme.colour.night0
            }

            Item {
                y: -110 - page.lift / 2
                width: parent.width
                height: 1350

                Glyph {
                    visible: card.implicitWidth === 0 && season.implicitWidth === 0
                    anchors.horizontalCenter: parent.horizontalCenter
                    y: 300
                    width: 360
                    height: width
                    opacity: 0.35
                    name: "emblem"
                }

                WideArt {
                    id: card
                    anchors.fill: parent
                    image: page.cardImage
                    artWidth: Theme.frame.width
                }

                WideArt {
                    id: season
                    anchors.fill: parent
                    image: page.seasonImage
                    artWidth: Theme.frame.width
                    opacity: implicitWidth > 0 ? 1 : 0

                    Behavior on opacity {
                        NumberAnimation {
                            duration: Theme.motion.fade.ms
                            easing.type: Theme.motion.fade.easing
                        }
                    }
                }
            }

            Fade {
                y: 390 - page.lift
                width: parent.width
                height: 540
                from: 0
            }

            Rectangle {
                y: 930 - page.lift
                width: parent.width
                height: Math.max(0, parent.height - y)
                color: Theme.colour.night0
            }
        }

        Item {
            anchors.horizontalCenter: parent.horizontalCenter
            width: Theme.frame.maxContent
            height: parent.height

            SlotsContentToggleButton {
                id: toggle
                anchors {
                    right: parent.right
                    rightMargin: Theme.frame.margin
                }
                y: 78
                _detailsContent: details
                _slotsContent: strip
            }

            Picture {
                id: header
                anchors.horizontalCenter: parent.horizontalCenter
                y: 789 - page.lift - height
                width: 756
                height: 336 * (1 - page.lift / 700) // the faces above it stay free
                image: page.headerImage
                fillMode: Picture.Fit
                mipmap: true
            }

            FittingText {
                visible: header.implicitWidth === 0
                anchors.centerIn: header
                width: parent.width - 2 * Theme.frame.margin
                text: page.name
                look: Theme.type.display
                maximumLineCount: 3
                elide: Text.ElideRight
            }

            StoryTagsView {
                id: tags
                anchors.horizontalCenter: parent.horizontalCenter
                y: 774 - page.lift
                tags: page.tags
            }

            Flickable {
                id: contents
                y: tags.y + Math.max(45, tags.height) + 15
                width: parent.width
                height: chapter.y - 21 - y
                contentHeight: 24 + (toggle.showsDetails ? details.height : strip.height)
                boundsBehavior: Flickable.StopAtBounds
                interactive: contentHeight > height
                clip: interactive

                StoryDetailsView {
                    id: details
                    x: Theme.frame.margin
                    y: 12
                    width: parent.width - 2 * x
                }

                SlotViewsController {
                    id: strip
                    x: Theme.frame.margin
                    y: 12
                }
            }

            Fade {
                visible: contents.interactive && !contents.atYEnd
                anchors.bottom: contents.bottom
                width: parent.width
                height: 72
                from: 0
            }

            Column {
                id: chapter
                anchors {
                    bottom: buttons.top
                    bottomMargin: 54
                }
                x: Theme.frame.margin
                width: parent.width - 2 * x

                GameText {
                    width: parent.width
                    horizontalAlignment: Text.AlignHCenter
                    text: page.chapterOrder
                    look: Theme.type.caption
                    size: 30
                    color: Theme.colour.lamp
                }

                GameText {
                    width: parent.width
                    horizontalAlignment: Text.AlignHCenter
                    text: page.chapterLabel
                    look: Theme.type.title
                    wrapMode: Text.NoWrap
                    elide: Text.ElideRight
                }
            }

            Item {
                id: buttons
                anchors {
                    bottom: parent.bottom
                    bottomMargin: 72
                }
                x: Theme.frame.margin
                width: parent.width - 2 * x
                height: 144

                RoundButton {
                    id: replay
                    objectName: "restart"
                    visible: page.chapterOrder !== ""
                    implicitWidth: parent.height
                    icon: "restart"
                }

                GameButton {
                    id: play
                    objectName: "play"
                    visible: page.standing === ""
                    anchors.horizontalCenter: parent.horizontalCenter
                    width: 648
                    height: parent.height
                    kind: "lamp"
                    icon: "play"
                    text: Localisation.text("StoryPage.Read")
                    price: page.coffeePrice || ""
                    priceIcon: "coffee"
                    // What the page was opened for needs no time to be read first.
                    cost: page.isAnother ? price && price + priceIcon : ""
                    thing: page.chapterLabel
                }

                Surface {
                    visible: !play.visible
                    anchors.fill: play
                    radius: height / 2
                    look: Theme.surface.sunk

                    GameText {
                        anchors.centerIn: parent
                        text: page.standing
                        look: Theme.type.button
                        color: Theme.colour.milk
                    }
                }

                RoundButton {
                    id: wardrobe
                    objectName: "wardrobe"
                    visible: replay.visible
                    anchors.right: parent.right
                    implicitWidth: parent.height
                    icon: "wardrobe"
                }
            }
        }

        SimpleLoadingScreen {
            id: waiting
        }

        // The way back lies above the sign that the page is waiting.
        RoundButton {
            objectName: "back"
            BackKey.presses: true
            x: (parent.width - Theme.frame.maxContent) / 2 + Theme.frame.margin
            y: 78
            z: waiting.z + 1
            kind: "glass"
            icon: "back"
            onClicked: page.Close()
        }
    }
}
