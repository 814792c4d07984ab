import QtQuick
import Game

NewbieViewBehaviour {
    id: pack

    implicitWidth: 984
    implicitHeight: isShown ? card.implicitHeight : 0

    Loader {
        id: card
        active: pack.isShown
        width: parent.width
        sourceComponent: OfferCard {
            productId: "pack_1"
            kind: "Newbie"
            time: pack.time
            over: pack.isOver
            overText: Localisation.text(pack.isExpired ? "Offer.Over" : "Offer.NoMore")
        }
    }
}
