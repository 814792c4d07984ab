/*
 * Goes through a story's clothes tables, outfits and slides, and collects remarks on what players
 * couldn't wear, see or pay for. ReviewClothes first sorts the ids of characters into People, then
 * takes each clothes table through CheckEach and CheckMain, and goes on to appearances, outfits,
 * offers, prices and layers. PieceKinds ties together a slide's list, a wardrobe tab, a table and
 * an outfit's field, so that three of the checks can treat all kinds in one loop. The checks leave
 * the tables as they are and share only the Remarks that they add to.
 */
#include "builder/checks/ClothesReview.h"

#include "builder/checks/StoryTables.h"
#include "outfits/OutfitClothes.h"
#include "story/model/SlideModel.h"

namespace Code {

namespace {

using Json::Value;

QString NameOf(const Value& look)
{
    return QString("«%1», id %2").arg(look["name"].Text(), look["id"].Text());
}

bool NamesPicture(const Value& look)
{
    // A look may name one picture in `sprite` or several in `sprites`; either is enough.
    return !look["sprite"].Text().isEmpty() || !look["sprites"].Items().empty();
}

// What an outfit consists of. Each kind has ids of its own.
struct PieceKind
{
    const char* Field; // of a slide that offers them
    ShowInWardrobeEnum Tab;
    // Pointers to members let one loop serve all kinds: for hairstyles, `offer.*kind.Offered` is
    // offer.hairstyles, and `outfit.*kind.Id` is outfit.HairId.
    std::vector<int> WardrobeChoiceDto::* Offered;
    const char* Table;
    const char* What;
    int CharacterOutfitModel::* Id; // 0 for none
};
// Costumes must stay first: CheckPrices takes PieceKinds[0] for stories without the new wardrobe.
constexpr std::array PieceKinds{
    PieceKind{"costumes", ShowInWardrobeEnum::Costumes, &WardrobeChoiceDto::costumes, "sliced_costumes_config.json",
        "костюма", &CharacterOutfitModel::OutfitId},
    PieceKind{"hairstyles", ShowInWardrobeEnum::HairStyle, &WardrobeChoiceDto::hairstyles, "hairstyles_config.json",
        "причёски", &CharacterOutfitModel::HairId},
    PieceKind{"accessories", ShowInWardrobeEnum::Accessories, &WardrobeChoiceDto::accessories,
        "accessories_config.json", "аксессуара", &CharacterOutfitModel::AccessoryId},
    PieceKind{"makeups", ShowInWardrobeEnum::Makeup, &WardrobeChoiceDto::makeups, "makeup_config.json", "макияжа",
        &CharacterOutfitModel::MakeupId},
};

// Finds clothes that slides offer though nobody can put them on there.
void CheckOffers(const StoryTables& tables, Remarks& remarks)
{
    // The ids of characters who are neither the hero nor marked as supporting the wardrobe.
    std::set<int> undressed;
    const auto characters = tables.Find("characters_config.json");
    for (const auto& person : characters.Items())
        if (!person["main"].Bool() && !person["supports_wardrobe"].Bool())
            undressed.insert(person["id"].Int());
    // Serves a slide's own offer, with an empty `owner`, and the one in its character_wardrobe,
    // whose prefix then shows in the remark which of the two is meant.
    const auto check = [&](int slide, const WardrobeChoiceDto& offer, const QString& owner) {
        // With hairstyles {0, 7} offered and an outfit whose HairId is 7, only 7 is told. The 0
        // must be left out, because outfits without a hairstyle have 0 there as well and would
        // match. If several outfits contain the piece, the remark names the first.
        for (const auto& kind : PieceKinds)
            for (const int id : offer.*kind.Offered)
                if (const auto outfit =
                        std::ranges::find(tables.Outfits, id, [&](const auto& one) { return OutfitOf(one).*kind.Id; });
                    id != 0 && outfit != tables.Outfits.end())
                    remarks.AddOnSlide(slide,
                        QString("%1: %2 продаётся только с нарядом «%3», и здесь этого не выбрать. Уберите его отсюда")
                            .arg(owner + kind.Field)
                            .arg(id)
                            .arg(outfit->name));
    };
    for (const auto& slides : tables.Slides)
        for (const auto& slide : *slides) {
            check(slide.id, slide, {});
            if (const auto& other = slide.character_wardrobe) {
                check(slide.id, *other, "character_wardrobe.");
                if (undressed.contains(other->id))
                    remarks.AddOnSlide(slide.id,
                        QString("character_wardrobe.id: персонажа %1 не переодеть. Поставьте ему supports_wardrobe")
                            .arg(other->id));
            }
        }
}

// Whether everybody can choose something of this kind: a gift, or what they wear from the beginning. What the story
// doesn't have is told elsewhere, and the game asks nobody to pay in its place.
bool IsAnyFree(const std::vector<int>& offered, bool isWornOffered, const std::vector<const Value*>& looks)
{
    // `looks` holds just what the wearers own, so in the new wardrobe an offered id that belongs
    // to somebody else counts as missing, too, and thus as free. With 4 at a price of 20 and 9 at
    // 0, the offer {4, 9} is free because of 9.
    const auto isFree = [&](int id) {
        const auto look = std::ranges::find(looks, id, [](const Value* one) { return (*one)["id"].Int(); });
        return look == looks.end() || (**look)["main"].Bool() || (**look)["price"].Int() < 1;
    };
    // What is worn from the beginning helps only if the slide doesn't exclude the current item,
    // which the caller passes as `isWornOffered`, and if the look itself isn't excluded.
    const auto isWorn = [](const Value* look) { return (*look)["main"].Bool() && !(*look)["excluded"].Bool(); };
    return std::ranges::any_of(offered, isFree) || (isWornOffered && std::ranges::any_of(looks, isWorn));
}

// Finds slides on which all there is to choose must be paid: whoever can't do that stays there.
void CheckPrices(const StoryTables& tables, const std::set<int>& heroes, Remarks& remarks)
{
    const bool isComposite = tables.Find("story.json")["new_wardrobe"].Bool();
    // Holds the tables themselves, because `looks` below points into them; they must not change
    // while `check` is in use.
    std::vector<std::pair<PieceKind, Value>> kinds;
    if (isComposite)
        for (const auto& kind : PieceKinds)
            kinds.emplace_back(kind, tables.Find(kind.Table));
    else // only the hero has other costumes, and nothing else
        kinds.emplace_back(PieceKinds[0], tables.Find("costumes_config.json"));
    const auto check = [&](int slide, const WardrobeChoiceDto& offer, const std::set<int>& wearers, const char* owner) {
        const auto tab = ParseShowInWardrobe(offer.show_in_wardrobe);
        const auto isShown = [&](ShowInWardrobeEnum one) { return tab == one || tab == ShowInWardrobeEnum::All; };
        // Nothing is told of a slide with the wardrobe off, nor of one whose visible tab has
        // appearances to choose from.
        if (!offer.wardrobe_on || (isShown(ShowInWardrobeEnum::Appearances) && !offer.appearances.empty()))
            return; // an appearance costs nothing
        // Names the kinds where everything costs money. One free thing in any visible kind ends
        // the check without a remark, even if others are already listed here: costumes at 30 and a
        // hairstyle at 0 let the reader go on. A kind that is hidden or offers nothing is passed
        // over.
        QStringList paid;
        for (const auto& [kind, table] : kinds) {
            const auto& offered = offer.*kind.Offered;
            if (!isShown(kind.Tab) || offered.empty())
                continue;
            std::vector<const Value*> looks;
            for (const auto& look : table.Items())
                if (!isComposite || wearers.contains(look["character"].Int()))
                    looks.push_back(&look);
            if (IsAnyFree(offered, !offer.exclude_current_wardrobe_item, looks))
                return;
            paid += QString(owner) + kind.Field;
        }
        if (!paid.isEmpty())
            remarks.AddOnSlide(slide, paid.join(", ") + ": всё это за деньги, и читатель, которому их не хватит, "
                                                        "останется здесь навсегда. Предложите и что-нибудь бесплатное");
    };
    // A slide with a character_wardrobe is judged by that character's clothes and not by the
    // hero's. Without the new wardrobe such slides are skipped, since only the hero's costumes
    // were loaded.
    for (const auto& slides : tables.Slides)
        for (const auto& slide : *slides)
            if (const auto& other = slide.character_wardrobe; !other)
                check(slide.id, slide, heroes, "");
            else if (isComposite)
                check(slide.id, *other, {other->id}, "character_wardrobe.");
}

// Finds outfits whose pieces the story's wardrobe lacks.
void CheckOutfits(const StoryTables& tables, const std::set<int>& heroes, Remarks& remarks)
{
    // Told both ways: with hero 1, an outfit of character 5 that has main, and one of character 1
    // that lacks it. When no hero is known the test is skipped, or each outfit with main would be
    // told.
    for (const auto& outfit : tables.Outfits)
        if (!heroes.empty() && outfit.main != heroes.contains(outfit.character))
            remarks.Add(QString("наряд «%1», id %2, main: он только у нарядов главного героя, и этот наденет не тот")
                    .arg(outfit.name, QString::number(outfit.id)));
    for (const auto& kind : PieceKinds) {
        // Points into `looks`, which must live as long. If an id occurs twice, the later look
        // replaces the earlier one.
        std::map<int, const Value*> pieces;
        const auto looks = tables.Find(kind.Table);
        for (const auto& look : looks.Items())
            pieces[look["id"].Int()] = &look;
        for (const auto& outfit : tables.Outfits) {
            const int id = OutfitOf(outfit).*kind.Id;
            if (id == 0)
                continue;
            const auto piece = pieces.find(id);
            // Here 0 stands for a piece that is missing and also for one without an owner. The
            // test below asks for the missing one separately, so a piece without an owner suits
            // any character, while one of character 3 in an outfit of character 5 is told.
            const int owner = piece == pieces.end() ? 0 : (*piece->second)["character"].Int();
            const auto name = QString("наряд «%1», id %2: ").arg(outfit.name, QString::number(outfit.id));
            // The picture is looked at only if the piece was found and fits. It is asked for just
            // where the look has a `sprites` field and isn't main.
            if (piece == pieces.end() || (owner != 0 && owner != outfit.character))
                remarks.Add(name + QString("%1 %2 нет в гардеробе персонажа %3, и купивший его не наденет")
                                       .arg(kind.What)
                                       .arg(id)
                                       .arg(outfit.character));
            else if (piece->second->Has(u"sprites") && !(*piece->second)["main"].Bool() &&
                     !NamesPicture(*piece->second))
                remarks.Add(name + QString("у %1 %2 нет картинки, и купивший его не увидит").arg(kind.What).arg(id));
        }
    }
}

// A table of clothes, and whether everybody needs one of them to begin with.
struct ClothesTable
{
    const char* File;
    bool IsNeeded;
    bool IsWhole = false; // pictures of the whole hero, whatever `character` says
};

struct People
{
    std::set<int> All{}, Heroes{}, Known{}; // Known: whoever can have points, also the story's stats
};

// Groups the looks by wearer and tells of people who begin with several at once or, where the
// table is needed, with none. Somebody with two looks marked main gets the first remark; somebody
// with three looks and no main gets the second. A person without any look in the table doesn't
// appear at all.
void CheckMain(const Value& looks, const ClothesTable& table, Remarks& remarks)
{
    std::map<int, QStringList> all, main; // by person
    for (const auto& look : looks.Items()) {
        // In a table of whole pictures all looks go under 0 as one group, so a single main is
        // expected for the entire table.
        const int owner = table.IsWhole ? 0 : look["character"].Int();
        if (!table.IsWhole && owner == 0)
            continue; // nobody's
        all[owner] += NameOf(look);
        if (look["main"].Bool())
            main[owner] += NameOf(look);
    }
    for (const auto& [person, names] : all) {
        // The lookup makes an empty list for a person without main, which the second test relies
        // on.
        const auto& begun = main[person];
        if (begun.size() > 1)
            remarks.Add(begun.join("; ") + ": main сразу у всех, и начнут в первом. Оставьте его у одного");
        if (begun.isEmpty() && table.IsNeeded)
            remarks.Add(names.join("; ") + ": ни у чего нет main, и начать не в чем. Поставьте его одному");
    }
}

// Tests each look by itself. The tests don't exclude one another, so one look may get several
// remarks.
void CheckEach(const Value& looks, const ClothesTable& table, const People& people, Remarks& remarks)
{
    // Only a higher price is remarked on: 500 passes, and 501 is told as unusual.
    constexpr int mostPrice = 500;
    for (const auto& look : looks.Items()) {
        const auto tell = [&](const QString& what) { remarks.Add(NameOf(look) + ", " + what); };
        const int owner = look["character"].Int(), price = look["price"].Int(), friendId = look["characterId"].Int();
        if (look["name"].Text().trimmed().isEmpty())
            tell("name: пусто, и в гардеробе у этого не будет названия");
        if (owner != 0 && !people.All.contains(owner))
            tell(QString("character: персонажа %1 в истории нет, и этого никто не наденет").arg(owner));
        // An owner of 0 slips through the test above, which asks only about ids that are given. It
        // is told here, except in the table of whole pictures, where nobody has to be named.
        if (owner == 0 && !table.IsWhole)
            tell("character: не указан, и этого никто не наденет");
        // 0 means that the look gives no points to anybody. Known is used and not All, because
        // points may also go to a stat that is no character.
        if (friendId != 0 && !people.Known.contains(friendId))
            tell(QString("characterId: персонажа и показателя %1 в истории нет, и эти очки ни на что не влияют")
                    .arg(friendId));
        if (price < 0)
            tell(QString("price = %1: меньше нуля, и это достанется даром").arg(price));
        if (price > mostPrice)
            tell(QString("price = %1: обычно это от 0 до %2. Проверьте, так ли задумано").arg(price).arg(mostPrice));
        if (price > 0 && look["main"].Bool())
            tell("price: в этом начинают, и платить за него никто не будет. Уберите цену или main");
        // A look that has no `sprites` field at all is left alone; an empty one is told unless
        // `sprite` names a picture.
        if (price > 0 && look.Has(u"sprites") && !NamesPicture(look))
            tell("sprites: картинки нет, и игра этого не продаст. Укажите её");
    }
}

void CheckAppearances(const Value& appearances, Remarks& remarks)
{
    for (const auto& look : appearances.Items()) {
        const auto tell = [&](const QString& what) { remarks.Add(NameOf(look) + ", " + what); };
        if (look["name"].Text().trimmed().isEmpty())
            tell("name: пусто, и в гардеробе у этой внешности не будет названия");
        // Each part is told separately, so an appearance without both gets two remarks.
        for (const char* part : {"face", "body"})
            if (look[part].Items().empty())
                tell(part + QString(": не указано, и с этой внешностью ничего не изменится"));
    }
}

// Finds layers that are only shown while somebody wears certain clothes. `visit` gets the kind of these clothes and
// the id of each.
void ForEachAsked(const Value& value, const std::function<void(const QString& kind, int id)>& visit)
{
    // Goes down through lists and objects alike, so a condition is found at any depth. For
    // {\"main_wardrobe_condition\": {\"hairstyles\": [7, 8]}} it calls `visit` with hairstyles and
    // 7, then with hairstyles and 8. An id that several layers ask for is visited each time.
    for (const auto& item : value.Items())
        ForEachAsked(item, visit);
    for (const auto& [key, member] : value.Members()) {
        ForEachAsked(member, visit);
        if (key == u"main_wardrobe_condition" || key == u"favourite_wardrobe_condition")
            for (const auto& [kind, ids] : member.Members())
                for (const auto& id : ids.Items())
                    visit(kind, id.Int());
    }
}

void CheckLayers(const StoryTables& tables, Remarks& remarks)
{
    // The ids that exist, by the name that conditions use for the kind. Costumes come from two
    // tables, and an id in either of them will do.
    std::map<QString, std::set<int>> known;
    for (const auto& [kind, file] : std::initializer_list<std::pair<const char*, const char*>>{{"costumes", "costumes"},
             {"costumes", "sliced_costumes"}, {"hairstyles", "hairstyles"}, {"accessories", "accessories"},
             {"makeups", "makeup"}})
    {
        const auto looks = tables.Find(QString(file) + "_config.json");
        for (const auto& look : looks.Items())
            known[kind].insert(look["id"].Int());
    }
    const auto explain = [](const QString& kind, int id) {
        return QString("слой для тех, на ком %1 %2: такого в истории нет, и слоя никто не увидит. Исправьте id")
            .arg(kind)
            .arg(id);
    };
    const auto people = tables.Find("characters_config.json");
    for (const auto& person : people.Items())
        ForEachAsked(person, [&](const QString& kind, int id) {
            // A kind that isn't in the list above gets an empty set here, so each id asked for
            // under it is told.
            if (!known[kind].contains(id))
                remarks.Add(NameOf(person) + ", " + explain(kind, id));
        });
    // The background is written to Json and read back, so that the same walk serves it and the
    // characters' records. Its remarks are tied to the slide.
    for (const auto& slides : tables.Slides)
        for (const auto& slide : *slides)
            if (!slide.background_node.empty())
                ForEachAsked(
                    Json::Read<Value>(Json::Write(slide.background_node)).value(), [&](const QString& kind, int id) {
                        if (!known[kind].contains(id))
                            remarks.AddOnSlide(slide.id, "background_node, " + explain(kind, id));
                    });
}

// Checks costumes that are pictures of the whole hero: whose they are, and whether each has the
// emotions that the others have.
void CheckWhole(const Value& costumes, const std::set<int>& heroes, Remarks& remarks)
{
    const auto moodsOf = [](const Value& costume) {
        std::set<int> moods;
        for (const auto& picture : costume["sprites"].Items())
            moods.insert(picture["emotion"].Int());
        return moods;
    };
    // The emotions of all costumes together are the measure. If one costume has 1, 2 and 3 and
    // another has 1 and 3, the second is told to lack 2. This set must be complete before the loop
    // below compares anything.
    std::set<int> all;
    for (const auto& costume : costumes.Items())
        all.merge(moodsOf(costume));
    for (const auto& costume : costumes.Items()) {
        if (const int owner = costume["character"].Int(); owner != 0 && !heroes.empty() && !heroes.contains(owner))
            remarks.Add(NameOf(costume) + QString(", character: здесь костюмы только главного героя, и он станет "
                                                  "персонажем %1. Уберите этот костюм")
                                              .arg(owner));
        QStringList missing;
        const auto own = moodsOf(costume);
        // A costume without pictures gets this one remark and is left, or it would also be told to
        // lack each emotion.
        if (own.empty()) {
            remarks.Add(NameOf(costume) + ", sprites: картинок нет, и этого костюма никто не увидит. Укажите их");
            continue;
        }
        for (const int mood : all)
            if (!own.contains(mood))
                missing += QString::number(mood);
        if (!missing.isEmpty())
            remarks.Add(NameOf(costume) + ", sprites: нет картинок для эмоций " + missing.join(", ") +
                        ", и с ними читатель увидит другой костюм. Добавьте их");
    }
}

} // namespace

Remarks ReviewClothes(const StoryTables& tables)
{
    Remarks remarks;
    People people;
    const auto characters = tables.Find("characters_config.json"), story = tables.Find("story.json");
    for (const auto& person : characters.Items()) {
        people.All.insert(person["id"].Int());
        if (person["main"].Bool())
            people.Heroes.insert(person["id"].Int());
    }
    // Copied once All is complete, then widened by the stats: points may go to these, but clothes
    // can't belong to them.
    people.Known = people.All;
    for (const auto& stat : story["stats"].Items())
        people.Known.insert(stat["character"].Int());
    // Whole costumes, sliced ones and hairstyles need something to begin in; accessories and
    // makeup don't, so there the lack of a main look passes.
    constexpr ClothesTable whole{"costumes", true, true},
        kinds[]{whole, {"sliced_costumes", true}, {"hairstyles", true}, {"accessories", false}, {"makeup", false}};
    for (const auto& kind : kinds) {
        const auto looks = tables.Find(QString(kind.File) + "_config.json");
        CheckEach(looks, kind, people, remarks);
        CheckMain(looks, kind, remarks);
        if (kind.IsWhole)
            CheckWhole(looks, people.Heroes, remarks);
    }
    CheckAppearances(tables.Find("appearances_config.json"), remarks);
    CheckOutfits(tables, people.Heroes, remarks);
    CheckOffers(tables, remarks);
    CheckPrices(tables, people.Heroes, remarks);
    CheckLayers(tables, remarks);
    return remarks;
}

} // namespace Code
