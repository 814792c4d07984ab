import QtQuick
import Platform
import Game

// A short way to something that changes from day to day.
Button {
    id: tile

    property string kind: "raised"
    property string icon
    property string text
    property string textIcon // behind a number
    property string secondLine
    property bool lit: false // while it lasts
    readonly property color ink: !interactable ? Theme.colour.dust : kind === "porcelain" ? Theme.colour.porcelainInk : Theme.colour.cream

    implicitWidth: 312
    implicitHeight: 117

    PressBody {
        pressed: tile.pressed

        Surface {
            readonly property var kind: Theme.surface[tile.kind]
            readonly property var rest: tile.lit ? kind.edged(Theme.colour.lamp, Theme.faded(Theme.colour.lamp, 0.4)) : kind

            anchors.fill: parent
            radius: Theme.radius.tile
            look: !tile.interactable ? Theme.surface.closed : tile.pressed ? rest.pressed() : rest
        }

        Glyph {
            id: glyph
            x: 24
            anchors.verticalCenter: parent.verticalCenter
            width: 56
            height: width
            name: tile.icon
            color: tile.ink
        }

        Column {
            anchors {
                left: glyph.right
                leftMargin: 16
                right: parent.right
                rightMargin: 18
                verticalCenter: parent.verticalCenter
            }

            Row {
                spacing: 8

                GameText {
                    width: Math.min(implicitWidth, parent.parent.width)
                    text: tile.text
                    look: Theme.type.figure
                    size: 31
                    color: tile.ink
                    wrapMode: Text.NoWrap
                    fontSizeMode: Text.HorizontalFit
                    minimumPixelSize: 25
                    elide: Text.ElideRight
                }

                Glyph {
                    visible: tile.textIcon !== ""
                    anchors.verticalCenter: parent.verticalCenter
                    width: 36
                    height: width
                    name: tile.textIcon
                }
            }

            GameText {
                width: parent.width
                visible: tile.secondLine !== ""
                text: tile.secondLine
                size: 25
                color: tile.ink
                opacity: 0.75
                wrapMode: Text.NoWrap
                elide: Text.ElideRight
            }
        }
    }
}
