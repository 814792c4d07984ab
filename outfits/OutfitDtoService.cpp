#include "outfits/OutfitDtoService.h"

#include "content/IOutfitAssetBundlesService.h"
#include "content/Translated.h"
#include "core/AppSettingsConfig.h"
#include "core/ILocalizationManager.h"
#include "platform/JsonTables.h"
#include "platform/Log.h"
#include "platform/StopAfter.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"

namespace Code {

namespace {

constexpr auto ADDITIVE_GET_OUTFITS = "user/data/get_images";
constexpr Seconds ListPatience = 10s;

template <class T>
OutfitRecords<T> ReadEach(const QString& url, const QByteArray& bytes)
{
    if (bytes.isEmpty())
        return std::nullopt;
    try {
        auto list = Json::ReadFitting<T>(bytes);
        if (list.Misfits > 0)
            Log::Error(QString("%1: %2 can't be read: %3").arg(url, QString::number(list.Misfits), list.Why));
        return list.Items.empty() && list.Misfits > 0 ? std::nullopt : std::optional(std::move(list.Items));
    } catch (const JsonError& error) {
        Log::Error(url + ": " + error.what());
        return std::nullopt;
    }
}

WardrobeEntityDto RecordOf(const OutfitSetConfig& config, const QString& locale)
{
    WardrobeEntityDto outfit{.id = config.Id,
        .story = config.StoryId,
        .chapter = config.ChapterId,
        .character = config.CharacterId,
        .main = config.IsMain,
        .name = config.GetOutfitName(locale),
        .wardrobe_makeup = config.MakeupId,
        .face_files = config.FacesOrderedAssets,
        .body_files = config.BodiesOrderedAssets,
        .character_name = config.GetCharacterName(locale)};
    if (config.CostumeData)
        outfit.costume = {.outfit_id = config.CostumeData->Id, .files = config.CostumeData->OrderedAssets};
    for (const auto& hair : config.HairstylesData)
        outfit.hairstyles.push_back({.hair_id = hair.Id, .files = hair.OrderedAssets});
    for (const auto& accessory : config.AccessoriesData)
        outfit.wardrobe_accessories.push_back({accessory.Id, accessory.OrderedAssets});
    return outfit;
}

PackWardrobeEntityDto RecordOf(const OutfitPackConfig& config, const QString& locale)
{
    return {config.Id, config.GetPackName(locale), config.IconAssetAddress, config.PreviewAssetAddress};
}

template <class T, class Config>
OutfitRecords<T> RecordsOf(const std::optional<std::vector<Shared<Config>>>& configs, const QString& locale)
{
    if (!configs)
        return std::nullopt;
    std::vector<T> records;
    for (const auto& config : *configs)
        if (config)
            records.push_back(RecordOf(*config, locale));
    return records;
}

} // namespace

void OutfitDtoService::Construct(IAppServerService& appServerService, IRequestService& requestService,
    ILocalizationManager& localization, IOutfitAssetBundlesService& bundles, const AppSettingsConfig& settings)
{
    _bundles = &bundles;
    _settings = &settings;
    _appServerService = &appServerService;
    _requestService = &requestService;
    _localization = &localization;
}

Task<OutfitRecords<WardrobeEntityDto>> OutfitDtoService::GetWardrobeEntitiesDto()
{
    auto outfits = co_await GetContent<WardrobeEntityDto>("WardrobeEntities");
    if (_settings->ContentDelivery == ContentDelivery::Server || !outfits)
        co_return outfits;
    const auto published = co_await _bundles->GetPublishedSets();
    if (!published)
        co_return std::nullopt;
    std::erase_if(*outfits, [&](const auto& outfit) { return !published->contains(outfit.id); });
    for (auto& outfit : *outfits)
        outfit.Published = published->at(outfit.id);
    co_return outfits;
}

Task<std::optional<WardrobeEntityDto>> OutfitDtoService::GetPublished(QString address)
{
    const auto config = co_await _bundles->GetSetConfig(address);
    co_return config ? std::optional(RecordOf(*config, _localization->CurrentLocaleCode())) : std::nullopt;
}

Task<OutfitRecords<PackWardrobeEntityDto>> OutfitDtoService::GetPackEntitiesDto()
{
    if (_settings->ContentDelivery == ContentDelivery::Server)
        co_return co_await GetContent<PackWardrobeEntityDto>("PackWardrobeEntities");
    co_return RecordsOf<PackWardrobeEntityDto>(
        co_await _bundles->GetOutfitPackConfigs(), _localization->CurrentLocaleCode());
}

Task<OutfitRecords<ShopWardrobeEntityDto>> OutfitDtoService::GetShopEntitiesDto()
{
    return Get<ShopWardrobeEntityDto>(ContentUrl("ShopWardrobeEntities") + "?locale=ru"); // the list has no texts
}

Task<OutfitRecords<WheelBoxDto>> OutfitDtoService::GetWheelBoxDto()
{
    return Get<WheelBoxDto>(ContentUrl("ActualWheelBox"));
}

Task<OutfitRecords<int>> OutfitDtoService::GetOwnedOutfits()
{
    return Get<int>(_appServerService->GetBackendURL() + ADDITIVE_GET_OUTFITS);
}

Task<OutfitRecords<ClothesDto>> OutfitDtoService::GetClothes(int storyId, QString table)
{
    auto request = RequestData::Get(QString("%1/%2/%3/%4?locale=ru")
            .arg(_appServerService->GetAdminPanelUrl(), NameOf(_appServerService->AdminPanelRout()), table)
            .arg(storyId));
    request.FailedBefore = 0;
    request.IsKept = true;
    request.Source = StopAfter(ListPatience);
    auto answer = co_await _requestService->Ask<std::vector<ClothesDto>>(request);
    if (answer.IsRefused()) // a server whose content has just been changed may refuse by mistake
        answer = co_await _requestService->Ask<std::vector<ClothesDto>>(request);
    co_return answer.IsRefused() ? std::vector<ClothesDto>() : std::move(answer.Record);
}

// These lists don't follow the configured folder of the content.
QString OutfitDtoService::ContentUrl(const char* list) const
{
    return _appServerService->GetAdminPanelUrl() + "/Data/" + list;
}

template <class T>
Task<OutfitRecords<T>> OutfitDtoService::GetContent(const char* list)
{
    const auto get = [this, url = ContentUrl(list) + "?locale="](
                         const QString& language, auto) { return Get<T>(url + language); };
    return Translated<OutfitRecords<T>>(_localization->CurrentLocaleCode(), {}, get);
}

template <class T>
Task<OutfitRecords<T>> OutfitDtoService::Get(QString url)
{
    auto request = RequestData::Get(url);
    request.FailedBefore = 0;
    request.IsPatient = true;
    request.Source = StopAfter(ListPatience);
    const auto bytes = co_await _requestService->SendDataRequest(std::move(request));
    co_return co_await OnWorker([url, bytes] { return ReadEach<T>(url, bytes); });
}

} // namespace Code
