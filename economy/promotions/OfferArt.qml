import QtQuick
import Platform
import Game

OfferArtBehaviour {
    id: art

    ComingPicture {
        width: parent.width
        height: implicitWidth > 0 ? width * implicitHeight / implicitWidth : 0
        image: art.image
    }
}
