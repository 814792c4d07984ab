import QtQuick
import Platform
import Game

// A balance: what it is on its saucer, how much, and a plus if it leads to the store. A countdown hangs below.
Button {
    id: counter

    property string icon: "donut"
    property real amount: 0
    property bool leadsToStore: false
    property bool counts: true // up or down to another amount; else it is there at once
    property string countdown
    readonly property alias plate: saucer

    // A band of light runs over it, when it has something to say.
    function highlight() {
        shine.restart();
    }

    implicitWidth: figure.x + figure.implicitWidth + (leadsToStore ? 13 + 44 + 14 : 36)
    implicitHeight: 84

    onAmountChanged: {
        figure.shown = amount;
        if (counting.enabled)
            nod.restart();
    }
    Component.onCompleted: {
        figure.shown = amount;
        counting.enabled = Qt.binding(() => counts);
    }

    Surface {
        id: pill
        anchors.verticalCenter: parent.verticalCenter
        width: parent.width
        height: Theme.size.counter
        radius: height / 2
        look: Theme.surface.sunk

        Item {
            anchors.fill: parent
            clip: true
            visible: shine.running

            Rectangle {
                id: band
                width: 72
                height: parent.height
                opacity: 0.35
                gradient: Gradient {
                    orientation: Gradient.Horizontal
                    GradientStop {
                        position: 0
                        color: "transparent"
                    }
                    GradientStop {
                        position: 0.5
                        color: Theme.colour.lampLight
                    }
                    GradientStop {
                        position: 1
                        color: "transparent"
                    }
                }
                NumberAnimation on x {
                    id: shine
                    running: false
                    from: -band.width
                    to: counter.width
                    duration: Theme.motion.shine.ms
                    easing.type: Theme.motion.shine.easing
                }
            }
        }
    }

    Saucer {
        id: saucer
        implicitWidth: 84
        icon: counter.icon

        SequentialAnimation {
            id: nod
            NumberAnimation {
                target: saucer
                property: "scale"
                to: 1.1
                duration: Theme.motion.press.ms
            }
            NumberAnimation {
                target: saucer
                property: "scale"
                to: 1
                duration: Theme.motion.release.ms
                easing.type: Theme.motion.release.easing
            }
        }
    }

    GameText {
        id: figure

        property real shown: 0

        x: 84 + 13
        anchors.verticalCenter: parent.verticalCenter
        text: Theme.figure(shown)
        look: Theme.type.figure

        Behavior on shown {
            id: counting
            enabled: false
            NumberAnimation {
                duration: Theme.motion.count.ms
                easing.type: Theme.motion.count.easing
            }
        }
    }

    Rectangle {
        visible: counter.leadsToStore
        anchors {
            right: parent.right
            rightMargin: 14
            verticalCenter: parent.verticalCenter
        }
        width: 44
        height: width
        radius: width / 2
        color: counter.pressed ? Theme.colour.night3 : Theme.colour.night4

        Glyph {
            anchors.centerIn: parent
            width: 26
            height: width
            name: "plus"
        }
    }

    Surface {
        visible: counter.countdown !== ""
        x: Math.min(78, parent.width + 12 - width)
        y: parent.height - 9
        width: time.implicitWidth + 30
        height: 33
        radius: height / 2
        look: Theme.surface.sunk

        GameText {
            id: time
            anchors.centerIn: parent
            text: counter.countdown
            look: Theme.type.caption
            size: 25
            color: Theme.colour.milk
        }
    }
}
