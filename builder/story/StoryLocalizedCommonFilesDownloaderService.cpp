#include "builder/story/StoryLocalizedCommonFilesDownloaderService.h"

#include "builder/common/Required.h"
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
        job.Remarks += table.Remarks();
    };
    write("costumes_localized",
        RequiredIf(!story->isCompositeWardrobe, co_await _looks->GetCostumesDto(content), "костюмы"),
        &CostumesDto::name);
    write("sliced_costumes_localized",
        RequiredIf(story->isCompositeWardrobe, co_await _looks->GetCompositeCostumesDto(content), "костюмы"),
        &CompositePartCharacterDto::name);
    write(
        "hairstyles_localized", Required(co_await _looks->GetHairStylesDto(content), "причёски"), &HairStylesDto::name);
    write("appearances_localized",
        story->hasChoiceAppearance ? Required(co_await _looks->GetAppearancesDto(content), "внешность")
                                   : std::vector<AppearanceDto>(),
        &AppearanceDto::name);
    write("makeup_localized",
        story->supportsMakeup ? Required(co_await _looks->GetMakeupDto(content), "макияж") : std::vector<MakeupDto>(),
        &MakeupDto::name);
    write("accessories_localized", Required(co_await _looks->GetAccessoriesDto(content), "аксессуары"),
        &AccessoryDto::name);
    write("items_localized", Required(co_await _items->GetItemsDto(story->id, {}, locale, token), "вещи"),
        &ItemDto::name);
    const auto articles =
        RequiredIf(story->supportsGlossary, co_await _glossary->GetArticles(story->id, locale, token), "глоссарий");
    write("glossary_article_titles_localized", articles, &GlossaryArticleDto::title);
    write("glossary_article_texts_localized", articles, &GlossaryArticleDto::text);
    job.Texts[&job.Folders.Add("common_localized_texts_" + job.Param.StoryAbb.toLower(), ContentType::LocalizedText,
        BundleType::None)] = std::move(files);
}

} // namespace Code
