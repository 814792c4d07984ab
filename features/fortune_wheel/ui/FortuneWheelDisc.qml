import QtQuick
import Platform
import Game

// The wheel: its rim and its hub stand still in the lamplight, and between them turns one picture.
Item {
    id: disc

    property var sectors: []
    property bool outfitsWon: false
    property real angle: 0
    property real pixelsPerUnit: 1
    readonly property color brass: Qt.darker(Theme.colour.lampDeep, 1.6)

    width: 876
    height: width

    Surface {
        anchors.fill: parent
        radius: width / 2
        edgeWidth: 6
        look: Theme.surface.lamp.filled(Theme.colour.lampLight, disc.brass).edged(Theme.colour.lampInk, Theme.colour.lampInk)
    }

    Item {
        anchors.fill: parent
        rotation: disc.angle
        layer.enabled: true
        layer.smooth: true
        layer.textureSize: Qt.size(width * disc.pixelsPerUnit, height * disc.pixelsPerUnit)

        Repeater {
            model: disc.sectors

            FortuneWheelSector {
                required index
                required property var modelData

                x: (disc.width - width) / 2
                y: disc.height / 2 - height
                icon: modelData.icon
                count: modelData.count
                won: isOutfit && disc.outfitsWon
            }
        }

        Repeater {
            model: 24

            Item {
                required property int index

                anchors.fill: parent
                rotation: 15 * index

                Rectangle {
                    anchors.horizontalCenter: parent.horizontalCenter
                    y: 18
                    width: 16
                    height: width
                    radius: width / 2
                    color: parent.index % 2 ? Theme.colour.cream : disc.brass
                }
            }
        }
    }

    Surface {
        anchors.centerIn: parent
        width: 216
        height: width
        radius: width / 2
        edgeWidth: 9
        look: Theme.surface.lamp.flat().edged(Theme.colour.lampInk, Theme.colour.lampInk)

        Glyph {
            anchors.centerIn: parent
            width: 184
            height: width
            name: "emblem"
        }
    }
}
