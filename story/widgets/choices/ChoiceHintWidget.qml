import QtQuick
import Platform
import Game

ChoiceHintWidgetBehaviour {
    id: hint

    objectName: "hint"
    implicitWidth: 69
    implicitHeight: width

    Surface {
        anchors.fill: parent
        radius: width / 2
        look: Theme.surface.porcelain

        Glyph {
            anchors.centerIn: parent
            width: parent.width * 0.62
            height: width
            name: hint.icon
            color: Theme.colour.porcelainInk
        }

        Picture {
            anchors.centerIn: parent
            width: parent.width * 0.8
            height: width
            image: hint.image
            fillMode: Picture.Fit
            mipmap: true
        }
    }
}
