/*
 * Compares the wardrobe's tables as players have them with the new ones, and words a line for each
 * part of an outfit that was there with a picture and no longer is. Both sides go through
 * FindSeen, so a part that was never there isn't reported as lost.
 */
#include "builder/story/LostClothes.h"

#include "platform/JsonValue.h"

#include <set>

namespace Code {

namespace {

std::set<int> FindSeen(const TextFiles& tables, const QString& name)
{
    std::set<int> seen;
    const auto table = tables.find(name);
    // No table, like one that can't be parsed, gives an empty set: before, it means nothing to
    // lose; now, it means that all is lost.
    if (table == tables.end())
        return seen;
    const auto clothes = Json::Read<Json::Value>(table->second).value_or(Json::Value());
    // An entry without "sprites" counts as it is. One that has the field needs a sprite in it, a
    // "sprite" name or "main": {"id": 7, "sprites": []} is not seen, {"id": 8} is.
    for (const auto& one : clothes.Items())
        if (!one.Has(u"sprites") || !one["sprites"].Items().empty() || !one["sprite"].Text().isEmpty() ||
            one["main"].Bool())
            seen.insert(one["id"].Int());
    return seen;
}

} // namespace

QStringList FindLostClothes(const std::vector<OutfitSetConfig>& outfits, const TextFiles& before, const TextFiles& now)
{
    QStringList lost;
    const auto look = [&](const char* table, const char* what, auto partsOf) {
        // With 3 and 5 before and only 3 now, an outfit with 5 gets a line, and one with 9 gets
        // none. A part shared by two outfits is told for both.
        const auto had = FindSeen(before, table), has = FindSeen(now, table);
        for (const auto& outfit : outfits)
            for (const int id : partsOf(outfit))
                if (had.contains(id) && !has.contains(id))
                    lost += QString("%1 %2 или его картинка. Это часть наряда «%3», id %4, и он есть у игроков")
                                .arg(what)
                                .arg(id)
                                .arg(outfit.GetOutfitName("ru"), QString::number(outfit.Id));
    };
    const auto idsOf = [](const std::vector<OutfitPartConfig>& parts) {
        std::vector<int> ids;
        std::ranges::transform(parts, std::back_inserter(ids), &OutfitPartConfig::Id);
        return ids;
    };
    look("sliced_costumes_config.json", "костюм", [](const OutfitSetConfig& outfit) {
        return outfit.CostumeData ? std::vector{outfit.CostumeData->Id} : std::vector<int>();
    });
    look("hairstyles_config.json", "причёска", [&](const auto& outfit) { return idsOf(outfit.HairstylesData); });
    look("accessories_config.json", "аксессуар", [&](const auto& outfit) { return idsOf(outfit.AccessoriesData); });
    look("makeup_config.json", "макияж", [](const OutfitSetConfig& outfit) { return std::vector{outfit.MakeupId}; });
    return lost;
}

} // namespace Code
