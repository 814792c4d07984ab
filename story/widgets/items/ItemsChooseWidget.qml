import QtQuick
import Platform
import Game

ItemsChooseWidgetBehaviour {
    id: choice

    objectName: "ItemsChooseWidget"
    anchors.fill: parent
    phraseEnd: isTaken ? 0 : phrase.y + phrase.height // when a thing is taken, its notice comes in the phrase's place
    _canvasGroup: group
    _bottomWidgetAnimator: foot
    _currencyPanelAnimator: balances
    _currencyPanel: currencies
    _leftButton: left
    _rightButton: right
    _chooseButton: take

    CanvasGroup {
        id: group
        anchors.fill: parent

        Item {
            id: column
            anchors.horizontalCenter: parent.horizontalCenter
            width: Theme.frame.maxContent
            height: parent.height

            SpeechBox {
                id: phrase
                anchors.horizontalCenter: parent.horizontalCenter
                y: 234
                leadsOn: false
                opacity: choice.isTaken ? 0 : 1

                Behavior on opacity {
                    NumberAnimation {
                        duration: Theme.motion.fade.ms
                    }
                }

                Pages {
                    width: parent.width + 36
                    room: Math.max(120, column.height - 600 - phrase.y - 420)

                    GameText {
                        width: parent.width - 36
                        horizontalAlignment: Text.AlignHCenter
                        text: choice.phrase
                        look: Theme.type.read
                    }
                }
            }

            Item {
                id: stage

                readonly property real below: panel.y - 24

                y: phrase.y + phrase.height + 24
                width: parent.width
                height: below - y

                // The thing lies in the lamp's light.
                Glyph {
                    anchors.centerIn: parent
                    width: thing.width * 1.7
                    height: width
                    name: "lamp_glow"
                    opacity: choice.isTaken ? 1 : 0.6
                }

                Picture {
                    id: thing
                    anchors.centerIn: parent
                    width: Math.min(600, stage.height)
                    height: width
                    image: choice.sprite
                    fillMode: Picture.Fit
                }
            }

            RoundButton {
                id: left
                objectName: "previousItem"
                visible: choice.count > 1 && !choice.isTaken
                x: Theme.frame.margin
                anchors.verticalCenter: stage.verticalCenter
                width: 132
                height: width
                kind: "glass"
                icon: "chevron"
                iconRotation: 180
            }

            RoundButton {
                id: right
                objectName: "nextItem"
                visible: left.visible
                x: parent.width - width - Theme.frame.margin
                anchors.verticalCenter: stage.verticalCenter
                width: 132
                height: width
                kind: "glass"
                icon: "chevron"
            }
        }

        SafeEdges {
            id: edges
        }

        ItemsChooseBottomWidgetAnimator {
            id: foot
            _pushButton: push
        }

        Panel {
            id: panel
            anchors.horizontalCenter: parent.horizontalCenter
            y: parent.height - 540 + foot.lowered
            width: Theme.frame.maxContent
            height: 540 + radius + edges.below
            radius: Theme.radius.popup
            look: Theme.surface.glass
            opacity: phrase.opacity

            Column {
                enabled: !foot.isFolded
                anchors.horizontalCenter: parent.horizontalCenter
                y: 72
                width: Theme.frame.maxContent - 2 * Theme.frame.margin
                spacing: 24

                GameText {
                    width: parent.width
                    horizontalAlignment: Text.AlignHCenter
                    text: choice.name
                    look: Theme.type.title
                    maximumLineCount: 1
                    elide: Text.ElideRight
                }

                Row {
                    anchors.horizontalCenter: parent.horizontalCenter
                    height: 24
                    spacing: 24

                    Repeater {
                        model: choice.count > 1 ? choice.count : 0

                        Ring {
                            required property int index
                            readonly property bool isCurrent: index === choice.index

                            anchors.verticalCenter: parent ? parent.verticalCenter : undefined // none while it goes
                            width: isCurrent ? 24 : 12
                            height: width
                            thickness: isCurrent ? 0.28 : 0.5
                            color: isCurrent ? Theme.colour.lamp : Theme.colour.night4
                        }
                    }
                }

                GameButton {
                    id: take
                    objectName: "takeItem"
                    width: parent.width
                    height: 141
                    kind: choice.kind
                    text: choice.actionText
                    price: choice.price
                    priceIcon: choice.priceIcon
                    pricePicture: choice.statIcon
                    strucken: choice.strucken
                    thing: choice.index
                    answers: true
                }

                CanvasGroup {
                    id: currencyGroup
                    anchors.horizontalCenter: parent.horizontalCenter
                    width: currencies.width
                    height: 84

                    CurrencyPanel {
                        id: currencies
                    }
                }
            }

            Button {
                id: push
                objectName: "foldItems"
                anchors.horizontalCenter: parent.horizontalCenter
                y: -height / 2
                width: 132
                height: 96

                Surface {
                    anchors.centerIn: parent
                    width: parent.width
                    height: 66
                    radius: height / 2
                    look: push.pressed ? Theme.surface.raised.pressed() : Theme.surface.raised

                    Glyph {
                        anchors.centerIn: parent
                        width: 42
                        height: width
                        name: "chevron"
                        rotation: 90 + foot.turned
                    }
                }
            }
        }

        ItemsChooseCurrencyPanelAnimator {
            id: balances
            _canvasGroup: currencyGroup
        }
    }
}
