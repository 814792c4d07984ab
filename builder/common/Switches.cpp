/*
 * Ties what a job makes to the flags of DownloadParam that turn it off. Bundles are matched by the
 * beginning of their name, text tables by name or beginning, and both lookups give a switch from
 * constant tables here, so callers may keep the result. FindOff goes the other way, from the flags
 * of one job to the names in the window.
 */
#include "builder/common/Switches.h"

#include <algorithm>

namespace Code {

namespace {

// The first match wins, so a longer beginning must stand before a shorter one that it contains:
// "audios_effects_1" also begins with "audios_", and would count as music if that came first.
const std::vector<std::pair<QString, Switch>> OfBundles{
    // by how their names begin
    {"backgrounds_", {&DownloadParam::IsBackgrounds, "Фоны"}},
    {"background_layers_", {&DownloadParam::IsBackgrounds, "Фоны"}},
    {"animated_backgrounds_", {&DownloadParam::IsBackgrounds, "Фоны"}},
    {"integral_characters_", {&DownloadParam::IsIntegralChars, "Герои целиком"}},
    {"sliced_characters_", {&DownloadParam::IsSlicedChars, "Герои слоями"}},
    {"character_emotions_", {&DownloadParam::IsSlicedChars, "Герои слоями"}},
    {"character_body_", {&DownloadParam::IsSlicedChars, "Герои слоями"}},
    {"audios_effects_", {&DownloadParam::IsSound, "Эффекты"}},
    {"audios_", {&DownloadParam::IsMusic, "Музыка"}},
};

const TextSwitch Lines{{&DownloadParam::IsReplicaText, "Реплики"}, "нет реплик"};
const TextSwitch Notices{{&DownloadParam::IsPopUpText, "Сообщения"}, "нет сообщений"};
const TextSwitch Names{{&DownloadParam::IsCharName, "Имена"}, "нет имён"};
const TextSwitch Answers{{&DownloadParam::IsChoices, "Выборы"}, "нет выборов"};
const TextSwitch Things{{&DownloadParam::IsItemsChoices, "Выбор вещей"}, "нет выбора вещей"};

} // namespace

const Switch* FindSwitch(const QString& bundle)
{
    const auto found = std::ranges::find_if(OfBundles, [&](const auto& one) { return bundle.startsWith(one.first); });
    return found == OfBundles.end() ? nullptr : &found->second;
}

// Tables that aren't named here, such as new ones, belong to the lines.
const TextSwitch& SwitchOf(const QString& table)
{
    if (table == "popup")
        return Notices;
    if (table == "speakers" || table == "characters")
        return Names;
    if (table.startsWith("choice"))
        return Answers;
    return table.startsWith("items_choices") ? Things : Lines;
}

std::vector<QString> FindOff(const DownloadParam& param)
{
    std::vector<QString> names;
    // IsOn points to a member, so for Names this reads param.IsCharName. The order here is that of
    // the returned names.
    for (const Switch* one : std::initializer_list<const Switch*>{&Lines, &Names, &Answers, &Things, &Notices})
        if (!(param.*one->IsOn))
            names.push_back(one->Name);
    if (param.IsRussian() && !param.IsSlides) // translations have no list
        names.push_back(ListOfSlides.Name);
    return names;
}

} // namespace Code
