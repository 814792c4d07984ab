import QtQuick
import Platform
import Game

// The small dark plate on which a currency is served. `icon` names a glyph, `picture` is one that came with the content.
Surface {
    id: saucer

    property string icon
    property real iconShare: 0.74
    property alias iconColour: glyph.color
    property alias iconRotation: glyph.rotation
    property alias picture: inlay.image
    readonly property bool bare: icon === "" && inlay.implicitWidth === 0

    implicitWidth: 78
    implicitHeight: implicitWidth
    radius: width / 2
    look: Theme.surface.sunk.edged("#99000000", Theme.faded(Theme.colour.cream, 0.3))

    Glyph {
        id: glyph
        anchors.centerIn: parent
        width: saucer.width * saucer.iconShare
        height: width
        name: saucer.icon
    }

    Picture {
        id: inlay
        anchors.centerIn: parent
        width: saucer.width * saucer.iconShare
        height: width
        fillMode: Picture.Fit
        mipmap: true
    }
}
