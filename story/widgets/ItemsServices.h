/*
 * Declares the two services behind a story's items: one fetches the records, the other uses it to
 * build models with pictures.
 */
#pragma once

#include "story/widgets/ItemModel.h"

namespace Code {

class IAppServerService;
class IAssetBundleService;
class ILoadImageFromWeb;
class IRequestService;

class ItemsDtoService : public IItemsDtoService
{
public:
    // Has to come before the first request, which dereferences both pointers. Neither service is
    // owned, so they must outlive this one.
    void Construct(IAppServerService& appServerService, IRequestService& requestService);
    Task<Shared<std::vector<ItemDto>>> GetItemsDto(int storyId, Progress progress, QString locale) override;

private:
    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
};

class ItemsModelsService : public IItemsModelsService
{
public:
    void Construct(
        IItemsDtoService& dtoService, ILoadImageFromWeb& loadImageFromWeb, IAssetBundleService& assetBundleService);
    // Gives std::nullopt for a story without items as well as after a stop, so callers can't tell
    // these apart.
    Task<Models<ItemModel>> GetItemsModels(
        int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString locale) override;

private:
    IItemsDtoService* _dtoService = nullptr;
    ILoadImageFromWeb* _loadImageFromWeb = nullptr;
    IAssetBundleService* _assetBundleService = nullptr;
};

} // namespace Code
