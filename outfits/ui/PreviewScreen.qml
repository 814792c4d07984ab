import QtQuick
import Platform
import Game

PreviewScreenBehaviour {
    id: preview

    readonly property real column: (width - Theme.frame.maxContent) / 2 + Theme.frame.margin
    readonly property bool isSold: buttonType === PreviewScreenBehaviour.Purchase || buttonType === PreviewScreenBehaviour.GetForFree

    objectName: "PreviewScreen"
    anchors.fill: parent
    _loadingScreen: waiting
    _button: button
    _starsButton: stars

    CanvasGroup {
        anchors.fill: parent
        covers: true

        Ground {
            anchors.fill: parent
        }

        WholeWindow {
            // The story's own room, out of focus.
            Rectangle {
                anchors.fill: parent
                color: Theme.colour.night0
                opacity: room.implicitWidth > 0 ? 1 : 0

                Behavior on opacity {
                    NumberAnimation {
                        duration: Theme.motion.fade.ms
                    }
                }

                SoftPicture {
                    id: room
                    anchors.fill: parent
                    image: preview.room
                    grain: Qt.size(48, 72)
                    opacity: 0.48
                }
            }

            Item {
                id: strip
                x: -Math.max(preview.current, 0) * preview.width
                y: preview.height * 0.067
                width: preview.width
                height: preview.height * 0.8

                Behavior on x {
                    NumberAnimation {
                        duration: 250
                        easing.type: Theme.motion.slide.easing
                    }
                }

                Repeater {
                    model: preview.people

                    Loader {
                        id: place

                        required property int index
                        required property var modelData

                        x: index * preview.width
                        width: preview.width
                        height: strip.height
                        active: Math.abs(index - Math.max(preview.current, 0)) <= 1
                        sourceComponent: OutfitItemViewBehaviour {
                            card: place.modelData
                            _compositeView: person

                            CompositeView {
                                id: person
                                anchors.horizontalCenter: parent.horizontalCenter
                                width: Math.min(parent.width, Theme.frame.maxContent)
                                height: parent.height
                                opacity: isDrawn ? 1 : 0

                                Behavior on opacity {
                                    NumberAnimation {
                                        duration: Theme.motion.fade.ms
                                    }
                                }
                            }

                            Waiting {
                                anchors.centerIn: parent
                                visible: person.isWaiting && !person.isDrawn
                            }
                        }
                    }
                }
            }

            WideArt {
                id: pack
                anchors.fill: parent
                image: preview.packPicture
                opacity: preview.current < 0 && implicitWidth > 0 ? 1 : 0

                Behavior on opacity {
                    NumberAnimation {
                        duration: 250
                    }
                }
            }

            Fade {
                anchors.bottom: foot.top
                width: parent.width
                height: 600
                from: 0
            }

            Rectangle {
                id: foot
                anchors.bottom: parent.bottom
                width: parent.width
                height: 270
                color: Theme.colour.night0
            }
        }

        TrophyCurrencyWidget {
            id: balance
            visible: preview.isSold
            x: preview.column
            y: 84

            Counter {
                id: stars
                icon: balance.icon
                amount: balance.amount
                leadsToStore: true
            }
        }

        CloseButton {
            objectName: "close"
            x: preview.width - preview.column - width
            y: 78
            kind: "glass"
        }

        RoundButton {
            objectName: "previous"
            visible: preview.people.length - preview.first > 1
            x: preview.column
            y: preview.height * 0.42
            implicitWidth: 120
            kind: "glass"
            icon: "chevron"
            iconRotation: 180
            interactable: preview.current > preview.first
            onClicked: preview.move(-1)
        }

        RoundButton {
            objectName: "next"
            visible: preview.people.length - preview.first > 1
            x: preview.width - preview.column - width
            y: preview.height * 0.42
            implicitWidth: 120
            kind: "glass"
            icon: "chevron"
            interactable: preview.current < preview.people.length - 1
            onClicked: preview.move(1)
        }

        Column {
            anchors {
                horizontalCenter: parent.horizontalCenter
                bottom: parent.bottom
                bottomMargin: 285
            }
            width: Theme.frame.maxContent - 2 * Theme.frame.margin
            spacing: 21

            GameText {
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                text: preview.outfitName
                look: Theme.type.title
                maximumLineCount: 2
                elide: Text.ElideRight
            }

            GameText {
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                text: preview.origin
                size: 30
                color: Theme.colour.milk
            }
        }

        GameButton {
            id: button

            readonly property var words: ({
                    1: preview.people.length === 1 ? "PreviewScreen.Take" : preview.people.length === 2 ? "PreviewScreen.TakeBoth" : "PreviewScreen.TakeAll",
                    2: "Store.TakeFree",
                    3: "PreviewScreen.Wardrobe"
                })

            objectName: "take"
            visible: preview.buttonType !== PreviewScreenBehaviour.None && !word.visible
            x: preview.column
            y: preview.height - 72 - height
            width: preview.width - 2 * x
            height: 150
            kind: ["raised", "glaze", "porcelain", "lamp", "raised"][preview.buttonType]
            unlit: preview.isLocked
            icon: preview.isLocked ? "crown" : preview.buttonType === PreviewScreenBehaviour.OpenWardrobe ? "wardrobe" : ""
            text: visible ? Localisation.text(words[preview.buttonType]) : ""
            price: preview.buttonType === PreviewScreenBehaviour.Purchase ? Theme.figure(preview.price) : ""
            priceIcon: "star"
            cost: "" // a tap costs nothing yet: it leads to the question
        }

        BalancedText {
            id: word
            objectName: "waitsElsewhere"
            visible: preview.buttonType === PreviewScreenBehaviour.WaitsElsewhere
            y: button.y + (button.height - height) / 2
            room: button.width
            text: Localisation.text("PreviewScreen.WaitsElsewhere")
            look: Theme.type.read
            color: Theme.colour.lamp
        }
    }

    SimpleLoadingScreen {
        id: waiting
    }
}
