import QtQuick
import Platform
import Game

// A price that nobody pays today.
Item {
    id: price

    property real size: 1

    width: 468 * size
    height: 210 * size

    Surface {
        anchors.fill: parent
        radius: height / 2
        look: Theme.surface.glow
    }

    Surface {
        anchors.fill: parent
        radius: height / 2
        look: Theme.surface.glaze

        GameText {
            anchors.verticalCenter: parent.verticalCenter
            x: 72 * price.size
            text: "15"
            look: Theme.type.figure
            size: 108 * price.size
        }

        Saucer {
            anchors {
                right: parent.right
                rightMargin: 12 * price.size
                verticalCenter: parent.verticalCenter
            }
            implicitWidth: 186 * price.size
            icon: "donut"
        }
    }

    Surface {
        anchors.centerIn: parent
        width: 588 * price.size
        height: 24 * price.size
        radius: height / 2
        rotation: -14
        look: Theme.surface.lamp
    }
}
