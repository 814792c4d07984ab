/*
 * Builds a story's item models from records that come either from the server or from the asset
 * bundles. Both kinds go through the same conversion, and only the sprite's path differs.
 */
#include "story/widgets/items/ItemsServices.h"

#include "content/IAssetBundleService.h"
#include "content/ILoadImageFromWeb.h"
#include "story/model/IStoriesServices.h"
#include "story/model/OrNothing.h"

namespace Code {

void ItemsModelsService::Construct(
    IItemsDtoService& dtoService, ILoadImageFromWeb& loadImageFromWeb, IAssetBundleService& assetBundleService)
{
    _dtoService = &dtoService;
    _loadImageFromWeb = &loadImageFromWeb;
    _assetBundleService = &assetBundleService;
}

Task<Models<ItemModel>> ItemsModelsService::GetItemsModels(StoryContent content, Progress progress)
{
    const bool isServer = content.delivery == ContentDelivery::Server;
    const auto records =
        isServer
            ? co_await OrNothing(_dtoService->GetItemsDto(content.storyId, progress, content.locale, content.token))
            : _assetBundleService->GetItemsDto(content.storyId);
    // No records and an empty list both give nothing, and the progress is then not reported as
    // complete.
    if (!records || records->empty())
        co_return std::nullopt;
    std::vector<Shared<ItemModel>> models;
    // A server sprite is turned into the path given by the image loader; a bundled one keeps the
    // path in its record.
    for (const auto& [id, name, sprite] : *records)
        models.push_back(std::make_shared<ItemModel>(id, name, isServer ? _loadImageFromWeb->PathOf(sprite) : sprite));
    Report(progress, 1);
    co_return models;
}

} // namespace Code
