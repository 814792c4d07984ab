import QtQuick
import Game

PromotionWidgetBehaviour {
    id: widget

    objectName: "PromotionWidget"
    anchors.fill: parent

    PromotionViewBase {
        id: promotion
        promotionId: widget.promotionId
    }

    OfferPanel {
        kind: promotion.type
        storyId: promotion.storyId
        productId: widget.promotionId
        time: promotion.time
        text: promotion.hint || Localisation.text(promotion.isSoldInStore ? "Offer.InStore" : description)
        wayOn: promotion.isTooEarly ? Localisation.text("Offer.ReadOn") : promotion.isSoldInStore ? Localisation.text("MenuWidget.ToShop.Exclamation") : ""
        wayOnIcon: promotion.isTooEarly ? "play" : "store"
        onWentOn: promotion.isTooEarly ? widget.ReadOn(promotion.storyId) : widget.OpenStore()
        onClosed: widget.Close()
    }
}
