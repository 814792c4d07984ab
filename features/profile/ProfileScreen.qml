import QtQuick
import Platform
import Game

ProfileScreenBehaviour {
    id: screen

    objectName: "ProfileScreen"
    anchors.fill: parent
    name: UIScreen.Profile
    _simpleLoadingScreen: waiting
    _infoPopupParent: notices

    // A button with a picture, which leads to another page.
    component Tile: Button {
        id: tile

        property string title
        property string hint
        default property alias art: art.contents

        width: 480
        height: 396

        PressBody {
            pressed: tile.pressed

            Panel {
                anchors.fill: parent
            }

            RoundedArt {
                id: art
                anchors.fill: parent
                radius: Theme.radius.card
            }

            GameText {
                x: 36
                y: 285
                width: parent.width - x - 84
                text: tile.title
                look: Theme.type.label
                size: 36
                wrapMode: Text.NoWrap
                elide: Text.ElideRight
            }

            GameText {
                x: 36
                y: 333
                width: parent.width - x - 84
                text: tile.hint
                size: 28
                color: Theme.colour.milk
                wrapMode: Text.NoWrap
                elide: Text.ElideRight
            }

            Glyph {
                anchors.right: parent.right
                anchors.rightMargin: 34
                y: 312
                width: 36
                height: width
                name: "chevron"
            }
        }
    }

    CanvasGroup {
        anchors.fill: parent
        covers: true

        Ground {
            anchors.fill: parent
            reach: Qt.size(700, 800)
        }

        Flickable {
            anchors {
                top: header.bottom
                bottom: parent.bottom
                horizontalCenter: parent.horizontalCenter
            }
            width: Theme.frame.maxContent
            contentHeight: rows.height + 222 + Theme.space.s
            boundsBehavior: Flickable.StopAtBounds
            clip: true

            Column {
                id: rows
                x: Theme.frame.margin
                width: parent.width - 2 * x
                topPadding: 9
                spacing: 24

                Surface {
                    anchors.horizontalCenter: parent.horizontalCenter
                    width: 228
                    height: width
                    radius: width / 2
                    look: Theme.surface.porcelain

                    Glyph {
                        anchors.centerIn: parent
                        width: 132
                        height: width
                        name: "profile"
                        color: "#6B4A40"
                    }
                }

                Button {
                    id: number
                    objectName: "uid"
                    anchors.horizontalCenter: parent.horizontalCenter
                    width: words.width + 72
                    height: 96
                    onClicked: screen.copyUid()

                    PressBody {
                        pressed: number.pressed

                        Surface {
                            anchors.fill: parent
                            radius: height / 2
                            look: Theme.surface.sunk
                        }

                        Row {
                            id: words
                            anchors.centerIn: parent
                            spacing: 18

                            GameText {
                                anchors.verticalCenter: parent.verticalCenter
                                text: Localisation.text("Settings.Uid")
                                color: Theme.colour.milk
                            }

                            GameText {
                                anchors.verticalCenter: parent.verticalCenter
                                text: screen.uid
                                look: Theme.type.figure
                                size: 34
                            }

                            Glyph {
                                anchors.verticalCenter: parent.verticalCenter
                                width: 42
                                height: width
                                name: "copy"
                                color: Theme.colour.lamp
                            }
                        }
                    }
                }

                Button {
                    id: subscription
                    objectName: "subscription"
                    visible: screen.hasSubscription
                    width: parent.width
                    height: 144
                    onClicked: screen.openSubscription()

                    PressBody {
                        pressed: subscription.pressed

                        Surface {
                            anchors.fill: parent
                            radius: Theme.radius.card
                            look: Theme.surface.porcelain
                        }

                        Glyph {
                            id: crown
                            x: 42
                            anchors.verticalCenter: parent.verticalCenter
                            width: 72
                            height: width
                            color: Theme.colour.porcelainInk
                        }
                        IconInstaller {
                            _image: crown
                            _iconType: "Subscription"
                        }

                        Column {
                            x: 147
                            anchors.verticalCenter: parent.verticalCenter
                            width: parent.width - x - 90

                            GameText {
                                text: Localisation.text("Profile.Subscription")
                                look: Theme.type.label
                                size: 36
                                color: Theme.colour.porcelainInk
                            }

                            GameText {
                                width: parent.width
                                text: Localisation.text(screen.isSubscribed ? "Profile.Subscription.Active" : screen.canSubscribe ? "Profile.Subscription.None" : "Profile.Subscription.About")
                                size: 29
                                color: "#6B4A40"
                                wrapMode: Text.NoWrap
                                elide: Text.ElideRight
                            }
                        }

                        Glyph {
                            anchors {
                                right: parent.right
                                rightMargin: 34
                                verticalCenter: parent.verticalCenter
                            }
                            width: 36
                            height: width
                            name: "chevron"
                            color: Theme.colour.porcelainInk
                        }
                    }
                }

                Row {
                    visible: screen.hasGallery || screen.hasDailyReward
                    spacing: 24

                    Tile {
                        objectName: "gallery"
                        visible: screen.hasGallery
                        title: Localisation.text("Profile.Outfits")
                        hint: Localisation.text("Profile.Outfits.Hint")
                        onClicked: screen.openGallery()

                        Picture {
                            width: parent.width
                            height: 380
                            image: screen.galleryArt
                        }
                    }

                    Tile {
                        objectName: "dailyReward"
                        visible: screen.hasDailyReward
                        title: Localisation.text("Profile.DailyGifts")
                        hint: Localisation.text("Profile.DailyGifts.Hint")
                        onClicked: screen.openDailyReward()

                        Repeater {
                            model: ["coffee", "donut", "star"]

                            Saucer {
                                required property int index
                                required property string modelData
                                readonly property bool isFirst: index === 1

                                z: isFirst ? 1 : 0
                                implicitWidth: isFirst ? 180 : 132
                                x: 240 - width / 2 + (index - 1) * 132
                                y: (isFirst ? 150 : 174) - height / 2
                                icon: modelData
                            }
                        }
                    }
                }

                Panel {
                    visible: screen.canRestore
                    width: parent.width
                    height: restore.height

                    ListRow {
                        id: restore
                        objectName: "restore"
                        width: parent.width
                        implicitHeight: 120
                        icon: "restart"
                        text: Localisation.text("Profile.Restore")
                        last: true
                        onClicked: screen.restore()
                    }
                }

                PromoCode {
                    width: parent.width
                }
            }
        }

        ScreenHeader {
            id: header
            anchors.horizontalCenter: parent.horizontalCenter
            wayOutIcon: "close"
            title: Localisation.text("Menu.Profile")
            onClosed: screen.leave()
        }

        ControlScreen {
            name: UIScreen.Profile
            isShowTopBar: false
        }

        Item {
            id: notices
            anchors.horizontalCenter: parent.horizontalCenter
            width: Theme.frame.maxContent
            height: parent.height
        }

        SimpleLoadingScreen {
            id: waiting
        }
    }
}
