import QtQuick
import Platform
import Game

// A button with a caption. `kind` says what pressing it means: lamp leads on, glaze costs, porcelain belongs to the
// subscription, price and berry are paid offers at rest, raised is everything else. What destroys is raised and coral.
Button {
    id: button

    property string kind: "raised"
    property string text
    property string secondLine
    property string icon
    property bool iconAfter: false
    property string price
    property string priceIcon: "donut"
    property int priceSize: small ? 34 : 0
    property bool costs: price !== ""
    property bool strucken: false
    property bool small: false
    property bool busy: false
    property bool dangerous: false
    property bool answers: false // wants a thumb that has rested, as a price does
    property string takes // what a tap uses up that has no price
    property bool unlit: false // looks closed, but leads somewhere
    property bool down: pressed
    property alias pricePicture: saucer.picture

    readonly property bool isGift: price.startsWith("+")
    readonly property bool closed: unlit || (!busy && !(interactable && isLit))
    readonly property color ink: closed ? Theme.colour.dust : body.ink(dangerous ? Theme.colour.coral : Theme.colour[({
                lamp: "lampInk",
                glaze: "glazeInk",
                porcelain: "porcelainInk"
            })[kind] || "cream"])

    // As wide as its parts would like to be, not as they are: those give way to the button.
    readonly property var parts: [icon !== "" ? glyph.width : 0, Math.max(text !== "" ? caption.wanted : 0, secondLine !== "" ? second.implicitWidth : 0), costs ? priceTag.implicitWidth : 0].filter(width => width > 0)

    cost: takes !== "" ? takes : costs && !strucken && !isGift && price !== "0" ? (price || text) + priceIcon : ""
    meaning: dangerous ? Button.Danger : costs && !isGift ? Button.Offer : answers ? Button.Answer : Button.Step
    implicitWidth: parts.reduce((sum, width) => sum + width, 0) + Math.max(0, parts.length - 1) * contents.spacing + (small ? 72 : 108)
    implicitHeight: small ? Theme.size.buttonSmall : Theme.size.button

    PressBody {
        id: body
        pressed: button.down
        isLit: button.isLit

        Surface {
            readonly property var rest: Theme.surface[button.kind]

            anchors.fill: parent
            radius: height / 2
            look: button.closed ? Theme.surface.closed : button.down ? rest.pressed() : body.lit(rest)
        }

        Row {
            id: contents
            anchors.centerIn: parent
            spacing: button.small ? 14 : 20
            layoutDirection: button.iconAfter && !button.costs ? Qt.RightToLeft : Qt.LeftToRight // a price comes last
            opacity: button.busy ? 0 : 1

            Glyph {
                id: glyph
                visible: button.icon !== ""
                anchors.verticalCenter: parent.verticalCenter
                width: button.small ? 42 : 52
                height: width
                name: button.icon
                color: button.ink
            }

            Column {
                anchors.verticalCenter: parent.verticalCenter

                GameText {
                    id: caption

                    readonly property real wanted: Math.ceil(natural.implicitWidth) + 1
                    readonly property real room: button.width - (button.small ? 48 : 72) - (glyph.visible ? glyph.width + contents.spacing : 0) - (priceTag.visible ? priceTag.width + contents.spacing : 0)

                    anchors.horizontalCenter: parent.horizontalCenter
                    width: Math.min(wanted, Math.max(room, 0))
                    visible: button.text !== ""
                    text: button.text
                    look: Theme.type.button
                    size: button.small ? 34 : 0
                    color: button.ink
                    horizontalAlignment: Text.AlignHCenter
                    maximumLineCount: button.secondLine === "" ? 2 : 1
                    elide: Text.ElideRight

                    // Its own implicit width changes with the width that it gets.
                    GameText {
                        id: natural
                        visible: false
                        text: caption.text
                        look: caption.look
                        size: caption.size
                        wrapMode: Text.NoWrap
                    }
                }

                GameText {
                    id: second
                    anchors.horizontalCenter: parent.horizontalCenter
                    visible: button.secondLine !== ""
                    text: button.secondLine
                    look: Theme.type.caption
                    size: 26
                    color: button.ink
                    opacity: 0.8
                }
            }

            Row {
                id: priceTag
                visible: button.costs
                anchors.verticalCenter: parent.verticalCenter
                spacing: 12

                Rectangle {
                    visible: button.text !== "" && button.price !== ""
                    anchors.verticalCenter: parent.verticalCenter
                    width: 3
                    height: 44
                    color: button.ink
                    opacity: 0.35
                }

                GameText {
                    anchors.verticalCenter: parent.verticalCenter
                    visible: button.price !== ""
                    text: button.price
                    look: Theme.type.button
                    size: button.priceSize
                    color: button.ink

                    Strike {
                        visible: button.strucken
                    }
                }

                Saucer {
                    id: saucer
                    visible: !bare
                    anchors.verticalCenter: parent.verticalCenter
                    implicitWidth: button.small ? 60 : 78
                    icon: button.priceIcon
                }
            }
        }

        Waiting {
            anchors.centerIn: parent
            visible: button.busy
            width: button.height * 0.5
            color: button.ink
        }
    }
}
