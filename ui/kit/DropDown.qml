import QtQuick
import Platform
import Game

// One of several values, in a box that opens a list of them over `page`.
Button {
    id: box

    property string caption // stands above the value
    property var choices: []
    property int current: 0
    property Item page: parent
    property alias listWidth: list.panelWidth

    signal chosen(int index)

    implicitWidth: Theme.frame.maxContent - 2 * Theme.frame.margin
    implicitHeight: 120
    onClicked: list.open(box)
    onInteractableChanged: list.shown = false

    PressBody {
        pressed: box.pressed

        Surface {
            anchors.fill: parent
            radius: Theme.radius.card
            look: !box.interactable ? Theme.surface.closed : box.pressed ? Theme.surface.raised.pressed() : Theme.surface.raised
        }

        GameText {
            x: 36
            y: 21
            text: box.caption
            look: Theme.type.caption
            color: Theme.colour.milk
        }

        GameText {
            anchors {
                left: parent.left
                leftMargin: 36
                right: chevron.left
                rightMargin: 24
                verticalCenter: parent.verticalCenter
                verticalCenterOffset: box.caption !== "" ? 18 : 0
            }
            text: box.choices[box.current] || ""
            look: Theme.type.label
            size: 38
            color: box.interactable ? Theme.colour.cream : Theme.colour.dust
            wrapMode: Text.NoWrap
            elide: Text.ElideRight
        }

        Glyph {
            id: chevron
            anchors {
                right: parent.right
                rightMargin: 36
                verticalCenter: parent.verticalCenter
            }
            width: 42
            height: width
            rotation: list.shown ? -90 : 90
            name: "chevron"
            color: Theme.colour.milk
        }
    }

    ChoiceList {
        id: list
        parent: box.page
        choices: box.choices
        current: box.current
        onChosen: index => box.chosen(index)
    }
}
