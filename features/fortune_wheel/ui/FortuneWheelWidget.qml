import QtQuick
import Platform
import Game

FortuneWheelWidgetBehaviour {
    id: wheel

    readonly property real column: Math.max(0, (width - Theme.frame.maxContent) / 2) + Theme.frame.margin
    readonly property real pixelsPerUnit: Window.height > 0 ? Theme.pixelsPerUnit(wheel) : 1
    readonly property bool low: height < 1700
    readonly property bool hasPerson: preview.shown || (reward.shown && reward.hasPerson)

    objectName: "FortuneWheelWidget"
    anchors.fill: parent
    _wheelAnimator: animator
    _rageView: bar
    _rewardWidget: reward
    _outfitWidget: preview.outfits

    NoGreetings {}

    FortuneWheelAnimator {
        id: animator
    }

    CanvasGroup {
        anchors.fill: parent
        covers: true

        Ground {
            objectName: "wheelGround"
            anchors.fill: parent
        }

        Picture {
            anchors.horizontalCenter: parent.horizontalCenter
            image: wheel.characters
            opacity: implicitWidth > 0 ? 1 : 0
            layer.enabled: wheel.width > implicitWidth && GraphicsInfo.api !== GraphicsInfo.Software
            layer.smooth: true
            layer.effect: ShaderEffect {
                fragmentShader: "qrc:/shaders/sides.frag.qsb"
            }

            Behavior on opacity {
                NumberAnimation {
                    duration: Theme.motion.screenIn.ms
                }
            }
        }

        // The wheel's place: what is left between the header and the rows.
        Item {
            id: place

            readonly property real from: 234
            readonly property real room: (bar.visible ? bar.y : row.visible ? row.y : buttons.y) - from - (wheel.low ? 30 : 42)

            anchors.horizontalCenter: parent.horizontalCenter
            y: from + room / 2
            scale: Math.min(disc.width, room) / disc.width

            FortuneWheelDisc {
                id: disc
                anchors.centerIn: parent
                sectors: wheel.sectors
                outfitsWon: wheel.allWon
                angle: animator.angle
                pixelsPerUnit: wheel.pixelsPerUnit * place.scale
            }
        }

        FortuneRageBarView {
            id: bar
            visible: wheel.hasRageBar
            enabled: wheel.controls.info
            anchors.horizontalCenter: parent.horizontalCenter
            y: row.y - height - (wheel.low ? 24 : 33)
            low: wheel.low
            _popupParent: popups
        }

        Button {
            id: row
            objectName: "outfitsLeft"
            visible: wheel.allWon || wheel.outfitsLeft > 0
            anchors.horizontalCenter: parent.horizontalCenter
            y: buttons.y - height - (wheel.low ? 27 : 42)
            width: bar.width
            height: wheel.low ? 99 : 120
            interactable: !wheel.allWon
            enabled: wheel.controls.info
            onClicked: {
                wheel.OpenOutfitWidget();
                preview.shown = true;
            }

            PressBody {
                pressed: row.pressed

                Surface {
                    anchors.fill: parent
                    radius: height / 2
                    look: wheel.allWon ? Theme.surface.closed : row.pressed ? Theme.surface.raised.pressed() : Theme.surface.raised
                }

                Row {
                    anchors.centerIn: parent
                    spacing: 20

                    Glyph {
                        width: 52
                        height: width
                        name: wheel.allWon ? "check" : "wardrobe"
                        color: caption.color
                    }

                    GameText {
                        id: caption
                        anchors.verticalCenter: parent.verticalCenter
                        text: wheel.allWon ? Localisation.text("FortuneWheel.AllWon") : Localisation.text("FortuneWheel.OutfitsLeft", wheel.outfitsLeft)
                        look: Theme.type.button
                        color: wheel.allWon ? Theme.colour.dust : Theme.colour.cream
                        wrapMode: Text.NoWrap
                    }

                    Glyph {
                        visible: !wheel.allWon
                        width: 52
                        height: width
                        name: "chevron"
                        color: caption.color
                    }
                }
            }
        }

        Row {
            id: buttons
            anchors.horizontalCenter: parent.horizontalCenter
            y: parent.height - height - (wheel.low ? 66 : 96)
            height: wheel.low ? 132 : 150
            spacing: 24
            enabled: !wheel.controls.locked

            component SpinButton: GameButton {
                property int spins: 1
                property int donuts: 0

                height: parent.height
                busy: wheel.controls.busy === spins
                interactable: wheel.controls.busy === 0
                kind: "glaze"
                costs: true
                cost: donuts || ""
                text: Localisation.text("FortuneWheel.SpinXTimes", spins, donuts)
            }

            SpinButton {
                objectName: "spinOnce"
                visible: wheel.controls.spinOnce && !wheel.controls.free
                width: wheel.controls.spin5Times ? (bar.width - buttons.spacing) / 2 : bar.width
                donuts: wheel.controls.priceOne
                onClicked: wheel.SpinOnce()
            }

            SpinButton {
                objectName: "spinFive"
                visible: wheel.controls.spin5Times
                width: (bar.width - buttons.spacing) / 2
                spins: 5
                donuts: wheel.controls.priceFive
                onClicked: wheel.SpinFive()
            }

            GameButton {
                objectName: "spinFree"
                visible: wheel.controls.spinOnce && wheel.controls.free
                width: bar.width
                height: parent.height
                kind: "lamp"
                busy: wheel.controls.busy === 1
                interactable: wheel.controls.busy === 0
                text: Localisation.text("FortuneWheel.SpinFree")
                onClicked: wheel.SpinOnce()
            }
        }

        // Darkens all but what was won. While a person in an outfit is shown, the whole wheel is dark.
        Ground {
            z: wheel.hasPerson ? 1 : 0
            anchors.fill: parent
            upper: wheel.hasPerson ? middle : Theme.colour.veil
            middle: Theme.faded(Theme.colour.night0, 0.9)
            lower: Theme.faded(Theme.colour.night0, 0.96)
            light: 0.5
            lampY: place.y
            reach: Qt.size(640, 640)
            visible: opacity > 0
            opacity: animator.light > 0 || reward.shown || preview.shown ? 1 : 0

            Behavior on opacity {
                NumberAnimation {
                    duration: 300
                }
            }
        }

        Item {
            anchors.centerIn: place
            scale: place.scale

            Item {
                rotation: animator.angle
                visible: animator.light > 0

                Repeater {
                    model: wheel.sectors

                    FortuneWheelSector {
                        required index
                        required property var modelData
                        // While gifts are handed over, only the sector under the pointer stays lit, and only for its
                        // own gift.
                        readonly property bool isLeft: !reward.shown || (index === animator.won[0] && icon === reward.icon && count === reward.amount)

                        x: -width / 2
                        y: -height
                        visible: animator.won.includes(index)
                        opacity: isLeft ? animator.light : 0
                        growth: animator.growth
                        icon: modelData.icon
                        count: modelData.count
                        lit: true

                        Behavior on opacity {
                            enabled: reward.shown
                            NumberAnimation {
                                duration: Theme.motion.fade.ms
                            }
                        }
                    }
                }
            }

            Glyph {
                x: -width / 2
                y: -disc.height / 2 - 32
                width: 108
                height: 126
                name: "pointer"
            }
        }

        RoundButton {
            objectName: "leaveWheel"
            BackKey.presses: true
            visible: wheel.controls.exit
            x: wheel.column
            y: 78
            icon: "close"
            onClicked: wheel.Exit()
        }

        GameText {
            z: 2
            visible: !preview.shown
            anchors.horizontalCenter: parent.horizontalCenter
            y: 126 - height / 2
            width: balance.visible ? 2 * (balance.x - 24) - parent.width : bar.width
            horizontalAlignment: Text.AlignHCenter
            text: Localisation.text(!reward.shown ? "FortuneWheel.Header" : reward.hasChoice ? "FortuneWheel.ChooseOne" : "FortuneWheel.Gift")
            look: Theme.type.title
            wrapMode: Text.NoWrap
            fontSizeMode: Text.HorizontalFit
        }

        Counter {
            id: balance
            objectName: "donuts"
            visible: !wheel.hasPerson
            x: parent.width - wheel.column - width
            y: 84
            amount: wheel.donuts
            leadsToStore: wheel.controls.addMore && !reward.shown
            interactable: leadsToStore
            onClicked: wheel.OpenStore()
        }

        FortuneRewardWidget {
            id: reward
            z: 2
            hub: place.y
            discScale: place.scale
        }

        FortuneOutfitWidget {
            id: preview
            z: 2
        }
    }

    Item {
        id: popups
        anchors.fill: parent
    }
}
