import QtQuick
import Platform
import Game

OfferArtBehaviour {
    id: art

    Picture {
        width: parent.width
        height: implicitWidth > 0 ? width * implicitHeight / implicitWidth : 0
        image: art.image
        opacity: implicitWidth > 0 ? 1 : 0

        Behavior on opacity {
            NumberAnimation {
                duration: Theme.motion.fade.ms
                easing.type: Theme.motion.fade.easing
            }
        }
    }
}
