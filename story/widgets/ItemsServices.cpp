/*
 * Gets a story's items in two steps: first the records, then a model for each. From the server,
 * the records come through the dto service and every sprite is loaded as a picture; otherwise both
 * come from the asset bundle service. The result is whole or nothing.
 */
#include "story/widgets/ItemsServices.h"

#include "content/IAssetBundleService.h"
#include "story/model/ContentRequests.h"
#include "story/model/LoadPicture.h"

namespace Code {

void ItemsDtoService::Construct(IAppServerService& appServerService, IRequestService& requestService)
{
    _appServerService = &appServerService;
    _requestService = &requestService;
}

Task<Shared<std::vector<ItemDto>>> ItemsDtoService::GetItemsDto(int storyId, Progress progress, QString locale)
{
    const auto path = QString("/Items/%1/?locale=%2").arg(storyId).arg(locale);
    return LoadContent<std::vector<ItemDto>>(
        *_requestService, GetContentUrl(*_appServerService, path), std::move(progress), {});
}

void ItemsModelsService::Construct(
    IItemsDtoService& dtoService, ILoadImageFromWeb& loadImageFromWeb, IAssetBundleService& assetBundleService)
{
    _dtoService = &dtoService;
    _loadImageFromWeb = &loadImageFromWeb;
    _assetBundleService = &assetBundleService;
}

Task<Models<ItemModel>> ItemsModelsService::GetItemsModels(
    int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString locale)
{
    const bool isServer = contentDelivery == ContentDelivery::Server;
    const auto records = isServer ? co_await _dtoService->GetItemsDto(storyId, progress, locale)
                                  : _assetBundleService->GetItemsDto(storyId);
    // No records and an empty list both count as no result.
    if (!records || records->empty())
        co_return std::nullopt;
    std::vector<Shared<ItemModel>> models;
    for (const auto& [id, name, sprite] : *records) {
        QString path = sprite;
        // A server's sprite has to be loaded first, and the path that comes of it goes into the
        // model. A bundle's is taken as it stands.
        if (isServer)
            path = co_await LoadPicture(*_loadImageFromWeb, sprite, "Item " + name, stop);
        // Looked at after each load, so a stop drops the models made so far, too.
        if (stop.stop_requested())
            co_return std::nullopt;
        models.push_back(std::make_shared<ItemModel>(id, name, path));
        // Of 4 records, the first reports 0.25 and the last 1.
        Report(progress, float(models.size()) / records->size());
    }
    co_return models;
}

} // namespace Code
