import QtQuick
import Game

NewbieWidgetBehaviour {
    id: widget

    objectName: "NewbieWidget"
    anchors.fill: parent

    NewbieViewBehaviour {
        id: pack
        anchors.fill: parent

        OfferPanel {
            kind: "Newbie"
            productId: "pack_1"
            time: pack.time
            onClosed: widget.Close()
        }
    }
}
