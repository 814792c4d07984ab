import QtQuick
import Platform
import Game

LoadingScreenBehaviour {
    id: screen
    objectName: "LoadingScreen"

    readonly property bool hasBanner: art.implicitWidth > 0
    readonly property bool isTelling: isSlow || (isOffline && canLeave)

    anchors.fill: parent
    z: -1 // a popup that is open already stays in reach, and with it those that wait behind it
    _percentText: percent
    _statusText: status
    _operationStatus: operation
    _leaveButton: leave

    NoGreetings {}

    CanvasGroup {
        anchors.fill: parent
        covers: true

        Ground {
            anchors.fill: parent
            lampY: screen.hasBanner ? parent.height - 290 : 690
            reach: screen.hasBanner ? Qt.size(760, 290) : Qt.size(900, 720)
            light: screen.hasBanner ? 0.2 : 0.3
            upper: screen.hasBanner ? lower : "#3A222A"
            middle: screen.hasBanner ? lower : Theme.colour.night1
        }

        WholeWindow {
            WideArt {
                id: art
                width: parent.width
                height: parent.height - 570
                image: screen.banner
                artWidth: Theme.frame.width

                Fade {
                    visible: screen.hasBanner
                    anchors.fill: parent
                    anchors.bottomMargin: -2
                    from: 0.34
                }
            }
        }

        Picture {
            anchors.horizontalCenter: parent.horizontalCenter
            y: parent.height - 604 - height
            width: 936
            height: implicitWidth > 0 ? width * implicitHeight / implicitWidth : 0
            image: screen.bannerTitle
            fitsWindow: true
        }

        Glyph {
            visible: !screen.hasBanner
            anchors.horizontalCenter: parent.horizontalCenter
            y: parent.height * 0.29
            width: 252
            height: width
            name: "emblem"
        }

        Item {
            anchors {
                horizontalCenter: parent.horizontalCenter
                bottom: parent.bottom
            }
            width: Theme.frame.maxContent
            height: 530

            ProgressBar {
                id: bar
                x: 72
                y: 88
                width: parent.width - 2 * x
                height: 30
                value: screen.progress

                Behavior on value {
                    enabled: bar.value > 0
                    NumberAnimation {
                        duration: Theme.motion.fade.ms
                        easing.type: Theme.motion.fade.easing
                    }
                }

                Saucer {
                    anchors.verticalCenter: parent.verticalCenter
                    x: Math.min(bar.value, 1) * (bar.width - 12) - width / 2
                    implicitWidth: 88
                    icon: "donut"
                    iconRotation: bar.value * 720 + idle

                    // It goes on rolling while the server is slow; after a while only now and then, as other signs do.
                    property real idle: 0
                    SequentialAnimation on idle {
                        NumberAnimation {
                            from: 0
                            to: 360
                            duration: 4 * Theme.motion.spinner.ms
                            loops: 3
                        }
                        SequentialAnimation {
                            loops: Animation.Infinite

                            PauseAnimation {
                                duration: 10000
                            }
                            NumberAnimation {
                                from: 0
                                to: 360
                                duration: Theme.motion.spinner.ms
                                easing.type: Easing.InOutSine
                            }
                        }
                    }
                }
            }

            GameText {
                id: operation
                anchors {
                    left: bar.left
                    right: percent.left
                    rightMargin: 24
                    top: bar.bottom
                    topMargin: 46
                }
                color: Theme.colour.milk
                maximumLineCount: 2
                elide: Text.ElideRight
            }

            GameText {
                id: percent
                anchors {
                    right: bar.right
                    top: bar.bottom
                    topMargin: 47
                }
                look: Theme.type.figure
            }

            Column {
                visible: screen.isTelling
                anchors {
                    horizontalCenter: parent.horizontalCenter
                    bottom: parent.bottom
                    bottomMargin: 72
                }
                spacing: 28

                GameText {
                    anchors.horizontalCenter: parent.horizontalCenter
                    width: 744
                    horizontalAlignment: Text.AlignHCenter
                    look: Theme.type.read
                    size: 40
                    italic: true
                    color: Theme.colour.milk
                    text: !screen.isOffline
                        ? Localisation.text("Loading.Slow")
                        : Localisation.text("NetworkFailed.Header") + ". " + Localisation.text("NetworkErrorWidget.Description")
                }

                GameButton {
                    id: leave
                    visible: screen.canLeave
                    objectName: "leaveLoading"
                    BackKey.presses: true
                    anchors.horizontalCenter: parent.horizontalCenter
                    small: true
                    text: Localisation.text("Loading.Leave")
                }
            }

            GameText {
                id: status
                visible: !screen.isTelling
                anchors {
                    horizontalCenter: parent.horizontalCenter
                    bottom: parent.bottom
                    bottomMargin: 96
                }
                width: 744
                horizontalAlignment: Text.AlignHCenter
                look: Theme.type.read
                size: 40
                italic: true
                color: Theme.colour.milk
            }
        }
    }
}
