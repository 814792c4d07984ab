/*
 * Compares what the shop sells and the wheel gives away with the outfits and packs that exist.
 * Read asks the content server for five tables, and a check runs only when the tables it compares
 * are there, since a missing table would make good ids look wrong. Mistakes are collected in
 * Remarks and logged as failures; outfits that are offered before their story is out may be meant
 * so, and are only told as hints.
 */
#include "builder/checks/ShopReview.h"

#include "builder/JobLog.h"
#include "builder/checks/SeenOutfits.h"
#include "builder/common/Explain.h"
#include "builder/common/Remarks.h"
#include "builder/common/Required.h"
#include "story/model/StoryModel.h"

namespace Code {

namespace {

template <class T>
std::set<int> IdsOf(const std::vector<T>& records)
{
    std::set<int> ids;
    for (const auto& record : records)
        ids.insert(record.id);
    return ids;
}

// One sale can earn several remarks, because the checks go on after a mistake; only what concerns
// packs is skipped for the others.
void CheckSales(const std::vector<ShopWardrobeEntityDto>& sales, const std::set<int>& outfits,
    const std::set<int>& packs, Remarks& remarks)
{
    std::set<int> known;
    for (const auto& sale : sales) {
        // The remark begins with the table and the id, so `what` starts with the field:
        // "ShopWardrobeEntities, id 12, price = -5: ...".
        const auto tell = [&](const QString& what) {
            remarks.Add(QString("ShopWardrobeEntities, id %1, ").arg(sale.id) + what);
        };
        // The insertion fails from the second sale with the same id on, so the first one isn't
        // blamed.
        if (!known.insert(sale.id).second)
            tell("id: он уже у товара выше, и купят тот. Дайте свой");
        if (sale.price < 0)
            tell(QString("price = %1: меньше нуля").arg(sale.price));
        if (sale.price == 0 && sale.IsOnSale())
            tell("price: не указана, и это достанется даром");
        if (sale.pack_type == WardrobePackType::Entity && sale.IsOnSale() && !outfits.contains(sale.id))
            tell("id: такого наряда нет. Если он был опубликован, его продают и дальше. Укажите id из "
                 "WardrobeEntities или поставьте \"is_visible_in_shop\": false");
        if (sale.pack_type == WardrobePackType::None)
            tell("pack_type: это не наряд и не набор, и этого никто не увидит. Подходят 1 (наряд), 2 (набор)");
        // What follows reads the pack's fields, which mean nothing for a single outfit.
        if (sale.pack_type != WardrobePackType::Pack)
            continue;
        if (outfits.contains(sale.id))
            tell("id: он уже у наряда, и вместо набора купят его. Дайте набору свой");
        if (sale.pack_items.empty())
            tell("pack_items: пусто, и набора никто не увидит. Укажите его наряды");
        if (!packs.contains(sale.pack))
            tell(QString("pack: набора %1 нет, и этого никто не увидит. Добавьте его в PackWardrobeEntities")
                    .arg(sale.pack));
        // An id that is named again gets only the remark about repetition. For items 4, 4, 9 where
        // just 4 exists, the second 4 is told as repeated and 9 as missing.
        std::set<int> named;
        for (const int id : sale.pack_items) {
            if (!named.insert(id).second)
                tell(QString("pack_items: наряд %1 назван не один раз, а достанется один. Уберите лишнее").arg(id));
            else if (!outfits.contains(id))
                tell(QString("pack_items: наряда %1 нет, и купивший набор его не получит").arg(id));
        }
    }
}

void CheckBox(const WheelBoxDto& box, const std::set<int>& outfits, Remarks& remarks)
{
    for (const auto& prize : box.items)
        if (!outfits.contains(prize.id))
            remarks.Add(QString("ActualWheelBox, items: наряда %1 нет, и колесо его не отдаст").arg(prize.id));
    // This also holds for a box without items, as all_of is true for an empty list.
    if (std::ranges::all_of(box.items, [](const auto& prize) { return prize.drop_chance <= 0; }))
        remarks.Add(
            QString("ActualWheelBox, id %1, items: нет ни одного наряда с drop_chance, и колесо ничего не отдаст")
                .arg(box.id));
}

// Of the outfits that players can have already, those that belong to a story which nobody can open yet.
QStringList TellEarly(
    const std::vector<StoryDto>& stories, const std::vector<WardrobeEntityDto>& outfits, const std::set<int>& offered)
{
    QStringList told;
    for (const auto& story : stories) {
        QStringList early;
        // Names are gathered for each story first, so that the writer gets one hint for a story
        // and not one for each outfit.
        for (const auto& outfit : outfits)
            if (outfit.story == story.id && offered.contains(outfit.id))
                early += Quoted(outfit.name);
        // The same two signs as for a card in the menu: a story is closed while it is disabled or
        // has the status Soon.
        if (!early.isEmpty() && (!story.enabled || story.status == int(StoryStatusEnum::Soon)))
            told += QString("История %1 ещё не вышла, а её наряды уже можно купить или выиграть, и надеть их негде: "
                            "%2. Если так и задумано, менять ничего не нужно")
                        .arg(Quoted(story.name), early.join(", "));
    }
    return told;
}

} // namespace

Task<> ShopReview::Read(std::stop_token token) const
{
    // The first four requests are begun here and awaited after the wheel's, so they needn't wait
    // for each other.
    const auto askingStories = IfThere(_content.GetList<StoryDto>("/Stories?locale=ru", {}, token));
    const auto askingOutfits = IfThere(_content.GetList<WardrobeEntityDto>("/WardrobeEntities?locale=ru", {}, token));
    const auto askingPacks =
        IfThere(_content.GetList<PackWardrobeEntityDto>("/PackWardrobeEntities?locale=ru", {}, token));
    const auto askingSales = IfThere(_content.GetList<ShopWardrobeEntityDto>("/ShopWardrobeEntities", {}, token));
    const auto boxes = co_await IfThere(_content.GetList<WheelBoxDto>("/ActualWheelBox", {}, token));
    const auto outfits = co_await askingOutfits;
    const auto packs = co_await askingPacks;
    const auto sales = co_await askingSales;
    const auto stories = co_await askingStories;
    // Must come before the tables are judged, or a stopped job could report a table as missing.
    ThrowIfStopped(token);
    // Without the outfits each id on sale would look unknown, so nothing is checked at all.
    if (!outfits)
        co_return;
    Remarks remarks;
    const auto known = IdsOf(*outfits);
    // Needs the packs as well, because with an empty set each pack on sale would be called
    // missing.
    if (sales && packs)
        CheckSales(*sales, known, IdsOf(*packs), remarks);
    if (!sales)
        remarks.Add("ShopWardrobeEntities: таблицы нет, или она не читается, и нарядов никто не купит. Если их и не "
                    "продают, впишите []");
    // A wheel table that can't be had counts as no boxes and gets no remark, unlike the sales
    // above.
    for (const auto& box : boxes ? *boxes : std::vector<WheelBoxDto>())
        CheckBox(box, known, remarks);
    for (const auto& remark : remarks.Lines())
        _log->Fail(remark);
    // FindOffered needs both lists, and the stories tell which of them are still closed.
    if (stories && sales && boxes)
        for (const auto& hint : TellEarly(*stories, *outfits, FindOffered(*sales, *boxes)))
            _log->Tell(hint);
}

} // namespace Code
