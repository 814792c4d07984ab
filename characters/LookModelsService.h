/*
 * Declares the service that gives out look models and the state it keeps between calls. The order
 * is Construct, Initialize, then for each story the four Preload calls before their matching Get
 * calls; the remaining Get calls stand alone. The preloaded lists connect the two steps, and
 * _inOutfits with its subscription keeps the marks on built models up to date.
 */
#pragma once

#include "characters/ILookModelsService.h"
#include "characters/LookDtoService.h"
#include "characters/OutfitMarking.h"
#include "platform/Container.h"
#include "platform/Event.h"

namespace Code {

class IAssetBundleService;
class ILoadImageFromWeb;
class IOutfitContainerService;
struct CharacterOutfitModel;
// The declaration is enough for naming the return type below. LookModelsService.cpp includes
// LookKinds.h before it instantiates BuildWithOutfits, where the Model has to be known.
template <class Dto>
struct LookKind;

class LookModelsService : public ILookModelsService, public IInitializable
{
public:
    void Construct(LookDtoService& dtoService, ILoadImageFromWeb& loadImageFromWeb,
        IAssetBundleService& assetBundleService, IOutfitContainerService* outfitContainerService);
    void Initialize() override;

    // Await each of these before the Get method of the same kind, which doesn't fetch from the
    // server itself.
    Task<> PreloadMakeupDto(StoryContent content) override;
    Task<> PreloadHairStylesDto(StoryContent content) override;
    Task<> PreloadAccessoriesDto(StoryContent content) override;
    Task<> PreloadCompositeCostumesDto(StoryContent content) override;

    // A result without a value means no records or a stopped token, which differs from an empty
    // list.
    Task<Models<MakeupModel>> GetMakeupModels(StoryContent content, Progress progress) override;
    Task<Models<CompositeCostumeModel>> GetHairStylesModels(StoryContent content, Progress progress) override;
    Task<Models<AccessoryModel>> GetAccessoriesModels(StoryContent content, Progress progress) override;
    Task<Models<CompositeCostumeModel>> GetCompositeCostumesModels(StoryContent content, Progress progress) override;
    Task<Models<CostumesModel>> GetCostumesModels(StoryContent content, Progress progress) override;
    Task<Models<EmotionModel>> GetEmotionsModels(StoryContent content, Progress progress) override;
    Task<Models<BodyModel>> GetBodiesModels(StoryContent content, Progress progress) override;
    Task<Models<AppearanceModel>> GetAppearancesModels(StoryContent content, Progress progress) override;
    // The lists are taken by value, as the search strikes off the characters it has found.
    Task<Models<FavoriteWardrobeModel>> GetFavoriteWardrobeModels(
        StoryContent content, std::vector<int> characterIds, std::vector<int> chapterIds) override;

private:
    using ItemIdInOutfit = int CharacterOutfitModel::*;
    // inBundles is the getter that takes the story's id and is used when the server doesn't
    // deliver the content. itemId names the outfit field for this kind and is also the key in
    // _inOutfits, so two kinds must not share one.
    template <class Dto>
    Task<Models<typename LookKind<Dto>::Model>> BuildWithOutfits(StoryContent content, Progress progress,
        LookRecords<Dto> fromServer, LookRecords<Dto> (IAssetBundleService::*inBundles)(int) const,
        ItemIdInOutfit itemId);

    // Not owned, and null until Construct has run.
    LookDtoService* _dtoService = nullptr;
    ILoadImageFromWeb* _loadImageFromWeb = nullptr;
    IAssetBundleService* _assetBundleService = nullptr;
    IOutfitContainerService* _outfitContainerService = nullptr; // none while outfits can't be had

    // Of the last preload, whichever story it was for.
    LookRecords<MakeupDto> _makeupDtoFromServer;
    LookRecords<HairStylesDto> _hairStylesDtoFromServer;
    LookRecords<AccessoryDto> _accessoriesFromServerDto;
    // Layered costumes only.
    LookRecords<CompositePartCharacterDto> _costumesDtoFromServer;
    std::vector<OutfitPieces> _inOutfits; // of the last story, which may be open for long: each change marks them anew
    // Declared after _inOutfits and so destroyed before it, as the handler reads that list.
    Subscription _outfitChanges;
};

} // namespace Code
