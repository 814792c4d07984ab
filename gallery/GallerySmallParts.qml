import QtQuick
import Platform
import Game
import Gallery

GallerySmallPartsBehaviour {
    id: parts
    anchors.fill: parent
    _blackout: blackout
    _sparks: sparks
    _bonus: bonus

    Veil {
        anchors.fill: parent
    }

    Sparks {
        id: sparks
        anchors.fill: chosen
        color: Theme.colour.lamp
    }

    Glyph {
        id: chosen
        anchors.horizontalCenter: parent.horizontalCenter
        y: 90
        width: 480
        height: width
        name: "donut"
    }

    Panel {
        id: plate
        anchors.centerIn: parent
        width: 888
        height: 480
        radius: Theme.radius.popup

        UIFramerateCounter {
            x: 48
            y: 36
        }

        GameText {
            id: smoothRate
            x: 144
            y: 48
            look: Theme.type.caption
            color: Theme.colour.mint
        }
        FPSCounter {
            fpsText: smoothRate
        }

        Glyph {
            id: wheel
            x: 120
            anchors.verticalCenter: parent.verticalCenter
            width: 240
            height: width
            name: "wheel"
            color: Theme.colour.milk

            BlinkView {
                _image: wheel
                _targetColor: Theme.colour.lamp
            }
        }

        Item {
            x: 528
            anchors.verticalCenter: parent.verticalCenter
            width: 240
            height: width

            Glyph {
                anchors.fill: parent
                name: "emblem"
            }

            ScreenBlackout {
                id: blackout
            }
        }

        CloseButton {
            anchors {
                right: parent.right
                top: parent.top
                margins: -18
            }
        }
    }

    Panel {
        anchors.horizontalCenter: parent.horizontalCenter
        y: plate.y + plate.height + 48
        width: plate.width
        height: 480
        radius: Theme.radius.popup

        TabGroup {
            id: places
            tabs: [planPlace, noticePlace]
            Component.onCompleted: SelectFirst()
        }
        Tab {
            id: planPlace
            tabId: "plan"
            _tabGroup: places
            _button: planButton
            _selected: planMark
            form: plan
        }
        Tab {
            id: noticePlace
            tabId: "notice"
            _tabGroup: places
            _button: noticeButton
            _selected: noticeMark
            form: notice
        }

        Row {
            x: 24
            y: 24
            spacing: 12

            TabButton {
                id: planButton
                width: 414
                icon: "crown"
                current: planMark.visible

                Item {
                    id: planMark
                }
            }
            TabButton {
                id: noticeButton
                objectName: "noticeTab"
                width: 414
                icon: "log"
                current: noticeMark.visible

                Item {
                    id: noticeMark
                }
            }
        }

        Item {
            id: plan
            width: parent.width
            height: parent.height

            Row {
                x: 96
                y: 252
                spacing: 24

                Glyph {
                    width: 72
                    height: width
                    name: "donut"
                }
                SubscriptionBonusView {
                    id: bonus
                    anchors.verticalCenter: parent.verticalCenter
                }
            }

            RoundButton {
                id: press
                x: 480
                y: 234
                icon: "wardrobe"
            }
            Glyph {
                id: tinted
                x: 648
                y: 234
                width: 108
                height: width
                name: "heart"
                color: Theme.colour.milk
            }
            UIClickTint {
                _button: press
                _childImages: [tinted]
                _tintColor: Theme.colour.berry
            }
            SetDirty {
                m_graphic: tinted
            }
        }

        Item {
            id: notice
            width: parent.width
            height: parent.height

            Behaviour {
                id: note
                x: 48
                y: 180

                Note {
                    icon: "heart"
                    text: Localisation.text("Auth.Hint1")
                }
            }

            RoundButton {
                id: hide
                x: 672
                y: 336
                icon: "close"
            }
            HidePopupButton {
                _buttons: [hide]
                _popup: note
            }

            GameButton {
                id: pass
                x: 48
                y: 342
                width: 576
                text: Localisation.text("Button.Close")
            }
            PassClickButton {
                _button: pass
                _passClickButton: hide
            }
        }
    }
}
