/*
 * Builds the translated text tables for a story's looks, things and glossary, and puts them into
 * one text folder of the job. Each kind of record goes the same way: it is read in the job's
 * language, compared as a whole with the English table, and then written record by record against
 * the Russian one. Beside each table goes a second one with marks of the Russian texts. Tables
 * that can't be had are noted in the job, so one refusal doesn't stop the rest, and the review of
 * the translation comes last.
 */
#include "builder/story/StoryLocalizedCommonFilesDownloaderService.h"

#include "builder/checks/StoryReview.h"
#include "builder/checks/TranslationChecks.h"
#include "builder/common/XmlCreator.h"
#include "characters/LookDtoService.h"
#include "features/glossary/IGlossaryDtoService.h"
#include "platform/Text.h"
#include "story/model/IStoriesServices.h"
#include "story/model/ItemModel.h"
#include "story/model/TranslatedRecords.h"

#include <set>

namespace Code {

void StoryLocalizedCommonFilesDownloaderService::Construct(
    LookDtoService& looks, IItemsDtoService& items, IGlossaryDtoService& glossary, const StoryReview& review)
{
    _review = &review;
    _looks = &looks;
    _items = &items;
    _glossary = &glossary;
}

Task<> StoryLocalizedCommonFilesDownloaderService::DownloadLocalizedCommonFiles(
    Shared<StoryModel> story, Chapters chapters, StoryJob& job, std::stop_token token)
{
    // The check stands before the folder is added, so a refused job is left as it was.
    if (job.Param.IsRussian())
        throw std::runtime_error("Перевод общего собирают не по-русски: выберите другой язык");
    const auto& locale = job.Param.Locale;
    const StoryContent translated{.storyId = story->id, .locale = locale, .token = token};
    const StoryContent english{.storyId = story->id, .locale = "en", .token = token};
    const StoryContent original{.storyId = story->id, .locale = "ru", .token = token};
    auto& folder = job.Folders.Add(
        "common_localized_texts_" + job.Param.StoryAbb.toLower(), ContentType::LocalizedText, BundleType::None);
    // The key is the folder's address. A std::map keeps this reference valid when other folders
    // get their texts later.
    auto& files = job.Texts[&folder];
    // Only translated texts are written: for the others the game shows the Russian ones. A text that has lost its
    // translation keeps the one that readers have, unless that was made from another Russian text.
    const auto write = [&]<class T>(
                           const char* content, const std::vector<T>& records, const std::vector<T>& originals) {
        QStringList lost;
        // A record type may fill several tables, each from its own text field. What is lost is
        // gathered over all of them, so that the writer gets one remark for the type.
        for (const auto& [name, text] : TablesInBundles<T>) {
            XmlCreator table(name, locale), marks(name, locale + '_' + OriginalMarks);
            std::set<int> known;
            for (const auto& record : records) {
                // A record without a Russian counterpart is compared with a null string.
                const auto written = std::ranges::find(originals, record.id, &T::id);
                if (IsLeftRussian(record.*text, written == originals.end() ? QString() : (*written).*text))
                    continue;
                table.AddElement(record.id, record.*text);
                known.insert(record.id);
            }
            for (const auto& record : originals) {
                // Each Russian record gets its mark, translated or not, so this has to stay above
                // the `continue`.
                marks.AddElement(record.id, MarkOf(record.*text));
                // A translation written just now wins over the former one, and null means that
                // there is none to keep.
                const auto former = job.Former.Find(name, record.id, record.*text);
                if (known.contains(record.id) || former.isNull())
                    continue;
                table.AddElement(record.id, former);
                lost += "«" + InOneLine(former).left(40) + "»";
            }
            files[table.FileName()] = table.CreateXMLFile();
            files[marks.FileName()] = marks.CreateXMLFile();
            for (const auto& remark : table.Remarks())
                job.Remarks.Add(remark);
        }
        if (lost.isEmpty())
            return;
        job.Copied.insert(folder.Record.BundleName);
        job.Remarks.Add(QString("%1/%2 (%3): перевод пропал, и игроки видят прежний: %4")
                .arg(content)
                .arg(story->id)
                .arg(locale, lost.join(", ")));
    };
    // `get` reads the table in the language that it is told. Where there is none, the server gives the English one,
    // which is no translation into another language: the game finds it by itself.
    const auto writeTexts = [&](const char* content, const char* what, bool isNeeded, auto get) -> Task<> {
        auto records = co_await job.Take(get(translated), what, isNeeded);
        // The tables are compared whole, as JSON: a single differing record keeps them all. After
        // clearing, `write` still runs, because the marks are needed and former translations may
        // fill the table.
        if (locale != "en" && Json::Write(records) == Json::Write(co_await job.Take(get(english), what, isNeeded)))
            records.clear();
        write(content, records, co_await job.Take(get(original), what, isNeeded));
    };
    const auto of = [this](auto getter) {
        return [this, getter](const StoryContent& content) { return (_looks->*getter)(content); };
    };
    const bool isComposite = story->isCompositeWardrobe;
    // Both costume tables are asked for, but the one that doesn't fit the story's kind of wardrobe
    // may be absent without failing the job.
    co_await writeTexts("Costumes", "костюмы", !isComposite, of(&LookDtoService::GetCostumesDto));
    co_await writeTexts("outfits", "костюмы", isComposite, of(&LookDtoService::GetCompositeCostumesDto));
    co_await writeTexts("Hairstyles", "причёски", true, of(&LookDtoService::GetHairStylesDto));
    // Without the flag nothing is read or written here, whereas the glossary below is always asked
    // for and its flag only decides whether its absence matters.
    if (story->hasChoiceAppearance)
        co_await writeTexts("Appearance", "внешность", true, of(&LookDtoService::GetAppearancesDto));
    if (story->supportsMakeup)
        co_await writeTexts("Makeups", "макияж", true, of(&LookDtoService::GetMakeupDto));
    co_await writeTexts("Accessories", "аксессуары", true, of(&LookDtoService::GetAccessoriesDto));
    co_await writeTexts("Items", "вещи", true,
        [&](const StoryContent& content) { return _items->GetItemsDto(story->id, {}, content.locale, token); });
    co_await writeTexts("GlossaryArticles", "глоссарий", story->supportsGlossary,
        [&](const StoryContent& content) { return _glossary->GetArticles(story->id, content.locale, token); });
    co_await _review->ReadTranslation(story, chapters, locale, job, token);
}

} // namespace Code
