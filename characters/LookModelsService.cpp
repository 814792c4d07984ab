/*
 * Turns look records into models, taking them from the content server or from asset bundles as the
 * story's delivery says. Makeup, hairstyles, accessories and layered costumes need two steps: a
 * Preload call keeps the server's records, then the Get call builds from them through
 * BuildWithOutfits. The other kinds fetch within their Get call. Either way BuildModels fills the
 * models, corrects bundle prices, finds images and drops priced items without a picture. With an
 * outfit service, what BuildWithOutfits made is also kept in _inOutfits, to be marked again when
 * outfits change.
 */
#include "characters/LookModelsService.h"

#include "characters/IOutfitContainerService.h"
#include "characters/LookKinds.h"
#include "characters/OutfitMarking.h"
#include "content/IAssetBundleService.h"
#include "content/ILoadImageFromWeb.h"
#include "platform/LoggedGaps.h"
#include "story/model/OrNothing.h"

namespace Code {

namespace {

// What one build needs at hand. Content and progress are copies, so they hold while a coroutine
// waits; the two services are references and must outlive the call.
struct Call
{
    ILoadImageFromWeb& images;
    const IAssetBundleService& bundles;
    StoryContent content;
    Progress progress;

    bool IsServer() const { return content.delivery == ContentDelivery::Server; }
    // With server delivery a sprite has to be turned into a path first; in bundles the sprite is
    // the path already.
    QString PathOf(const QString& sprite) const { return IsServer() ? images.PathOf(sprite) : sprite; }
};

// However a build ends, its progress is complete.
struct ReportsEnd
{
    // A reference, so this must not outlive the Call whose progress it reports.
    const Progress& progress;
    ~ReportsEnd() { Report(progress, 1); }
};

// The overload for CostumesDto is preferred to this template, so just whole-picture costumes can
// fail the test. It has to come before their FindImages, which dereferences the optional list. A
// list that is there but empty passes.
template <class Dto>
bool HasPictures(const Dto&)
{
    return true;
}
bool HasPictures(const CostumesDto& dto)
{
    return dto.sprites.has_value();
}

template <class Dto>
std::vector<OrderedImagePath> FindImages(const Dto& dto, const Call& call)
{
    // A copy, because the single sprite may be added to it.
    auto sources = dto.sprites;
    // The single sprite counts just when there are no layers. Records without such a field, like
    // accessories, skip this at compile time.
    if constexpr (requires { dto.sprite; })
        if (sources.empty())
            sources.push_back({dto.sprite, LookKind<Dto>::SingleImageOrder});
    std::vector<OrderedImagePath> images;
    for (const auto& [sprite, z] : sources)
        if (const auto path = call.PathOf(sprite); !path.isEmpty())
            images.push_back({path, z});
    return images;
}

// Keeps a part even when its path is empty, so the emotion stays listed. IsSoldUnseen looks at the
// paths themselves and still notices when none is there.
std::vector<PartCostumeModel> FindImages(const CostumesDto& dto, const Call& call)
{
    std::vector<PartCostumeModel> parts;
    for (const auto& [emotion, sprite] : *dto.sprites)
        parts.push_back({emotion, call.PathOf(sprite)});
    return parts;
}

// With content from bundles the server still says what things cost, if it answers.
template <class Dto, class Model>
void TakePriceFromServer(const LookRecords<Dto>& fromServer, Model& model, LoggedGaps& missing)
{
    // The list must not be null; BuildModel checks that. With 50 in the bundle and 30 on the
    // server the model ends at 30. An id that the server doesn't know is noted, and the bundle's
    // price stays.
    const auto twin = std::ranges::find(*fromServer, model.Id, &Dto::id);
    if (twin == fromServer->end())
        missing.Add(QString(LookKind<Dto>::NoPrice).arg(model.Id));
    else
        model.Price = twin->price;
}

// No value means that the build had no records or was stopped; an empty vector means that it ran
// and nothing was left.
template <class Dto>
using Built = std::optional<std::vector<std::shared_ptr<typename LookKind<Dto>::Model>>>;

template <class Dto>
std::shared_ptr<typename LookKind<Dto>::Model> BuildModel(
    const Dto& dto, const LookRecords<Dto>& fromServer, const Call& call, LoggedGaps& withoutPrice)
{
    using Kind = LookKind<Dto>;
    auto model = std::make_shared<typename Kind::Model>();
    // Has to come before the price step: Fill writes the record's own price, which would otherwise
    // overwrite the server's.
    Kind::Fill(dto, *model);
    // With server delivery the records are the server's own and the price is right already.
    if constexpr (requires { Kind::NoPrice; })
        if (!call.IsServer() && fromServer)
            TakePriceFromServer(fromServer, *model, withoutPrice);
    if constexpr (requires { Kind::Images; })
        (*model).*Kind::Images = FindImages(dto, call);
    return model;
}

// What is free may be nothing at all, such as no jewels; nobody pays for that.
template <class Kind>
bool IsSoldUnseen(const typename Kind::Model& model)
{
    // Kinds without images or without a price, such as faces, are kept whatever they lack. A
    // costume at 5 with no usable path is dropped, the same one at 0 stays, and a single path is
    // enough to keep it.
    if constexpr (requires { Kind::Images, model.Price; }) {
        // Layers and whole pictures spell the path field differently.
        const auto isThere = [](const auto& image) {
            if constexpr (requires { image.ImagePath; })
                return !image.ImagePath.isEmpty();
            else
                return !image.imagePath.isEmpty();
        };
        return model.Price > 0 && std::ranges::none_of(model.*Kind::Images, isThere);
    }
    return false;
}

// One model for each record, in their order. Nothing without records, or when the token has stopped.
template <class Dto>
Built<Dto> BuildModels(
    const LookRecords<Dto>& records, const std::type_identity_t<LookRecords<Dto>>& fromServer, const Call& call)
{
    // Made before the first check, so that the early returns below report the end too.
    const ReportsEnd atEnd{call.progress};
    if (!records) {
        Log::Error(LookKind<Dto>::NoRecords);
        return std::nullopt;
    }
    // A missing server list is logged but doesn't stop the build. With bundles the models then
    // keep the bundle's prices.
    if constexpr (requires { LookKind<Dto>::NoServerRecords; })
        if (!fromServer)
            Log::Error(LookKind<Dto>::NoServerRecords);
    // Asked once, before the loop; a stop that comes later doesn't interrupt this build.
    if (call.content.token.stop_requested())
        return std::nullopt;
    // Starts as an empty list, not as no value, so that zero usable records still count as a
    // finished build.
    Built<Dto> models(std::in_place);
    LoggedGaps withoutId, withoutPrice;
    for (size_t i = 0; i < records->size(); ++i) {
        const auto& dto = (*records)[i];
        // An id of 0 stands for a record without data. The number in the message counts from 0:
        // the third record is noted as 2.
        if (dto.id == 0)
            withoutId.Add(QString(LookKind<Dto>::NoRecord).arg(i));
        else if (HasPictures(dto))
            models->push_back(BuildModel(dto, fromServer, call, withoutPrice));
    }
    // Must wait until the server's prices are in. An item without pictures that costs 0 in the
    // bundle but 10 on the server has to go.
    std::erase_if(*models, [](const auto& model) { return IsSoldUnseen<LookKind<Dto>>(*model); });
    return models;
}

// Those that are the character's main ones.
template <class Dto>
LookRecords<Dto> MainOnesOf(int characterId, const LookRecords<Dto>& records)
{
    // The result is never null: missing records give an empty list, which the caller takes as "not
    // in this chapter".
    auto own = std::make_shared<std::vector<Dto>>();
    if (records)
        std::ranges::copy_if(*records, std::back_inserter(*own),
            [characterId](const Dto& dto) { return dto.character == characterId && dto.main; });
    return own;
}

template <class Model>
Models<Model> AsModels(const std::optional<std::vector<std::shared_ptr<Model>>>& models)
{
    if (!models)
        return std::nullopt;
    // The vector type differs from the one built, so the pointers are taken over one by one; the
    // models themselves are not copied.
    return std::vector<Shared<Model>>(models->begin(), models->end());
}

} // namespace

// For the kinds whose server records are fetched beforehand.
template <class Dto>
Task<Models<typename LookKind<Dto>::Model>> LookModelsService::BuildWithOutfits(StoryContent content, Progress progress,
    LookRecords<Dto> fromServer, LookRecords<Dto> (IAssetBundleService::*inBundles)(int) const, ItemIdInOutfit itemId)
{
    // Nothing is awaited here. The server's records were fetched by the Preload call and the
    // others come from the bundles, so the work is done before the task is returned.
    const Call call{*_loadImageFromWeb, *_assetBundleService, content, progress};
    // With server delivery the preloaded list is both the source and the price list. If the
    // preload gave nothing, BuildModels logs that and the result is nothing.
    const auto records = call.IsServer() ? fromServer : (_assetBundleService->*inBundles)(content.storyId);
    const auto models = BuildModels(records, fromServer, call);
    if (models && _outfitContainerService) {
        // The field that holds the item's id in an outfit also tells the kinds apart here.
        // Dropping the earlier entry keeps one list for each kind, so models of a story opened
        // before are no longer marked.
        std::erase_if(_inOutfits, [itemId](const OutfitPieces& one) { return one.ItemId == itemId; });
        // These point to the same models as the result, so a later Mark reaches what the caller
        // holds.
        _inOutfits.push_back({content.storyId, itemId, {models->begin(), models->end()}});
        _inOutfits.back().Mark(*_outfitContainerService);
    }
    return Finished(AsModels(models));
}

// Keeps plain pointers and owns none of the services. The outfit service may be null, which turns
// off marking.
void LookModelsService::Construct(LookDtoService& dtoService, ILoadImageFromWeb& loadImageFromWeb,
    IAssetBundleService& assetBundleService, IOutfitContainerService* outfitContainerService)
{
    _dtoService = &dtoService;
    _loadImageFromWeb = &loadImageFromWeb;
    _assetBundleService = &assetBundleService;
    _outfitContainerService = outfitContainerService;
}

// Call it after Construct: with the outfit service not yet set, nothing would be subscribed and
// later outfit changes would go unnoticed.
void LookModelsService::Initialize()
{
    if (_outfitContainerService)
        _outfitChanges = _outfitContainerService->OutfitsUpdated.Subscribe([this] {
            for (const auto& pieces : _inOutfits)
                pieces.Mark(*_outfitContainerService);
        });
}

// Clears the old records before waiting, so that during the fetch, or after one that brings
// nothing, GetMakeupModels can't build from those of another story. The three preloads below do
// the same.
Task<> LookModelsService::PreloadMakeupDto(StoryContent content)
{
    _makeupDtoFromServer.reset();
    _makeupDtoFromServer = co_await OrNothing(_dtoService->GetMakeupDto(content));
}

Task<> LookModelsService::PreloadHairStylesDto(StoryContent content)
{
    _hairStylesDtoFromServer.reset();
    _hairStylesDtoFromServer = co_await OrNothing(_dtoService->GetHairStylesDto(content));
}

Task<> LookModelsService::PreloadAccessoriesDto(StoryContent content)
{
    _accessoriesFromServerDto.reset();
    _accessoriesFromServerDto = co_await OrNothing(_dtoService->GetAccessoriesDto(content));
}

Task<> LookModelsService::PreloadCompositeCostumesDto(StoryContent content)
{
    _costumesDtoFromServer.reset();
    _costumesDtoFromServer = co_await OrNothing(_dtoService->GetCompositeCostumesDto(content));
}

// Await PreloadMakeupDto for the same story first. The last two arguments say where bundles keep
// this kind and which field of an outfit names it; the next three methods differ just in these and
// in the preloaded list.
Task<Models<MakeupModel>> LookModelsService::GetMakeupModels(StoryContent content, Progress progress)
{
    return BuildWithOutfits(
        content, progress, _makeupDtoFromServer, &IAssetBundleService::GetMakeupDto, &CharacterOutfitModel::MakeupId);
}

Task<Models<CompositeCostumeModel>> LookModelsService::GetHairStylesModels(StoryContent content, Progress progress)
{
    return BuildWithOutfits(content, progress, _hairStylesDtoFromServer, &IAssetBundleService::GetHairStylesDto,
        &CharacterOutfitModel::HairId);
}

Task<Models<AccessoryModel>> LookModelsService::GetAccessoriesModels(StoryContent content, Progress progress)
{
    return BuildWithOutfits(content, progress, _accessoriesFromServerDto, &IAssetBundleService::GetAccessoriesDto,
        &CharacterOutfitModel::AccessoryId);
}

// Despite its name, _costumesDtoFromServer holds the layered costumes; whole-picture ones are not
// preloaded.
Task<Models<CompositeCostumeModel>> LookModelsService::GetCompositeCostumesModels(
    StoryContent content, Progress progress)
{
    return BuildWithOutfits(content, progress, _costumesDtoFromServer, &IAssetBundleService::GetCompositeCostumesDto,
        &CharacterOutfitModel::OutfitId);
}

// Needs no preload and doesn't enter _inOutfits, so these costumes are not marked against outfits.
Task<Models<CostumesModel>> LookModelsService::GetCostumesModels(StoryContent content, Progress progress)
{
    const Call call{*_loadImageFromWeb, *_assetBundleService, content, progress};
    // Asked for with either delivery, because with bundles the prices still come from here.
    const auto fromServer = co_await OrNothing(_dtoService->GetCostumesDto(content));
    const auto records = call.IsServer() ? fromServer : _assetBundleService->GetCostumesDto(content.storyId);
    co_return AsModels(BuildModels(records, fromServer, call));
}

// The server is asked just when it delivers the content. The empty second list passed to
// BuildModels is fine, as faces have no price to correct.
Task<Models<EmotionModel>> LookModelsService::GetEmotionsModels(StoryContent content, Progress progress)
{
    const Call call{*_loadImageFromWeb, *_assetBundleService, content, progress};
    const auto records = call.IsServer() ? co_await OrNothing(_dtoService->GetEmotionsDto(content))
                                         : _assetBundleService->GetEmotionsDto(content.storyId);
    co_return AsModels(BuildModels(records, {}, call));
}

// Works as GetEmotionsModels does, with bodies.
Task<Models<BodyModel>> LookModelsService::GetBodiesModels(StoryContent content, Progress progress)
{
    const Call call{*_loadImageFromWeb, *_assetBundleService, content, progress};
    const auto records = call.IsServer() ? co_await OrNothing(_dtoService->GetBodiesDto(content))
                                         : _assetBundleService->GetBodiesDto(content.storyId);
    co_return AsModels(BuildModels(records, {}, call));
}

Task<Models<AppearanceModel>> LookModelsService::GetAppearancesModels(StoryContent content, Progress progress)
{
    const Call call{*_loadImageFromWeb, *_assetBundleService, content, progress};
    auto records = call.IsServer() ? co_await OrNothing(_dtoService->GetAppearancesDto(content))
                                   : _assetBundleService->GetAppearancesDto(content.storyId);
    // Here an empty list counts as a failure: as null it makes BuildModels log the error and
    // return nothing.
    if (records && records->empty())
        records.reset();
    co_return AsModels(BuildModels(records, {}, call));
}

// Goes through the chapters in the given order and takes each character from the first one that
// has both a main body and a main face. For characters 1 and 2 and chapters 5 and 6, if 5 has both
// for character 1 alone, 6 is searched just for 2. Characters found nowhere are missing from the
// result, which is in the order of finding.
Task<Models<FavoriteWardrobeModel>> LookModelsService::GetFavoriteWardrobeModels(
    StoryContent content, std::vector<int> characterIds, std::vector<int> chapterIds)
{
    // Copies content before the chapter changes below. That does no harm, since the build reads
    // just the delivery and the token from it.
    const Call call{*_loadImageFromWeb, *_assetBundleService, content, {}};
    Models<FavoriteWardrobeModel> favorites(std::in_place);
    for (auto chapter = chapterIds.begin(); chapter != chapterIds.end() && !characterIds.empty(); ++chapter) {
        content.chapterId = *chapter;
        const auto [allBodies, allFaces] =
            co_await WhenAll(_dtoService->GetBodiesDto(content), _dtoService->GetEmotionsDto(content));
        // Loops over a copy, because characters that are found are erased from characterIds on the
        // way.
        for (const int id : std::vector(characterIds)) {
            const auto bodies = MainOnesOf(id, allBodies);
            const auto faces = MainOnesOf(id, allFaces);
            // Half a look is not used; the character stays in the list for the next chapter.
            if (bodies->empty() || faces->empty())
                continue;
            std::erase(characterIds, id);
            const auto bodyModels = BuildModels(bodies, {}, call);
            const auto faceModels = BuildModels(faces, {}, call);
            // Both lists exist, so a missing result can just mean that the token has stopped. What
            // was found so far is given up too.
            if (!bodyModels || !faceModels)
                co_return std::nullopt;
            favorites->push_back(std::make_shared<FavoriteWardrobeModel>(FavoriteWardrobeModel{
                id, {bodyModels->begin(), bodyModels->end()}, {faceModels->begin(), faceModels->end()}}));
        }
    }
    co_return favorites;
}

} // namespace Code
