#include "builder/story/StoryLocalizedCommonFilesDownloaderService.h"

#include "builder/checks/TranslationChecks.h"
#include "builder/common/XmlCreator.h"
#include "characters/LookDtoService.h"
#include "content/GlossaryArticleDto.h"
#include "features/glossary/IGlossaryDtoService.h"
#include "story/model/IStoriesServices.h"
#include "story/model/ItemModel.h"

namespace Code {

void StoryLocalizedCommonFilesDownloaderService::Construct(
    LookDtoService& looks, IItemsDtoService& items, IGlossaryDtoService& glossary)
{
    _looks = &looks;
    _items = &items;
    _glossary = &glossary;
}

Task<> StoryLocalizedCommonFilesDownloaderService::DownloadLocalizedCommonFiles(
    Shared<StoryModel> story, StoryJob& job, std::stop_token token)
{
    if (job.Param.IsRussian())
        throw std::runtime_error("Перевод общего собирают не по-русски: выберите другой язык");
    const auto& locale = job.Param.Locale;
    const StoryContent translated{.storyId = story->id, .locale = locale, .token = token};
    const StoryContent original{.storyId = story->id, .locale = "ru", .token = token};
    TextFiles files;
    // What isn't translated stays out: the reader has the original's.
    const auto write = [&](const char* name, const auto& records, const auto& originals, auto text) {
        XmlCreator table(name, locale);
        for (const auto& record : records) {
            const auto known = std::ranges::find(originals, record.id, [](const auto& one) { return one.id; });
            if (!IsLeftRussian(record.*text, known == originals.end() ? QString() : (*known).*text))
                table.AddElement(record.id, record.*text);
        }
        files[table.FileName()] = table.CreateXMLFile();
        for (const auto& remark : table.Remarks())
            job.Remarks.Add(remark);
    };
    // `get` is told the language.
    const auto writeNames = [&](const char* name, const char* what, bool isNeeded, auto get, auto text) -> Task<> {
        const auto records = co_await job.Take(get(translated), what, isNeeded);
        write(name, records, co_await job.Take(get(original), what, isNeeded), text);
    };
    const auto of = [this](auto getter) {
        return [this, getter](const StoryContent& content) { return (_looks->*getter)(content); };
    };
    const bool isComposite = story->isCompositeWardrobe;
    co_await writeNames(
        "costumes_localized", "костюмы", !isComposite, of(&LookDtoService::GetCostumesDto), &CostumesDto::name);
    co_await writeNames("sliced_costumes_localized", "костюмы", isComposite,
        of(&LookDtoService::GetCompositeCostumesDto), &CompositePartCharacterDto::name);
    co_await writeNames(
        "hairstyles_localized", "причёски", true, of(&LookDtoService::GetHairStylesDto), &HairStylesDto::name);
    if (story->hasChoiceAppearance)
        co_await writeNames(
            "appearances_localized", "внешность", true, of(&LookDtoService::GetAppearancesDto), &AppearanceDto::name);
    if (story->supportsMakeup)
        co_await writeNames("makeup_localized", "макияж", true, of(&LookDtoService::GetMakeupDto), &MakeupDto::name);
    co_await writeNames(
        "accessories_localized", "аксессуары", true, of(&LookDtoService::GetAccessoriesDto), &AccessoryDto::name);
    co_await writeNames(
        "items_localized", "вещи", true,
        [&](const StoryContent& content) { return _items->GetItemsDto(story->id, {}, content.locale, token); },
        &ItemDto::name);
    const auto getArticles = [&](const QString& language) {
        return job.Take(_glossary->GetArticles(story->id, language, token), "глоссарий", story->supportsGlossary);
    };
    const auto articles = co_await getArticles(locale), originals = co_await getArticles("ru");
    write("glossary_article_titles_localized", articles, originals, &GlossaryArticleDto::title);
    write("glossary_article_texts_localized", articles, originals, &GlossaryArticleDto::text);
    job.Texts[&job.Folders.Add("common_localized_texts_" + job.Param.StoryAbb.toLower(), ContentType::LocalizedText,
        BundleType::None)] = std::move(files);
}

} // namespace Code
