/*
 * Sorts the published files of one language into texts and marks by table name, and gives out an
 * old translation only while its mark still fits the Russian text. The constructor fills both maps
 * once, and the lookups just read them.
 */
#include "builder/story/FormerTranslation.h"

#include "builder/checks/TranslationChecks.h"
#include "builder/common/XmlCreator.h"
#include "platform/Log.h"

#include <algorithm>

namespace Code {

FormerTranslation::FormerTranslation(const std::map<QString, QByteArray>& files, const QString& locale)
{
    // What chapters share lies in one bundle for all languages, with marks for each.
    const QString ownMarks = locale + '_' + OriginalMarks;
    // The key is the file name without its language ending, so a text and its mark meet under the
    // same table.
    for (const auto& [name, content] : files)
        for (auto& [language, texts] : {std::pair(locale, &_texts), {OriginalMarks, &_marks}, {ownMarks, &_marks}})
            if (const auto ending = XmlCreator({}, language).FileName(); name.endsWith(ending))
                try {
                    (*texts)[name.chopped(ending.size())] = BundleXmlParser::Parse(content, name);
                } catch (const std::exception& error) { // a damaged table counts as none
                    Log::Error(name + ": " + error.what());
                }
}

bool FormerTranslation::IsEmpty() const
{
    // Tables without a single text count as nothing, and so does having no tables at all.
    return std::ranges::all_of(_texts, [](const auto& table) { return table.second.isEmpty(); });
}

QString FormerTranslation::Find(const QString& table, int id, const QString& russian) const
{
    if (russian.trimmed().isEmpty())
        return {};
    const auto get = [&](const auto& tables) {
        const auto found = tables.find(table);
        return found == tables.end() ? QString() : found->second.value(QString::number(id));
    };
    const auto mark = get(_marks), text = get(_texts);
    // An id without a mark gives a null mark, which lets the text pass. A mark that differs from
    // that of today's Russian text turns the answer into null.
    return (mark.isNull() || mark == MarkOf(russian)) && !IsLeftRussian(text, russian) ? text : QString();
}

} // namespace Code
