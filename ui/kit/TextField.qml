import QtQuick
import Platform
import Game

// What the player types, in one line or a few. `mistake` says what is wrong with it; it stands below in coral. Phones'
// keyboards keep a word apart until it is finished: `typed` has it, `text` and whatever limits that don't, and only
// `clear` removes it. So it is finished as soon as more can be seen than `keep` leaves.
Item {
    id: field

    property alias text: input.text
    readonly property string typed: input.displayText.trim()
    property alias input: input
    property string hint
    property string caption // stands above the text
    property string icon
    property string mistake
    property var keep: whole => whole.slice(0, input.maximumLength)
    property int lines: 1
    property real firstLine: 120
    property bool focused: input.activeFocus
    readonly property color edge: mistake !== "" ? Theme.colour.coral : Theme.colour.lamp

    signal accepted

    function clear() {
        input.clear();
    }
    // The word that the keyboard keeps apart belongs to the text from now on: it outlasts a field that is closed.
    function finish() {
        const whole = typed;
        clear();
        text = whole;
    }

    // What is closed is no longer typed into.
    onVisibleChanged: if (!visible)
        input.focus = false
    implicitWidth: Theme.frame.maxContent - 2 * Theme.frame.margin
    implicitHeight: box.height + (mistake !== "" ? explanation.height + 12 : 0)

    Surface {
        id: box
        width: parent.width
        height: field.firstLine + (field.lines - 1) * 45
        radius: Theme.radius.card
        look: field.mistake !== "" || field.focused ? Theme.surface.sunk.edged(field.edge, field.edge) : Theme.surface.sunk

        Glyph {
            id: glyph
            visible: field.icon !== ""
            x: 32
            anchors.verticalCenter: parent.verticalCenter
            width: 48
            height: width
            name: field.icon
            color: Theme.colour.milk
        }

        GameText {
            x: 36
            y: 21
            text: field.caption
            look: Theme.type.caption
            color: Theme.colour.milk
        }

        TextInput {
            id: input
            anchors {
                left: glyph.visible ? glyph.right : parent.left
                leftMargin: glyph.visible ? 18 : 36
                right: parent.right
                rightMargin: 36
                top: parent.top
                bottom: parent.bottom
                topMargin: field.lines > 1 ? 33 : field.caption !== "" ? 36 : 0
                // It shows whole lines only: of others, slices would be seen at its edges. When it scrolls, Qt lets the
                // last line end a pixel below the edge.
                bottomMargin: field.lines > 1 ? box.height - 32 - field.lines * Math.ceil(metrics.height) : 0
            }
            verticalAlignment: field.lines > 1 ? TextInput.AlignTop : TextInput.AlignVCenter
            wrapMode: field.lines > 1 ? TextInput.Wrap : TextInput.NoWrap
            clip: true
            color: Theme.colour.cream
            selectionColor: Theme.colour.lampDeep
            selectedTextColor: Theme.colour.lampInk
            font.family: Theme.type.label.family
            font.weight: Theme.type.label.weight
            font.pixelSize: 38
            onAccepted: field.accepted()
            onDisplayTextChanged: if (preeditText !== "" && field.keep.call(field, displayText) !== displayText)
                field.finish()

            FontMetrics {
                id: metrics
                font: input.font
            }

            cursorDelegate: Rectangle {
                width: 4
                color: Theme.colour.lamp
                visible: input.cursorVisible
            }

            GameText {
                anchors.fill: parent
                anchors.leftMargin: 7 // beside the cursor
                verticalAlignment: field.lines > 1 ? Text.AlignTop : Text.AlignVCenter
                visible: input.displayText === ""
                text: field.hint
                size: 38
                color: Theme.colour.dust
                elide: Text.ElideRight
                wrapMode: field.lines > 1 ? Text.WordWrap : Text.NoWrap
            }
        }
    }

    GameText {
        id: explanation
        visible: field.mistake !== ""
        anchors {
            top: box.bottom
            topMargin: 12
            left: box.left
            leftMargin: 36
            right: box.right
        }
        text: field.mistake
        look: Theme.type.caption
        color: Theme.colour.coral
    }
}
