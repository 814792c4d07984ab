#include "builder/story/LostClothes.h"

#include "outfits/OutfitClothes.h"
#include "platform/JsonValue.h"

#include <set>

namespace Code {

namespace {

std::set<int> FindSeen(const TextFiles& tables, const QString& name)
{
    std::set<int> seen;
    const auto table = tables.find(name);
    if (table == tables.end())
        return seen;
    const auto clothes = Json::Read<Json::Value>(table->second).value_or(Json::Value());
    for (const auto& one : clothes.Items())
        if (!one.Has(u"sprites") || !one["sprites"].Items().empty() || !one["sprite"].Text().isEmpty() ||
            one["main"].Bool())
            seen.insert(one["id"].Int());
    return seen;
}

} // namespace

QStringList FindLostClothes(
    const std::vector<WardrobeEntityDto>& outfits, const TextFiles& before, const TextFiles& now)
{
    QStringList lost;
    const auto look = [&](const char* table, const char* what, int CharacterOutfitModel::* piece) {
        const auto had = FindSeen(before, table), has = FindSeen(now, table);
        for (const auto& outfit : outfits)
            if (const int id = OutfitOf(outfit).*piece; had.contains(id) && !has.contains(id))
                lost += QString("%1 %2 или его картинка. Это часть наряда «%3», id %4, и он есть у игроков")
                            .arg(what)
                            .arg(id)
                            .arg(outfit.name, QString::number(outfit.id));
    };
    look("sliced_costumes_config.json", "костюм", &CharacterOutfitModel::OutfitId);
    look("hairstyles_config.json", "причёска", &CharacterOutfitModel::HairId);
    look("accessories_config.json", "аксессуар", &CharacterOutfitModel::AccessoryId);
    look("makeup_config.json", "макияж", &CharacterOutfitModel::MakeupId);
    return lost;
}

} // namespace Code
