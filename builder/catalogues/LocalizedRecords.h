#pragma once

#include "builder/checks/TakenIds.h"
#include "core/ILocalizationManager.h"
#include "platform/Json.h"

#include <map>
#include <vector>

namespace Code {

// One thing's records, by language.
template <class T>
using LocalizedRecords = OrderedMap<QString, T>;

inline std::vector<QString> LocaleCodes(ILocalizationManager& localizationManager)
{
    std::vector<QString> codes;
    for (const auto& locale : localizationManager.GetLocales())
        codes.push_back(locale.Code);
    return codes;
}

// `taken` tells of the ids that several have in one language.
template <class T>
void Collect(OrderedMap<int, LocalizedRecords<T>>& all, std::map<int, QString>& taken, const QString& locale,
    const std::vector<T>& records, int T::* id)
{
    for (const auto& record : records)
        if (!all[record.*id].try_emplace(locale, record).second)
            taken[record.*id] = TellTakenId(records, record.*id);
}

template <class T>
const T* FindRussian(const LocalizedRecords<T>& records)
{
    const auto found = records.find("ru");
    return found == records.end() ? nullptr : &found->second;
}

// To show a thing to whoever chooses what is built, even when it has no Russian record.
template <class T>
const T& RussianOrAny(const LocalizedRecords<T>& records)
{
    const auto* russian = FindRussian(records);
    return russian ? *russian : records.begin()->second;
}

} // namespace Code
