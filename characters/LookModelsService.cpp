#include "characters/LookModelsService.h"

#include "characters/LookDtoService.h"
#include "characters/LookKinds.h"
#include "content/IAssetBundleService.h"
#include "outfits/IOutfitContainerService.h"
#include "outfits/OutfitMarking.h"
#include "platform/Log.h"
#include "story/model/LoadPicture.h"

namespace Code {

namespace {

struct Call
{
    ILoadImageFromWeb& images;
    ContentDelivery delivery;
    std::stop_token stop;
    Progress progress;
};

// However a build ends, its progress is complete.
struct ReportsEnd
{
    const Progress& progress;
    ~ReportsEnd() { Report(progress, 1); }
};

template <class Dto>
bool HasPictures(const Dto&)
{
    return true;
}
bool HasPictures(const CostumesDto& dto)
{
    return dto.sprites.has_value();
}

// Pictures that can't be had are left out.
template <class Dto>
Task<std::vector<OrderedImagePath>> LoadImages(const Dto& dto, const Call& call)
{
    auto sources = dto.sprites;
    if constexpr (requires { dto.sprite; })
        if (sources.empty())
            sources.push_back({dto.sprite, LookKind<Dto>::SingleImageOrder});
    std::vector<OrderedImagePath> images;
    for (const auto& source : sources) {
        QString path = source.sprite;
        if (call.delivery == ContentDelivery::Server)
            path = co_await LoadPicture(call.images, path, QString("Look item %1").arg(dto.id), call.stop);
        if (!path.isEmpty())
            images.push_back({path, source.z});
    }
    co_return images;
}

Task<std::vector<PartCostumeModel>> LoadImages(const CostumesDto& dto, const Call& call)
{
    std::vector<PartCostumeModel> parts;
    for (const auto& [emotion, sprite] : *dto.sprites) {
        QString path = sprite;
        if (call.delivery == ContentDelivery::Server)
            path = co_await LoadPicture(call.images, path, QString("Costume %1").arg(dto.id), call.stop);
        parts.push_back({emotion, path});
    }
    co_return parts;
}

// With content from bundles the server still says what things cost.
template <class Dto, class Model>
void TakePriceFromServer(const LookRecords<Dto>& fromServer, Model& model)
{
    const auto twin = std::ranges::find(*fromServer, model.Id, &Dto::id);
    if (twin == fromServer->end())
        Log::Error(QString(LookKind<Dto>::NoPrice).arg(model.Id));
    else
        model.Price = twin->price;
}

template <class Dto>
using Built = std::optional<std::vector<std::shared_ptr<typename LookKind<Dto>::Model>>>;

template <class Dto>
Task<std::shared_ptr<typename LookKind<Dto>::Model>> BuildModel(
    const Dto& dto, const LookRecords<Dto>& fromServer, const Call& call)
{
    using Kind = LookKind<Dto>;
    auto model = std::make_shared<typename Kind::Model>();
    Kind::Fill(dto, *model);
    if constexpr (requires { Kind::NoPrice; })
        if (call.delivery != ContentDelivery::Server)
            TakePriceFromServer(fromServer, *model);
    if constexpr (requires { Kind::Images; })
        (*model).*Kind::Images = co_await LoadImages(dto, call);
    co_return model;
}

// One model for each record, in their order. Nothing without records, or when the token has stopped.
template <class Dto>
Task<Built<Dto>> BuildModels(LookRecords<Dto> records, std::type_identity_t<LookRecords<Dto>> fromServer, Call call)
{
    const ReportsEnd atEnd{call.progress};
    if (!records) {
        Log::Error(LookKind<Dto>::NoRecords);
        co_return std::nullopt;
    }
    if constexpr (requires { LookKind<Dto>::NoServerRecords; })
        if (!fromServer) {
            Log::Error(LookKind<Dto>::NoServerRecords);
            co_return std::nullopt;
        }
    Built<Dto> models(std::in_place);
    for (size_t i = 0; i < records->size(); ++i) {
        if (call.stop.stop_requested())
            co_return std::nullopt;
        const auto& dto = (*records)[i];
        if (dto.id == 0)
            Log::Error(QString(LookKind<Dto>::NoRecord).arg(i));
        else if (HasPictures(dto))
            models->push_back(co_await BuildModel(dto, fromServer, call));
        Report(call.progress, float(i + 1) / records->size());
    }
    co_return models;
}

template <class Model>
Models<Model> AsModels(const std::optional<std::vector<std::shared_ptr<Model>>>& models)
{
    if (!models)
        return std::nullopt;
    return std::vector<Shared<Model>>(models->begin(), models->end());
}

// `itemId` is what outfits call an item of this kind by.
template <class Model>
Models<Model> Marked(const std::optional<std::vector<std::shared_ptr<Model>>>& models, int storyId,
    const IOutfitContainerService* outfits, int CharacterOutfitModel::* itemId)
{
    const auto mark = [&](const OrderedMap<int, StoreOutfitsModel>& byStory, WardrobeOutfitSource source) {
        if (const auto found = byStory.find(storyId); found != byStory.end())
            ModifyCompositeModelOutfit(found->second, *models, source, itemId);
    };
    if (models && outfits) {
        mark(outfits->GetAllShopOutfits(), WardrobeOutfitSource::Shop);
        mark(outfits->GetAllBoxOutfits(), WardrobeOutfitSource::Wheel);
    }
    return AsModels(models);
}

} // namespace

void LookModelsService::Construct(LookDtoService& dtoService, ILoadImageFromWeb& loadImageFromWeb,
    IAssetBundleService& assetBundleService, IOutfitContainerService* outfitContainerService)
{
    _dtoService = &dtoService;
    _loadImageFromWeb = &loadImageFromWeb;
    _assetBundleService = &assetBundleService;
    _outfitContainerService = outfitContainerService;
}

Task<> LookModelsService::PreloadMakeupDto(int storyId, QString locale)
{
    _makeupDtoFromServer = co_await _dtoService->GetMakeupDto(storyId, {}, locale);
}

Task<> LookModelsService::PreloadHairStylesDto(int storyId, QString locale)
{
    _hairStylesDtoFromServer = co_await _dtoService->GetHairStylesDto(storyId, {}, locale);
}

Task<> LookModelsService::PreloadAccessoriesDto(int storyId, QString locale)
{
    _accessoriesFromServerDto = co_await _dtoService->GetAccessoriesDto(storyId, {}, locale);
}

Task<> LookModelsService::PreloadNewCostumesDto(int storyId, QString locale)
{
    _costumesDtoFromServer = co_await _dtoService->GetNewCostumesDto(storyId, {}, locale);
}

Task<Models<MakeupModel>> LookModelsService::GetMakeupModels(
    int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString)
{
    const auto records =
        contentDelivery == ContentDelivery::Server ? _makeupDtoFromServer : _assetBundleService->GetMakeupDto(storyId);
    const auto models =
        co_await BuildModels(records, _makeupDtoFromServer, {*_loadImageFromWeb, contentDelivery, stop, progress});
    co_return Marked(models, storyId, _outfitContainerService, &CharacterOutfitModel::MakeupId);
}

Task<Models<CompositeCostumeModel>> LookModelsService::GetHairStylesModels(
    int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString)
{
    const auto records = contentDelivery == ContentDelivery::Server ? _hairStylesDtoFromServer
                                                                    : _assetBundleService->GetHairStylesDto(storyId);
    const auto models =
        co_await BuildModels(records, _hairStylesDtoFromServer, {*_loadImageFromWeb, contentDelivery, stop, progress});
    co_return Marked(models, storyId, _outfitContainerService, &CharacterOutfitModel::HairId);
}

Task<Models<AccessoryModel>> LookModelsService::GetAccessoriesModels(
    int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString)
{
    const auto records = contentDelivery == ContentDelivery::Server ? _accessoriesFromServerDto
                                                                    : _assetBundleService->GetAccessoriesDto(storyId);
    const auto models =
        co_await BuildModels(records, _accessoriesFromServerDto, {*_loadImageFromWeb, contentDelivery, stop, progress});
    co_return Marked(models, storyId, _outfitContainerService, &CharacterOutfitModel::AccessoryId);
}

Task<Models<CompositeCostumeModel>> LookModelsService::GetNewCostumesModels(
    int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString)
{
    const auto records = contentDelivery == ContentDelivery::Server ? _costumesDtoFromServer
                                                                    : _assetBundleService->GetNewCostumesDto(storyId);
    const auto models =
        co_await BuildModels(records, _costumesDtoFromServer, {*_loadImageFromWeb, contentDelivery, stop, progress});
    co_return Marked(models, storyId, _outfitContainerService, &CharacterOutfitModel::OutfitId);
}

Task<Models<CostumesModel>> LookModelsService::GetCostumesModels(
    int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString locale)
{
    const auto fromServer = co_await _dtoService->GetCostumesDto(storyId, {}, locale);
    const auto records =
        contentDelivery == ContentDelivery::Server ? fromServer : _assetBundleService->GetCostumesDto(storyId);
    co_return AsModels(
        co_await BuildModels(records, fromServer, {*_loadImageFromWeb, contentDelivery, stop, progress}));
}

Task<Models<EmotionModel>> LookModelsService::GetEmotionsModels(
    int storyId, int chapterId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress)
{
    const auto records = contentDelivery == ContentDelivery::Server
                             ? co_await _dtoService->GetEmotionsDto(chapterId, {})
                             : _assetBundleService->GetEmotionsDto(storyId);
    co_return AsModels(co_await BuildModels(records, {}, {*_loadImageFromWeb, contentDelivery, stop, progress}));
}

Task<Models<BodyModel>> LookModelsService::GetBodiesModels(
    int storyId, int chapterId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress)
{
    const auto records = contentDelivery == ContentDelivery::Server ? co_await _dtoService->GetBodiesDto(chapterId, {})
                                                                    : _assetBundleService->GetBodiesDto(storyId);
    co_return AsModels(co_await BuildModels(records, {}, {*_loadImageFromWeb, contentDelivery, stop, progress}));
}

Task<Models<AppearanceModel>> LookModelsService::GetAppearancesModels(
    int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString locale)
{
    auto records = contentDelivery == ContentDelivery::Server
                       ? co_await _dtoService->GetAppearancesDto(storyId, {}, locale)
                       : _assetBundleService->GetAppearancesDto(storyId);
    if (records && records->empty())
        records.reset();
    co_return AsModels(co_await BuildModels(records, {}, {*_loadImageFromWeb, contentDelivery, stop, progress}));
}

} // namespace Code
