import QtQuick
import Platform
import Game

// An answer of the player's. `kind` says what it takes: choice nothing, berry currency, stat some of the hero's
// character. Paid before, it shows 0; a free offer of the day strikes the price through; the one that takes itself has
// a clock. Chips put inside stand below the text.
Button {
    id: choice

    property string kind: "choice"
    property var surface: Theme.surface[kind]
    property string text
    property string price
    property string priceIcon: "donut"
    property bool strucken: false
    property bool takesItself: false
    property int textSize: 42
    property real radius: 36
    property alias pricePicture: saucer.picture
    readonly property alias textWidth: column.width
    readonly property bool closed: !interactable || !isLit
    readonly property color ink: closed ? Theme.colour.dust : body.ink(Theme.colour.cream)
    readonly property bool turnsPages: true
    default property alias hints: hints.data

    meaning: Button.Answer
    cost: strucken || price === "0" ? "" : price && price + priceIcon
    implicitWidth: Theme.frame.maxContent - 2 * Theme.frame.margin
    implicitHeight: Math.max(123, column.height + 60)

    PressBody {
        id: body
        pressed: choice.pressed
        isLit: choice.isLit

        Surface {
            readonly property var rest: choice.takesItself ? choice.surface.edged(Theme.colour.lamp, Theme.faded(Theme.colour.lamp, 0.4)) : choice.surface

            anchors.fill: parent
            radius: choice.radius
            look: choice.closed ? Theme.surface.closed : choice.pressed ? rest.pressed() : body.lit(rest)
        }

        Column {
            id: column
            anchors {
                left: parent.left
                leftMargin: 48
                right: side.left
                rightMargin: 24
                verticalCenter: parent.verticalCenter
            }
            spacing: 12

            GameText {
                visible: text !== ""
                width: parent.width
                text: choice.text
                wrapMode: GameText.Wrap
                look: Theme.type.choice
                size: choice.textSize
                color: choice.ink
            }

            Row {
                id: hints
                visible: children.length > 0
                spacing: 12
            }
        }

        Item {
            id: side
            anchors {
                right: parent.right
                rightMargin: 24
                verticalCenter: parent.verticalCenter
            }
            width: choice.price !== "" ? pill.width : choice.takesItself ? 66 : 0
            height: 72

            Glyph {
                visible: choice.takesItself && choice.price === ""
                anchors.centerIn: parent
                width: 54
                height: width
                name: "clock"
                color: Theme.colour.lamp
            }

            Surface {
                id: pill
                visible: choice.price !== ""
                width: 27 + figure.width + (saucer.bare ? 27 : 18 + saucer.width + 12)
                height: parent.height
                radius: height / 2
                look: choice.closed ? Theme.surface.closed : body.lit(choice.kind === "stat" ? Theme.surface.teal : Theme.surface.glaze.flat())

                GameText {
                    id: figure
                    x: 27
                    anchors.verticalCenter: parent.verticalCenter
                    text: choice.price
                    look: Theme.type.figure
                    color: choice.ink

                    Strike {
                        visible: choice.strucken
                    }
                }

                Saucer {
                    id: saucer
                    visible: !bare
                    anchors {
                        right: parent.right
                        rightMargin: 12
                        verticalCenter: parent.verticalCenter
                    }
                    implicitWidth: 69
                    icon: choice.priceIcon
                }
            }
        }
    }
}
