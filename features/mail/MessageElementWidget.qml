import QtQuick
import Platform
import Game

MessageElementWidgetBehaviour {
    id: card

    readonly property real gap: 24 // to the next one
    readonly property real inset: looksRead ? 42 : 87
    property bool isLaidOut: false // only then does it slide

    // A line whose words are still on their way. It keeps its height when fewer come.
    component ComingText: GameText {
        id: line

        property int lines: 1
        property string words
        property real least: 0

        text: card.isThere ? words : Array(lines).fill("\u00a0").join("\n")
        height: Math.max(implicitHeight, least)
        maximumLineCount: lines
        elide: Text.ElideRight
        Component.onCompleted: least = card.isThere ? 0 : implicitHeight

        Column {
            y: 12
            spacing: parent.height / line.lines - 24

            Repeater {
                model: card.isThere ? 0 : line.lines

                Rectangle {
                    required property int index
                    width: line.width * (index > 0 ? 0.6 : 0.9)
                    height: 24
                    radius: 12
                    color: Theme.colour.night4
                }
            }
        }
    }

    objectName: "letter"
    width: parent ? parent.width : 0
    height: isDeleted ? 0 : head.height + (isOpen ? inside.height : 0) + gap
    opacity: isDeleted ? 0 : 1

    Timer {
        interval: 60
        running: true
        onTriggered: card.isLaidOut = true
    }

    Behavior on height {
        enabled: card.isLaidOut
        NumberAnimation {
            duration: Theme.motion.slide.ms
            easing.type: Theme.motion.slide.easing
        }
    }

    Behavior on opacity {
        NumberAnimation {
            duration: Theme.motion.fade.ms
        }
    }

    Surface {
        width: parent.width
        height: Math.max(0, parent.height - card.gap)
        radius: Theme.radius.card
        look: card.looksRead ? Theme.surface.closed : Theme.surface.panel
    }

    Item {
        width: parent.width
        height: Math.max(0, parent.height - card.gap)
        clip: inside.active

        Button {
            id: head
            objectName: "expand"
            width: parent.width
            height: card.isOpen ? title.y + title.height + 18 : preview.y + preview.height + 33
            interactable: card.isThere && !card.isOpen
            opacity: pressed ? 0.7 : 1
            onClicked: card.expand()

            Ring {
                visible: !card.looksRead
                x: 36
                y: 50
                width: 28
                height: width
                thickness: 0.3
                color: Theme.colour.lamp
            }

            ComingText {
                id: title
                x: card.inset
                y: 30
                width: date.x - x - 24
                words: card.title
                look: Theme.type.heading
                size: 42
                color: card.looksRead ? Theme.colour.milk : Theme.colour.cream
                maximumLineCount: card.isOpen ? 3 : 1
            }

            GameText {
                id: date
                anchors.right: parent.right
                anchors.rightMargin: 42
                y: 43
                text: card.date
                size: 28
                color: Theme.colour.dust
            }

            ComingText {
                id: preview
                visible: !card.isOpen
                x: card.inset
                y: title.y + title.height + 3
                width: parent.width - x - 42
                words: card.preview
                lines: 2
                color: card.looksRead ? Theme.colour.dust : Theme.colour.milk
            }
        }

        Loader {
            id: inside
            enabled: card.isOpen
            active: card.isOpen || card.height > head.height + card.gap
            y: head.height
            width: parent.width

            sourceComponent: Column {
                spacing: 24
                bottomPadding: 30

                LinkedText {
                    objectName: "body"
                    x: 42
                    width: parent.width - 2 * x
                    text: card.text
                    look: Theme.type.read
                    size: 42
                    linkColor: Theme.colour.lamp
                    onLinkActivated: link => card.openLink(link)
                }

                RoundedArt {
                    visible: card.hasPicture
                    x: 18
                    width: parent.width - 2 * x
                    height: width * (art.implicitWidth > 0 ? art.implicitHeight / art.implicitWidth : 9 / 16)

                    Rectangle {
                        anchors.fill: parent
                        color: Theme.colour.night1
                    }

                    Glyph {
                        visible: art.implicitWidth === 0
                        anchors.centerIn: parent
                        width: 96
                        height: width
                        name: "mail"
                        color: Theme.colour.night4
                    }

                    ComingPicture {
                        id: art
                        anchors.fill: parent
                        image: card.picture
                    }
                }

                Item {
                    width: parent.width
                    height: 96

                    GameButton {
                        objectName: "delete"
                        x: 36
                        small: true
                        meaning: Button.Danger
                        text: Localisation.text("Mail.Delete")
                        onClicked: card.deleteLetter()
                    }

                    RoundButton {
                        objectName: "collapse"
                        anchors.right: parent.right
                        anchors.rightMargin: 36
                        icon: "chevron"
                        iconRotation: -90
                        onClicked: card.collapse()
                    }
                }
            }
        }
    }
}
