/*
 * Declares a service that yields the item models for a story's content as a task. Its helpers
 * arrive by reference and sit in raw pointers, null until then, so it does not own them.
 */
#pragma once

#include "story/model/ItemModel.h"

namespace Code {

class IAssetBundleService;
class ILoadImageFromWeb;
class IItemsDtoService;

class ItemsModelsService : public IItemsModelsService
{
public:
    void Construct(
        IItemsDtoService& dtoService, ILoadImageFromWeb& loadImageFromWeb, IAssetBundleService& assetBundleService);
    Task<Models<ItemModel>> GetItemsModels(StoryContent content, Progress progress) override;

private:
    IItemsDtoService* _dtoService = nullptr;
    ILoadImageFromWeb* _loadImageFromWeb = nullptr;
    IAssetBundleService* _assetBundleService = nullptr;
};

} // namespace Code
