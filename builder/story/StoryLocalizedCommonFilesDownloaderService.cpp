#include "builder/story/StoryLocalizedCommonFilesDownloaderService.h"

#include "builder/common/XmlCreator.h"
#include "characters/LookDtoService.h"
#include "content/GlossaryArticleDto.h"
#include "features/glossary/IGlossaryDtoService.h"
#include "story/model/IStoriesServices.h"
#include "story/widgets/items/ItemModel.h"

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
    const StoryContent content{.storyId = story->id, .locale = locale, .token = token};
    TextFiles files;
    const auto write = [&](const char* name, const auto& records, auto text) {
        XmlCreator table(name, locale);
        for (const auto& record : records)
            table.AddElement(record.id, record.*text);
        files[table.FileName()] = table.CreateXMLFile();
        for (const auto& remark : table.Remarks())
            job.Remarks.Add(remark);
    };
    write("costumes_localized",
        co_await job.Take(_looks->GetCostumesDto(content), "костюмы", !story->isCompositeWardrobe), &CostumesDto::name);
    write("sliced_costumes_localized",
        co_await job.Take(_looks->GetCompositeCostumesDto(content), "костюмы", story->isCompositeWardrobe),
        &CompositePartCharacterDto::name);
    write(
        "hairstyles_localized", co_await job.Take(_looks->GetHairStylesDto(content), "причёски"), &HairStylesDto::name);
    write("appearances_localized",
        story->hasChoiceAppearance ? co_await job.Take(_looks->GetAppearancesDto(content), "внешность")
                                   : std::vector<AppearanceDto>(),
        &AppearanceDto::name);
    write("makeup_localized",
        story->supportsMakeup ? co_await job.Take(_looks->GetMakeupDto(content), "макияж") : std::vector<MakeupDto>(),
        &MakeupDto::name);
    write("accessories_localized", co_await job.Take(_looks->GetAccessoriesDto(content), "аксессуары"),
        &AccessoryDto::name);
    write("items_localized", co_await job.Take(_items->GetItemsDto(story->id, {}, locale, token), "вещи"),
        &ItemDto::name);
    const auto articles =
        co_await job.Take(_glossary->GetArticles(story->id, locale, token), "глоссарий", story->supportsGlossary);
    write("glossary_article_titles_localized", articles, &GlossaryArticleDto::title);
    write("glossary_article_texts_localized", articles, &GlossaryArticleDto::text);
    job.Texts[&job.Folders.Add("common_localized_texts_" + job.Param.StoryAbb.toLower(), ContentType::LocalizedText,
        BundleType::None)] = std::move(files);
}

} // namespace Code
