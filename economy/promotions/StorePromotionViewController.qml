import QtQuick
import Game

StorePromotionViewControllerBehaviour {
    id: controller

    implicitWidth: 984
    implicitHeight: cards.height

    Column {
        id: cards
        width: parent.width
        spacing: Theme.space.l

        Repeater {
            model: controller.promotions

            PromotionViewBase {
                id: promotion

                required property string modelData

                promotionId: modelData
                width: cards.width
                height: card.height

                OfferCard {
                    id: card
                    width: parent.width
                    productId: promotion.modelData
                    kind: promotion.type
                    storyId: promotion.storyId
                    time: promotion.time
                    forSale: !promotion.isTooEarly
                    over: promotion.isGone
                    overText: Localisation.text("Offer.NoMore")
                    text: promotion.hint || Localisation.text(description)
                }
            }
        }
    }
}
