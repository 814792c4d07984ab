#pragma once

#include "core/ILocalizationManager.h"
#include "platform/Json.h"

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

// Of each id the first record in each language counts.
template <class T, class Id>
void Collect(OrderedMap<int, LocalizedRecords<T>>& all, const QString& locale, const std::vector<T>& records, Id id)
{
    for (const auto& record : records)
        all[record.*id].try_emplace(locale, record);
}

template <class T>
const T* FindRussian(const LocalizedRecords<T>& records)
{
    const auto found = records.find("ru");
    return found == records.end() ? nullptr : &found->second;
}

// For those who choose.
template <class T>
const T& RussianOrAny(const LocalizedRecords<T>& records)
{
    const auto* russian = FindRussian(records);
    return russian ? *russian : records.begin()->second;
}

} // namespace Code
