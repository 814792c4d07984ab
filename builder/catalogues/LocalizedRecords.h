#pragma once

#include "builder/checks/TakenIds.h"
#include "builder/common/Explain.h"
#include "builder/common/Required.h"
#include "core/ILocalizationManager.h"
#include "platform/Json.h"

#include <map>
#include <set>
#include <vector>

namespace Code {

// One thing's records, by language.
template <class T>
using LocalizedRecords = OrderedMap<QString, T>;

// Russian first, then English: the content server gives them where there is no translation, and what is wrong in a
// table is told of the language in which it was read first.
inline std::vector<QString> LocaleCodes(ILocalizationManager& localizationManager)
{
    std::vector<QString> codes{"ru", "en"};
    for (const auto& locale : localizationManager.GetLocales())
        if (locale.Code != "ru" && locale.Code != "en")
            codes.push_back(locale.Code);
    return codes;
}

// The tables of all languages. Where there is no translation, the content server gives the English table.
class ServedTables
{
public:
    // Throws when the server hasn't given the table.
    template <class T>
    const T& Take(const QString& table, const QString& locale, const Shared<T>& records)
    {
        const auto& taken = Required(records, table + " (" + locale + ')');
        _versions[table][locale] = qHash(Json::Write(taken));
        return taken;
    }
    std::set<QString> FindStandIns() const
    {
        std::set<QString> found;
        for (const auto& [table, versions] : _versions)
            for (const auto& [locale, version] : versions)
                if (const auto english = versions.find("en");
                    locale != "ru" && locale != "en" && english != versions.end() && english->second == version)
                    found.insert(NameTable(table, locale));
        return found;
    }

private:
    std::map<QString, std::map<QString, size_t>> _versions; // hashes, by table and language
};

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
