import QtQuick
import Platform
import Game

LoginScreenBehaviour {
    id: screen

    readonly property bool wide: Theme.isWide(width, height)
    // In a low window the greeting stands on the picture's lamps: 1 where it covers them. The dark goes up with it.
    readonly property real lift: Math.max(0, Math.min(1, 3 - words.y / height / 0.15))

    anchors.fill: parent
    _canvasGroup: group
    _authPopup: popup
    _authPopupText: popupText
    _anotherButton: another
    _backButton: back
    _guestButton: guest
    _vkButton: vk
    _tgButton: telegram
    _googleButton: google

    Ground {
        anchors.fill: parent
    }

    WholeWindow {
        // The picture's lamp stays a little left of the middle and above the greeting, however wide the window is.
        ComingPicture {
            id: street

            readonly property real fill: Math.max(parent.width / 1440, parent.height / 1920)

            width: 1440 * fill
            height: 1920 * fill
            x: Math.max(parent.width - width, Math.min(0, parent.width * 0.457 - width * 0.59))
            y: Math.max(parent.height - height, Math.min(0, parent.height * 0.3 - height * 0.3))
            image: screen.art
            fillMode: Picture.Crop
            fitsWindow: true
        }

        Rectangle {
            anchors.fill: parent
            gradient: Gradient {
                GradientStop {
                    position: 0
                    color: Theme.faded(Theme.colour.night0, 0.58)
                }
                GradientStop {
                    position: 0.31 - 0.17 * screen.lift
                    color: Theme.faded(Theme.colour.night0, 0.2 * screen.lift)
                }
                GradientStop {
                    position: 0.36 - 0.17 * screen.lift
                    color: Theme.faded(Theme.colour.night0, 0.04 + 0.3 * screen.lift)
                }
                GradientStop {
                    position: (screen.wide ? 0.54 : 0.68) - 0.29 * screen.lift
                    color: Theme.faded(Theme.colour.night0, 0.84)
                }
                GradientStop {
                    position: 1
                    color: Theme.colour.night0
                }
            }
        }
    }

    CanvasGroup {
        id: group
        anchors.horizontalCenter: parent.horizontalCenter
        width: Theme.frame.maxContent
        height: parent.height

        // The emblem's own light, over the moon of the picture.
        Glyph {
            name: "lamp_glow"
            anchors.centerIn: emblem
            width: 960
            height: 960
        }

        // In a low window it gives way to the words.
        Glyph {
            id: emblem
            name: "emblem"
            anchors.horizontalCenter: parent.horizontalCenter
            y: Math.min(204, words.y - Theme.space.l - height)
            width: Math.max(0, Math.min(252, words.y - Theme.space.l - Theme.frame.safeTop))
            height: width
        }

        Column {
            id: words
            anchors.horizontalCenter: parent.horizontalCenter
            anchors.bottom: parent.bottom
            anchors.bottomMargin: 96
            width: 936
            spacing: 24

            GameText {
                width: screen.wide ? Math.min(1400, screen.width - 2 * Theme.frame.margin) : parent.width
                x: (parent.width - width) / 2
                text: Localisation.text("Login.Greeting")
                look: Theme.type.display
                size: 96
                horizontalAlignment: Text.AlignHCenter
            }

            GameText {
                anchors.horizontalCenter: parent.horizontalCenter
                width: 720
                bottomPadding: 42
                text: Localisation.text(screen.isLost ? "Login.Lost" : screen.hasMovedIn ? "ProgressTransfer.Success" : !screen.isExpected ? "Login.Promise" : screen.isAnotherWanted ? "Login.AnotherLater" : "Login.Expected")
                size: 36
                color: Theme.colour.milk
                horizontalAlignment: Text.AlignHCenter
            }

            Waiting {
                anchors.horizontalCenter: parent.horizontalCenter
                visible: screen.isExpected
            }

            FootLink {
                id: another
                objectName: "another"
                anchors.horizontalCenter: parent.horizontalCenter
                visible: screen.isExpected
                text: Localisation.text("Login.Another")
            }

            Column {
                width: parent.width
                visible: !screen.isExpected
                spacing: parent.spacing

                Row {
                    anchors.horizontalCenter: parent.horizontalCenter
                    spacing: 24

                    GameButton {
                        id: vk
                        objectName: "vk"
                        width: 456
                        icon: "vk"
                        text: Localisation.text("Login.VK")
                    }

                    GameButton {
                        id: telegram
                        objectName: "telegram"
                        width: 456
                        icon: "telegram"
                        text: Localisation.text("Login.Telegram")
                    }
                }

                GameButton {
                    id: google
                    objectName: "google"
                    width: parent.width
                    icon: "google"
                    text: "Google Play"
                }

                GameButton {
                    id: guest
                    objectName: "guest"
                    width: parent.width
                    implicitHeight: back.visible ? Theme.size.button : back.implicitHeight
                    kind: back.visible ? "raised" : "lamp"
                    icon: "guest"
                    text: Localisation.text(screen.isGuestBack ? "Login.BackToProfile" : "Login.Guest")
                }

                GameButton {
                    id: back
                    objectName: "back"
                    BackKey.presses: true
                    width: parent.width
                    implicitHeight: 144
                    kind: "lamp"
                    icon: "profile"
                    text: Localisation.text("Login.BackToProfile")
                }

                LinkedText {
                    objectName: "terms"
                    width: parent.width
                    topPadding: 24
                    text: Localisation.text("Login.Terms")
                    size: 32
                    color: Theme.colour.milk
                    linkColor: Theme.colour.cream
                    horizontalAlignment: Text.AlignHCenter
                    onLinkActivated: link => screen.open(link)
                }
            }
        }
    }

    CanvasGroup {
        id: popup
        anchors.fill: parent

        Veil {
            anchors.fill: parent
        }

        Panel {
            anchors.centerIn: parent
            width: 840
            height: told.height + 144
            radius: Theme.radius.popup

            Column {
                id: told
                anchors.centerIn: parent
                width: parent.width - 120
                spacing: 48

                Waiting {
                    anchors.horizontalCenter: parent.horizontalCenter
                    visible: screen.isWaiting
                }

                GameText {
                    id: popupText
                    width: parent.width
                    look: Theme.type.label
                    horizontalAlignment: Text.AlignHCenter
                }

                GameText {
                    visible: screen.isServerSlow
                    width: parent.width
                    text: Localisation.text("Loading.Slow")
                    look: Theme.type.read
                    italic: true
                    color: Theme.colour.milk
                    horizontalAlignment: Text.AlignHCenter
                }
            }
        }
    }
}
