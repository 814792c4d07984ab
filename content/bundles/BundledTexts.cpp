/*
 * Loads the text tables of a story and its chapter, and finds the text that belongs to a table and
 * an id. Both Read overloads pick the fitting bundles and load them into the Texts kept beside
 * them; Find and Translate then look there, so a Read has to end before its texts can be found.
 * Review goes through the same chapter texts on a worker, and only logs.
 */
#include "content/bundles/BundledTexts.h"

#include "content/LocalizedFields.h"
#include "core/LanguageProvider.h"
#include "platform/LoggedGaps.h"
#include "story/model/SlideTextTables.h"

namespace Code {

void BundledTexts::Construct(LanguageProvider& languages, const ILocalizationManager& localization)
{
    _languages = &languages;
    _localization = &localization;
}

Task<> BundledTexts::Read(std::shared_ptr<StoryBundles> story, std::stop_token token) const
{
    const auto tables = NamesOfTablesInBundles();
    std::vector<Task<>> reading;
    // Only translations are taken from a story's bundles, and Russian is not among the languages
    // asked for.
    story->Bundles.ForEach([&](const AssetBundlesData& entry, const Shared<Bundle>& bundle) {
        if (IsTranslation(entry))
            reading.push_back(story->Texts.Load(bundle, tables, Translations(), token));
    });
    return WhenAll(std::move(reading));
}

Task<> BundledTexts::Read(std::shared_ptr<ChapterBundles> chapter, std::stop_token token) const
{
    const auto tables = SlideTextTables::Names();
    std::vector<Task<>> reading;
    chapter->Bundles.ForEach([&](const AssetBundlesData& entry, const Shared<Bundle>& bundle) {
        // A text bundle that is no translation is loaded as Russian alone.
        if (IsText(entry))
            reading.push_back(
                chapter->Texts.Load(bundle, tables, IsTranslation(entry) ? Translations() : QStringList{"ru"}, token));
    });
    return WhenAll(std::move(reading));
}

Task<> BundledTexts::Review(std::shared_ptr<const ChapterBundles> chapter, std::stop_token token)
{
    // The insertion comes second, so a chapter without slides isn't marked and can still be
    // reviewed once it has them.
    if (!chapter->Configs.Slides || !_reviewed.insert({chapter->Data.ChapterId, chapter->Data.FolderVersion}).second)
        return Finished();
    const auto review = [chapter] {
        LoggedGaps missing;
        const auto look = [&](const SlideTextTables::Place& place, const QString& text) {
            const auto key = QString::number(place.Id);
            if (!text.isEmpty() && !place.IsOfAnswer &&
                chapter->Texts.Get(place.TableName(), key, "ru") == TextTables::NoLocalization)
                missing.Add(QString("There is no Russian text for %1 in \"%2\"").arg(key, place.TableName()));
        };
        for (const auto& slide : *chapter->Configs.Slides)
            SlideTextTables::ForEachText(slide, look);
    };
    return OnWorker(review, std::move(token));
}

QStringList BundledTexts::Translations() const
{
    auto languages = _languages->AvailableLanguages();
    languages.removeOne("ru");
    return languages;
}

QString BundledTexts::Find(const OpenedBundles& open, const QString& table, int id, const QString& localeCode)
{
    const auto key = QString::number(id);
    // Language comes before place: the story's text in the first language wins over the chapter's
    // in the second. Within one language the chapter wins.
    for (const auto& language : LanguagesFor(localeCode))
        for (const auto* texts :
            {open.Chapter ? &open.Chapter->Texts : nullptr, open.Story ? &open.Story->Texts : nullptr})
        {
            const auto text = texts ? texts->Get(table, key, language) : TextTables::NoLocalization;
            const bool isGap = language != "ru" && text.trimmed().isEmpty(); // then the next language is tried
            if (text != TextTables::NoLocalization && !isGap)
                return text;
        }
    return TextTables::NoLocalization;
}

} // namespace Code
