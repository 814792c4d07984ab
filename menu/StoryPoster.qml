import QtQuick
import Platform
import Game

// A story as wide as the column: its art, and on the art's faded foot its name, how far it is read, and what it is about.
Item {
    id: poster

    property alias art: picture.image
    property string name
    property string status
    property real progress: -1

    height: 527

    Surface {
        anchors.fill: parent
        radius: Theme.radius.card
        look: Theme.surface.panel
    }

    RoundedArt {
        anchors.fill: parent
        radius: Theme.radius.card

        Picture {
            id: picture
            anchors.fill: parent
            fillMode: Picture.Crop
        }
        Fade {
            anchors.fill: parent
            from: 0.5
        }
    }

    Column {
        anchors {
            left: parent.left
            right: parent.right
            bottom: parent.bottom
            margins: Theme.space.m
        }
        spacing: 9

        GameText {
            width: parent.width
            text: poster.status
            look: Theme.type.caption
            color: Theme.colour.lamp
            elide: Text.ElideRight
            wrapMode: Text.NoWrap
        }
        GameText {
            width: parent.width
            text: poster.name
            look: Theme.type.heading
            elide: Text.ElideRight
            wrapMode: Text.NoWrap
        }
        ProgressBar {
            visible: poster.progress >= 0
            width: parent.width
            height: 15
            value: poster.progress
        }
    }
}
