#pragma once

#include "content/bundles/StoryBundles.h"
#include "core/ILocalizationManager.h"
#include "story/model/TranslatedRecords.h"

#include <set>

namespace Code {

class LanguageProvider;

// What a story and its chapter say, in each language that they have.
class BundledTexts
{
public:
    void Construct(LanguageProvider& languages, const ILocalizationManager& localization);

    Task<> Read(std::shared_ptr<StoryBundles> story, std::stop_token token) const;
    Task<> Read(std::shared_ptr<ChapterBundles> chapter, std::stop_token token) const;
    // Logs once what its slides say and the original lacks: players read that in another language, or not at all.
    Task<> Review(std::shared_ptr<const ChapterBundles> chapter, std::stop_token token);

    // In that language, or in the one that stands in for it.
    static QString Find(const OpenedBundles& open, const QString& table, int id, const QString& localeCode);
    // With the texts of the player's language.
    template <class T>
    Records<T> Translate(Records<T> written, const OpenedBundles& open) const
    {
        const auto locale = _localization->CurrentLocaleCode();
        if (!written || locale.isEmpty() || locale == "ru") // a program without players has no language
            return written;
        const auto translated = std::make_shared<std::vector<T>>(*written);
        for (auto& record : *translated)
            for (const auto& [table, text] : TablesInBundles<T>)
                if (const auto known = Find(open, table, record.id, locale); known != TextTables::NoLocalization)
                    Translation::Take(record.*text, known);
        return translated;
    }

private:
    QStringList Translations() const;

    LanguageProvider* _languages = nullptr;
    const ILocalizationManager* _localization = nullptr;
    std::set<std::pair<int, uint32_t>> _reviewed; // chapters, by id and version
};

} // namespace Code
