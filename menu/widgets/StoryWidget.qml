import QtQuick
import Platform
import Game

StoryWidgetBehaviour {
    id: widget

    objectName: "StoryWidget"
    width: isShortView ? 480 : 984
    height: isShortView ? 780 : 900

    Surface {
        anchors.fill: parent
        radius: Theme.radius.card
        look: widget.isHighlighted ? Theme.surface.panel.edged(Theme.colour.lamp, Theme.faded(Theme.colour.lamp, 0.4)) : Theme.surface.panel
    }

    Item {
        id: art
        width: parent.width
        height: widget.isShortView ? 480 : 540

        Repeater {
            model: widget.story ? [widget.story] : []

            StoryArt {
                required property var modelData

                anchors.fill: parent
                radius: Theme.radius.card
                banner: modelData.banner
                title: modelData.title
            }
        }
    }

    Chip {
        visible: widget.isNew
        x: parent.width - width - 24
        y: 24
        marked: true
        text: Localisation.text("Store.SectionNew")
    }

    Column {
        anchors {
            left: parent.left
            right: read.left
            top: art.bottom
            margins: 30
        }
        spacing: 9

        GameText {
            width: parent.width
            text: widget.story ? widget.story.tags : ""
            look: Theme.type.caption
            color: Theme.colour.lamp
            elide: Text.ElideRight
            wrapMode: Text.NoWrap
        }
        GameText {
            width: parent.width
            text: widget.state
            look: Theme.type.label
            maximumLineCount: 2
            elide: Text.ElideRight
        }
        GameText {
            visible: text !== ""
            width: parent.width
            text: widget.badge
            size: 26
            color: Theme.colour.milk
            elide: Text.ElideRight
            wrapMode: Text.NoWrap
        }
        GameText {
            visible: widget.isHighlighted && !widget.isShortView
            width: parent.width
            text: widget.story ? widget.story.description : ""
            size: 28
            color: Theme.colour.milk
            maximumLineCount: 4
            elide: Text.ElideRight
        }
    }

    RoundButton {
        id: read
        anchors {
            right: parent.right
            bottom: parent.bottom
            margins: 30
        }
        kind: widget.isSoon ? "raised" : "lamp"
        icon: widget.isSoon ? "info" : "play"
        onClicked: widget.open()
    }
}
