#include "builder/story/StoryLocalizedCommonFilesDownloaderService.h"

#include "builder/common/XmlCreator.h"
#include "characters/LookDtoService.h"
#include "features/glossary/GlossaryArticleDto.h"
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
        throw std::runtime_error("Selected ru locale! Please select another.");
    const auto& locale = job.Param.Locale;
    const StoryContent content{.storyId = story->id, .locale = locale, .token = token};
    TextFiles files;
    const auto write = [&](const char* name, const auto& records, auto text) {
        if (!records)
            return;
        XmlCreator table(name, locale);
        for (const auto& record : *records)
            table.AddElement(record.id, record.*text);
        files[table.FileName()] = table.CreateXMLFile();
    };
    write("costumes_localized", co_await _looks->GetCostumesDto(content), &CostumesDto::name);
    write("sliced_costumes_localized", co_await _looks->GetNewCostumesDto(content), &CompositePartCharacterDto::name);
    write("hairstyles_localized", co_await _looks->GetHairStylesDto(content), &HairStylesDto::name);
    if (story->hasChoiceAppearance)
        write("appearances_localized", co_await _looks->GetAppearancesDto(content), &AppearanceDto::name);
    if (story->supportsMakeup)
        write("makeup_localized", co_await _looks->GetMakeupDto(content), &MakeupDto::name);
    write("accessories_localized", co_await _looks->GetAccessoriesDto(content), &AccessoryDto::name);
    write("items_localized", co_await _items->GetItemsDto(story->id, {}, locale, token), &ItemDto::name);
    const auto articles = co_await _glossary->GetArticlesFromCache(story->id, locale, token);
    write("glossary_article_titles_localized", articles, &GlossaryArticleDto::title);
    write("glossary_article_texts_localized", articles, &GlossaryArticleDto::text);
    job.Texts[&job.Folders.Add("common_localized_texts_" + job.Param.StoryAbb.toLower(), ContentType::LocalizedText,
        BundleType::None)] = std::move(files);
}

} // namespace Code
