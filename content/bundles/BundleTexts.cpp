/*
 * Keeps the texts of bundles by table, language and key. Load parses on a worker into a list of
 * its own and merges that into _tables when the worker is done; Get looks them up.
 */
#include "content/bundles/BundleTexts.h"

#include "platform/FrameLoop.h"

namespace Code {

Task<> BundleTexts::Load(
    Shared<Bundle> bundle, std::vector<QString> tables, QStringList languages, std::stop_token token)
{
    struct Read
    {
        QString table;
        QString language;
        Texts texts;
    };
    const auto read = [=] {
        std::vector<Read> all;
        for (const auto& table : tables)
            for (const auto& language : languages) {
                // Russian has the bare name: "menu" for "ru", but "menu_en" for "en".
                const auto name = language == "ru" ? table : table + '_' + language;
                if (const auto document = bundle->Read(name, AssetKind::Text); !document.isNull())
                    all.push_back({table, language, BundleXmlParser::Parse(document, name)});
            }
        return all;
    };
    for (const auto& [table, language, texts] : co_await OnWorker(read, token))
        if (!texts.isEmpty())
            _tables[table][language].insert(texts);
}

// Doesn't fall back to another language: a missing table, language or key gives NoLocalization.
QString BundleTexts::Get(const QString& table, const QString& key, const QString& language) const
{
    const auto languages = _tables.find(table);
    if (languages == _tables.end())
        return NoLocalization;
    const auto texts = languages->second.find(language);
    return texts == languages->second.end() ? NoLocalization : texts->second.value(key, NoLocalization);
}

} // namespace Code
