/*
 * Works out which slides, people, items and clothes the open part of a story uses. The constructor
 * first decides whether anything is hidden at all; if so, it walks the slides of the enabled
 * chapters and the outfits players can have, and the helpers put a pair of kind and id into one
 * set for each part they find. SeenParts::Has then asks that set.
 */
#include "builder/checks/SeenParts.h"

namespace Code {

namespace {

using Kind = SeenParts::Kind;
using Parts = std::set<std::pair<Kind, int>>;

// Whoever gets points is shown with them.
template <class Changes>
void AddPeople(const Changes& changes, Parts& parts)
{
    // Binding each element as an optional lets one loop take lists of plain changes and lists with
    // gaps.
    for (const std::optional<RelationChangeDto>& change : changes)
        if (change)
            parts.emplace(Kind::Person, change->charId);
}

void AddPerson(const SlideCharacterDto& person, Parts& parts)
{
    // Layers with other names, such as the body, have no kind of their own and are passed over, as
    // is a layer without options.
    static const std::map<QString, Kind> layers{
        {"costume", Kind::Costume}, {"hairstyle", Kind::HairStyle}, {"accessory", Kind::Accessory}};
    parts.emplace(Kind::Person, person.id);
    for (const auto& part : person.bodyParts)
        if (const auto kind = layers.find(part.layerName); kind != layers.end() && part.options)
            parts.emplace(kind->second, part.options->id);
}

void AddOffer(const WardrobeChoiceDto& offer, Parts& parts)
{
    // The same id may stand for a costume and for an accessory, so the kind is a part of the key.
    const auto add = [&](Kind kind, const std::vector<int>& ids) {
        for (const int id : ids)
            parts.emplace(kind, id);
    };
    add(Kind::Costume, offer.costumes);
    add(Kind::HairStyle, offer.hairstyles);
    add(Kind::Accessory, offer.accessories);
}

void AddSlide(const SlideDto& slide, Parts& parts)
{
    parts.emplace(Kind::Slide, slide.id);
    AddPeople(slide.slide_characters, parts);
    for (const auto& choice : slide.choices)
        AddPeople(choice.relationChanges, parts);
    for (const auto& choice : slide.items_choices) {
        AddPeople(choice.relationChanges, parts);
        parts.emplace(Kind::Item, choice.item_id);
    }
    if (slide.character)
        AddPerson(*slide.character, parts);
    // The slide itself is an offer of clothes, and `character_wardrobe` is a second one that also
    // names its person.
    AddOffer(slide, parts);
    if (const auto& other = slide.character_wardrobe) {
        parts.emplace(Kind::Person, other->id);
        AddOffer(*other, parts);
    }
}

void AddOutfit(const WardrobeEntityDto& outfit, Parts& parts)
{
    parts.emplace(Kind::Person, outfit.character);
    if (outfit.costume)
        parts.emplace(Kind::Costume, outfit.costume->outfit_id);
    for (const auto& hair : outfit.hairstyles)
        parts.emplace(Kind::HairStyle, hair.hair_id);
    if (outfit.wardrobe_accessory)
        parts.emplace(Kind::Accessory, outfit.wardrobe_accessory->accessory_id);
    for (const auto& accessory : outfit.wardrobe_accessories)
        parts.emplace(Kind::Accessory, accessory.accessory_id);
}

} // namespace

SeenParts::SeenParts(const WrittenStory& story)
{
    const auto isLost = [](const auto& chapter) { return chapter.IsEnabled && !chapter.Slides; };
    // A copy, because the sizes before and after the erasing are compared below: if 10 of 10
    // outfits remain and all chapters are enabled, nothing is hidden.
    auto outfits = story.Outfits;
    std::erase_if(outfits, [&](const auto& outfit) { return !story.SeenOutfits.Has(outfit); });
    const bool isAllSeen = outfits.size() == story.Outfits.size() &&
                           std::ranges::all_of(story.Chapters, &WrittenStory::Chapter::IsEnabled);
    // Players see everything when nothing is hidden. An open chapter that can't be read may need everything, too.
    if (isAllSeen || std::ranges::any_of(story.Chapters, isLost))
        return;
    // Created only here, since Has answers yes to everything as long as there is no set. An early
    // return above therefore means that all is seen.
    _parts.emplace();
    // The slides can be dereferenced because an enabled chapter without them has already led to
    // the return above.
    for (const auto& chapter : story.Chapters)
        if (chapter.IsEnabled)
            for (const auto& slide : *chapter.Slides)
                AddSlide(slide, *_parts);
    for (const auto& outfit : outfits)
        AddOutfit(outfit, *_parts);
}

} // namespace Code
