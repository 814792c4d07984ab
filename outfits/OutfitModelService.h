#pragma once

#include "characters/IOutfitContainerService.h"
#include "outfits/OutfitDtoService.h"
#include "platform/Container.h"

#include <unordered_map>
#include <unordered_set>

namespace Code {

class AsyncResourceLoaderService;
class StoriesModelsStorage;

// All outfits and packs there are, made of the lists that came last. Who holds an outfit sees it change; one that is no
// more isn't sold any more.
class OutfitModelService : public IInitializable
{
public:
    void Construct(OutfitDtoService& dtoService, StoriesModelsStorage& stories, const AppSettingsConfig& settings,
        AsyncResourceLoaderService* files);
    void Initialize() override;

    // Outfits, packs or their sale may have changed.
    Event<> Changed;

    // False when none came; what was known stays. Of two readings the later one counts: its language is the present
    // one.
    Task<bool> LoadOutfits();
    Task<bool> LoadPacks();
    Task<bool> LoadShopData();

    // See IOutfitContainerService. What it finds isn't sold any more, until the outfits are read anew or another look
    // finds them whole.
    Task<std::optional<std::vector<int>>> FindUnwearable(std::vector<int> outfitIds);

    // What CharacterOutfitModel::Images stand for. None when that can't be told now.
    Task<std::vector<OrderedImagePath>> FindImages(std::vector<OrderedImagePath> images);

    bool IsLoaded() const { return _listed && _packRecords && _shopEntries; }
    const IOutfitContainerService::OutfitsByStory& GetAllOutfitModels() const { return _outfitsByStory; }
    const OrderedMap<int, Shared<PackWardrobeEntityModel>>& GetAllPackModels() const { return _packsOnSale; }
    Shared<CharacterOutfitModel> Find(int outfitId) const; // null: there is none

private:
    Task<std::optional<WardrobeEntityDto>> ReadPublished(QString address);
    Task<bool> LookUpPublished(std::vector<int> outfitIds);
    Task<bool> LookUpClothes(std::vector<int> outfitIds);
    // False when the server refuses it. What only takes long may still come.
    Task<bool> IsThere(QString picture) const;
    void Build();
    void BuildPacks();
    void BuildOutfits();
    bool HasCompositeWardrobe(int storyId) const;
    struct Sale
    {
        const PackWardrobeEntityModel* Pack = nullptr; // rather one that is on sale
        const ShopWardrobeEntityDto* Entry = nullptr;  // by itself
    };
    std::unordered_map<int, Sale> FindSales() const; // of each outfit
    // Whether something that the entry would bring can't be seen.
    bool IsUnseen(const ShopWardrobeEntityDto& entry) const;
    void TakeSale(const Sale& sale, CharacterOutfitModel& outfit) const;
    void TakeSale(const ShopWardrobeEntityDto& entry, IOutfitModel& model) const;

    OutfitDtoService* _dtoService = nullptr;
    StoriesModelsStorage* _stories = nullptr;
    const AppSettingsConfig* _settings = nullptr;
    AsyncResourceLoaderService* _files = nullptr;
    Subscription _catalogueChanges;

    int _outfitReadings = 0, _packReadings = 0;
    std::optional<std::vector<std::shared_ptr<CharacterOutfitModel>>> _listed; // the outfits of the last list
    std::unordered_set<int> _bare;                                             // those that lack a picture there
    std::unordered_set<int> _unseen;                                           // those, and whatever lacks clothes
    OutfitRecords<PackWardrobeEntityDto> _packRecords;
    OutfitRecords<ShopWardrobeEntityDto> _shopEntries;

    // All that there ever were: they may come back.
    std::map<int, std::shared_ptr<CharacterOutfitModel>> _outfits;
    std::map<int, std::shared_ptr<PackWardrobeEntityModel>> _packs;
    // Those that there are.
    IOutfitContainerService::OutfitsByStory _outfitsByStory;
    std::unordered_map<int, Shared<CharacterOutfitModel>> _byId;
    OrderedMap<int, Shared<PackWardrobeEntityModel>> _packsOnSale;
};

} // namespace Code
