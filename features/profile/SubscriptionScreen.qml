import QtQuick
import Platform
import Game

SubscriptionScreenBehaviour {
    id: screen

    objectName: "SubscriptionScreen"
    anchors.fill: parent

    component DateTile: Panel {
        id: tile

        property string icon
        property string title
        property string date

        width: 480
        height: 108
        radius: Theme.radius.tile

        Glyph {
            x: 30
            anchors.verticalCenter: parent.verticalCenter
            width: 54
            height: width
            name: tile.icon
            color: Theme.colour.milk
        }

        Column {
            x: 108
            anchors.verticalCenter: parent.verticalCenter

            GameText {
                width: tile.width - 132
                text: tile.title
                size: 28
                color: Theme.colour.milk
                wrapMode: Text.NoWrap
                elide: Text.ElideRight
            }

            GameText {
                text: tile.date
                look: Theme.type.label
            }
        }
    }

    CanvasGroup {
        anchors.fill: parent
        covers: true

        Ground {
            anchors.fill: parent
        }

        Flickable {
            anchors {
                top: header.bottom
                bottom: foot.top
                horizontalCenter: parent.horizontalCenter
            }
            width: Theme.frame.maxContent
            contentHeight: rows.height + Theme.space.s
            boundsBehavior: Flickable.StopAtBounds
            clip: true

            Column {
                id: rows
                x: Theme.frame.margin
                width: parent.width - 2 * x
                topPadding: 6
                spacing: 48

                Row {
                    visible: screen.startDate !== ""
                    spacing: 24

                    DateTile {
                        icon: "crown"
                        title: Localisation.text("ProfileScreen.Subscription.StartDate")
                        date: screen.startDate
                    }

                    DateTile {
                        icon: "clock"
                        title: Localisation.text(!screen.isActive ? "ProfileScreen.Subscription.EndedDate" : screen.isEnding ? "ProfileScreen.Subscription.EndDate" : "ProfileScreen.Subscription.DebitDate")
                        date: screen.debitDate
                    }
                }

                Column {
                    width: parent.width
                    spacing: 18

                    GameText {
                        text: Localisation.text(screen.isActive ? "ProfileScreen.Advantages.HeaderActive" : "ProfileScreen.Advantages.HeaderInactive")
                        look: Theme.type.heading
                    }

                    Panel {
                        width: parent.width
                        height: advantages.height

                        Column {
                            id: advantages
                            width: parent.width

                            Repeater {
                                model: screen.advantages

                                Item {
                                    id: advantage

                                    required property int index
                                    required property string modelData

                                    width: advantages.width
                                    height: Math.max(123, words.height + 42)

                                    Glyph {
                                        x: 36
                                        anchors.verticalCenter: parent.verticalCenter
                                        width: 48
                                        height: width
                                        name: "check"
                                        color: Theme.colour.mint
                                    }

                                    GameText {
                                        id: words
                                        x: 114
                                        anchors.verticalCenter: parent.verticalCenter
                                        width: parent.width - x - 36
                                        text: Localisation.text(advantage.modelData)
                                        look: Theme.type.label
                                    }

                                    Rectangle {
                                        visible: advantage.index > 0
                                        x: 114
                                        width: parent.width - x
                                        height: 2
                                        color: Theme.faded(Theme.colour.cream, 0.08)
                                    }
                                }
                            }
                        }
                    }
                }

                SubscriptionPlans {
                    visible: screen.hasPlans
                    width: parent.width
                }
            }
        }

        Column {
            id: foot
            anchors {
                horizontalCenter: parent.horizontalCenter
                bottom: parent.bottom
                bottomMargin: 72
            }
            topPadding: 24
            spacing: 36

            GameText {
                visible: screen.hasPlans
                anchors.horizontalCenter: parent.horizontalCenter
                text: Localisation.text("ProfileScreen.Subscription.CancelAnytime")
                color: Theme.colour.milk
            }

            GameButton {
                objectName: "subscribe"
                visible: screen.hasPlans && screen.hasStore
                width: 984
                implicitHeight: 150
                kind: "glaze"
                icon: "store"
                iconAfter: true
                text: Localisation.text("ProfileScreen.Subscription.Store")
                onClicked: screen.openStore()
            }

            UnsubscribeManager {
                _loadingScreen: waiting
                onChanged: screen.changed()
            }
        }

        ScreenHeader {
            id: header
            anchors.horizontalCenter: parent.horizontalCenter
            title: Localisation.text(screen.isActive ? "ProfileScreen.Subscription.StatusActive" : "ProfileScreen.Subscription.StatusInactive")
            onClosed: screen.Close()
        }

        SimpleLoadingScreen {
            id: waiting
        }
    }
}
