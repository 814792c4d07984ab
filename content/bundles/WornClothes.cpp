/*
 * Gathers the picture names of what the given people wear, from the story's records and the
 * wardrobe saves of one slot. For each person and kind of clothing, AddWorn picks one item and
 * adds its sprites to a common set, which drops duplicates.
 */
#include "content/bundles/WornClothes.h"

#include "save/WardrobeSaves.h"

namespace Code {

namespace {

// What was chosen, else what its owner begins with.
template <class Dto>
void AddWorn(std::set<QString>& pictures, const Records<Dto>& all, int person, const auto& saved)
{
    if (!all)
        return;
    const int chosen = saved ? CurrentItem(*saved) : 0;
    const Dto* worn = nullptr;
    // The chosen item wins wherever it stands in the list; the first main one only fills the gap
    // before it, or stays if the chosen one isn't found.
    for (const auto& one : *all)
        if (one.character == person && (one.id == chosen || (one.main && !worn)))
            worn = &one;
    if (!worn)
        return;
    for (const auto& image : worn->sprites)
        pictures.insert(image.sprite);
    // Only some kinds of records have a picture of their own besides the list.
    if constexpr (requires { worn->sprite; })
        pictures.insert(worn->sprite);
}

} // namespace

std::set<QString> PicturesOfWornClothes(
    const StoryRecords& records, StorySlot slot, const std::set<int>& people, WardrobeSaves& slotsService)
{
    std::set<QString> pictures;
    for (const int id : people) {
        const auto isHero = [id](const CharacterDto& one) { return one.id == id && one.main; };
        // The main character's clothes are saved under 0, while the records are still searched by
        // the real id.
        const int wearer = records.Characters && std::ranges::any_of(*records.Characters, isHero) ? 0 : id;
        AddWorn(pictures, records.SlicedCostumes, id, slotsService.Get<CostumesSaveData>(slot, wearer));
        AddWorn(pictures, records.HairStyles, id, slotsService.Get<HairStylesSaveData>(slot, wearer));
        AddWorn(pictures, records.Accessories, id, slotsService.Get<AccessoriesSaveData>(slot, wearer));
    }
    pictures.erase(QString());
    return pictures;
}

} // namespace Code
