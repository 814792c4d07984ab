/*
 * Builds outfits from fixed sample data and shows them as cards in two views, one for the shop and
 * one for what is owned. Dressed makes the model, the caller adds what differs, and the card
 * helper in Awake gets a card for the entry and sets its offer. The offers are given by hand, so a
 * card's state does not depend on any purchase. The two static samples can be used without the
 * screen.
 */
#include "gallery/GalleryOutfits.h"

namespace Code {

namespace {

struct Clothes
{
    QString Person, Body, Costume, Face, Hair;
};
const Clothes Vera{"vera", "body_1", "costume_3", "face_happy", "hair_3"};
const Clothes Lev{"lev", "body_1", "costume_2", "face_neutral", "hair_2"};
const Clothes Mira{"mira", "body_1", "costume_2", "face_neutral", "hair_2"};

std::shared_ptr<CharacterOutfitModel> Dressed(const QString& name, const Clothes& clothes, int price)
{
    const auto layer = [&](const QString& file, int order) {
        // With Vera and "body_1" this gives /img/look/vera/body_1.webp.
        return OrderedImagePath{QString("/img/look/%1/%2.webp").arg(clothes.Person, file), order};
    };
    const auto outfit = std::make_shared<CharacterOutfitModel>();
    outfit->StoryId = 1;
    outfit->EntityName = name;
    outfit->Price = price;
    // The hair comes as two files, for Vera hair_3_back at 50 and hair_3 at 600, with body,
    // costume and face between them.
    outfit->Images = {layer(clothes.Hair + "_back", 50), layer(clothes.Body, 100), layer(clothes.Costume, 300),
        layer(clothes.Face, 400), layer(clothes.Hair, 600)};
    return outfit;
}

} // namespace

OutfitEntry GalleryOutfits::SampleOutfit()
{
    const auto outfit = Dressed("Алый обход", Vera, 40);
    outfit->ChapterId = 101;
    outfit->CharacterName = "Вера";
    return {{outfit}, nullptr};
}

OutfitEntry GalleryOutfits::SamplePack()
{
    // The parts carry a price of 0; the 55 stands on the pack.
    const auto lev = Dressed("По книге о балах", Lev, 0), mira = Dressed("Одно слово: красиво", Mira, 0);
    lev->CharacterName = "Лев";
    mira->CharacterName = "Мира";
    const auto pack = std::make_shared<PackWardrobeEntityModel>();
    pack->EntityName = "Двое опоздавших";
    pack->Price = 55;
    pack->IconPath = "/img/shop/pack_901_card.webp";
    pack->PreviewPath = "/img/shop/pack_901.webp";
    return {{lev, mira}, pack};
}

void GalleryOutfits::Awake()
{
    const auto card = [this](const OutfitEntry& entry, OutfitOffer offer) {
        auto& made = _cards.Of(entry);
        made.Update(offer);
        return &made;
    };
    const auto isNew = Dressed("Алый обход", Vera, 40);
    isNew->IsVisibleInNew = true;
    // Gives paths such as /img/look/nobody/1.webp, for a card without a picture.
    const auto lost = Dressed("Без картинки", {"nobody", "1", "2", "3", "4"}, 30);
    _shop->Show({
        {0, {card({{isNew}, nullptr}, OutfitOffer::Buy), card(SamplePack(), OutfitOffer::Buy)}},
        {1, {card({{Dressed("Выходной архивариуса", Lev, 30)}, nullptr}, OutfitOffer::Owned),
                card({{Dressed("Смена окончена", Mira, 30)}, nullptr}, OutfitOffer::Subscribe),
                card({{Dressed("Праздник южных ламп над каналом Вдов", Mira, 1250)}, nullptr}, OutfitOffer::Buy),
                card({{Dressed("Подарок", Vera, 35)}, nullptr}, OutfitOffer::TakeFree),
                card({{lost}, nullptr}, OutfitOffer::Buy)}},
    });
    _owned->Show({{1, {card({{Dressed("Свой наряд", Vera, 0)}, nullptr}, OutfitOffer::Owned)}}});
}

} // namespace Code
