#pragma once

#include "characters/IOutfitContainerService.h"
#include "outfits/OutfitRecords.h"
#include "platform/Container.h"
#include "platform/Routine.h"
#include "save/IPlayerMemory.h"

#include <set>

namespace Code {

class IInGamePurchasesService;
class IOutfitAssetBundlesService;
class ILocalizationManager;
class OutfitDtoService;
class OutfitModelService;

class OutfitContainerService : public IOutfitContainerService,
                               public IPlayerMemory,
                               public IInitializable,
                               public IDisposable
{
public:
    void Construct(OutfitDtoService& dtoService, OutfitModelService& models, IInGamePurchasesService& purchases,
        ILocalizationManager& localization, IOutfitAssetBundlesService& bundles);
    void Initialize() override;
    void Dispose() override { _life.request_stop(); }
    std::stop_token Life() const { return _life.get_token(); }
    void BeginPlayer() override;

    // Reads all lists anew, however long the server takes. Ends when they are there, or after some seconds.
    Task<> LoadForMenu();

    bool IsLoaded() const override;
    OutfitsByStory GetAllOutfits() const override;
    OutfitsByStory GetAllPurchasedOutfits() const override;
    OutfitsByStory GetAllShopOutfits() const override;
    OutfitsByStory GetAllBoxOutfits() const override;
    std::vector<Shared<CharacterOutfitModel>> GetAllRemainingOutfitsFromBox() const override;
    bool IsBoxWon() const override;
    OrderedMap<int, Shared<PackWardrobeEntityModel>> GetAllPackModels() const override;
    Shared<CharacterOutfitModel> GetOutfitModelById(int id) const override;
    bool IsPurchased(int outfitId) const override;
    bool HasPurchasedOutfitsForStory(int storyId) const override;
    bool HasPurchasedOutfitsForCharacter(int storyId, int characterId) const override;

    Task<bool> Load() override;
    Task<bool> RefreshData() override;
    Task<bool> FetchShopData() override;
    Task<std::optional<std::vector<int>>> FindUnwearable(std::vector<int> outfitIds) override;
    Task<bool> LoadWheelBoxAsync() override;
    QString GetWheelBoxCharactersIconUrl() const override { return _boxIcon; }
    void ReceiveOutfits(std::vector<int> outfitIds) override;

private:
    void LoadAnew();
    Task<> LoadDue(std::stop_token stop);
    OutfitsByStory Select(const std::function<bool(const CharacterOutfitModel&)>& isWanted) const;

    OutfitDtoService* _dtoService = nullptr;
    OutfitModelService* _models = nullptr;
    IInGamePurchasesService* _purchases = nullptr;
    ILocalizationManager* _localization = nullptr;
    IOutfitAssetBundlesService* _bundles = nullptr;
    Subscriptions _subscriptions;

    QString _boxIcon;
    std::set<int> _inBox;
    bool _isOwnedKnown = false;
    std::vector<std::function<Task<bool>()>> _due; // what the server hasn't told yet

    std::stop_source _life, _player;
    Routine _loading, _pause;
};

} // namespace Code
