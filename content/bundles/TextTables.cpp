/*
 * Collects texts from the XML tables of bundles and looks them up by table, language and key. Load
 * may be called for several bundles, as their texts are merged.
 */
#include "content/bundles/TextTables.h"

#include "platform/FrameLoop.h"

namespace Code {

Task<> TextTables::Load(
    Shared<Bundle> bundle, std::vector<QString> tables, QStringList languages, std::stop_token token)
{
    struct Reading
    {
        QString table;
        QString language;
        Task<std::optional<Texts>> texts;
    };
    std::vector<Reading> all;
    for (const auto& table : tables)
        for (const auto& language : languages) {
            // Table "replicas" is asked for as "replicas" in "ru" and as "replicas_en" in "en".
            const auto name = language == "ru" ? table : table + '_' + language;
            all.push_back({table, language, BundleXmlParser::LoadAsync(bundle, name, token)});
        }
    // All readings are requested before the first is awaited. A table that is absent or empty
    // leaves the former texts untouched.
    for (const auto& [table, language, reading] : all)
        if (const auto texts = co_await reading; texts && !texts->isEmpty())
            _tables[table][language].insert(*texts);
}

QString TextTables::Get(const QString& table, const QString& key, const QString& language) const
{
    // Looked up with find, so that a miss adds no empty table.
    const auto languages = _tables.find(table);
    if (languages == _tables.end())
        return NoLocalization;
    const auto texts = languages->second.find(language);
    return texts == languages->second.end() ? NoLocalization : texts->second.value(key, NoLocalization);
}

} // namespace Code
