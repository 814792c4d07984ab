#include "outfits/OutfitModelService.h"

#include "content/AsyncResourceLoaderService.h"
#include "core/AppSettingsConfig.h"
#include "platform/ScreenBudget.h"
#include "platform/StopAfter.h"
#include "server/AnswerMeaning.h"
#include "story/model/StoriesModelsStorage.h"

#include <algorithm>
#include <set>

namespace Code {

namespace {

// Adds the pictures of a part to the layers, each in its place. A part without a list of pictures has a single one,
// whose place is fixed.
void AddLayer(std::vector<OrderedImagePath>& images, const std::vector<OrderedImagePathDto>& files, const QString& file,
    int order)
{
    for (const auto& [sprite, z] : files)
        images.push_back({sprite, z});
    if (files.empty() && !file.isEmpty())
        images.push_back({file, order});
}

std::vector<OrderedImagePath> ImagesOf(const WardrobeEntityDto& record)
{
    std::vector<OrderedImagePath> images;
    const auto& hair = record.hairstyles.front();
    AddLayer(images, record.body_files, record.body_file, 100);
    AddLayer(images, record.costume->files, record.costume->file, 300);
    AddLayer(images, record.face_files, record.face_file, 400);
    AddLayer(images, hair.files, hair.file, 600);
    if (const auto* accessory = AccessoryOf(record))
        AddLayer(images, accessory->files, {}, 0);
    std::ranges::stable_sort(images, {}, &OrderedImagePath::Order);
    return images;
}

bool IsWhole(const WardrobeEntityDto& record)
{
    return record.costume && !record.hairstyles.empty();
}

bool HasPictures(const WardrobeEntityDto& record)
{
    const auto isThere = [](const auto& piece) {
        return !piece.file.isEmpty() ||
               std::ranges::any_of(piece.files, [](const auto& image) { return !image.sprite.isEmpty(); });
    };
    return isThere(*record.costume) && isThere(record.hairstyles.front());
}

// Writes the model into the object that others may hold already.
template <class Model>
std::shared_ptr<Model> Keep(std::map<int, std::shared_ptr<Model>>& known, int id, Model model)
{
    auto& kept = known[id];
    if (!kept)
        kept = std::make_shared<Model>();
    *kept = std::move(model);
    return kept;
}

} // namespace

void OutfitModelService::Construct(OutfitDtoService& dtoService, StoriesModelsStorage& stories,
    const AppSettingsConfig& settings, AsyncResourceLoaderService* files)
{
    _files = files;
    _dtoService = &dtoService;
    _stories = &stories;
    _settings = &settings;
}

void OutfitModelService::Initialize()
{
    _catalogueChanges = _stories->ChangedData.Subscribe([this] { Build(); });
}

Task<bool> OutfitModelService::LoadOutfits()
{
    const int reading = ++_outfitReadings;
    auto records = co_await _dtoService->GetWardrobeEntitiesDto();
    if (!records || reading != _outfitReadings)
        co_return false;
    std::erase_if(*records, [](const WardrobeEntityDto& outfit) {
        const bool isWhole = IsWhole(outfit);
        if (!isWhole)
            Log::Error(
                QString("The %1 in the set %2 is null!").arg(outfit.costume ? "hairstyle" : "costume").arg(outfit.id));
        return !isWhole;
    });
    ScreenBudget::KeepFirst(*records, ScreenBudget::Outfits, "outfits");
    _listed.emplace();
    _bare.clear();
    for (const auto& record : *records) {
        auto outfit = OutfitOf(record);
        outfit.Images = record.Published.isEmpty() ? ImagesOf(record) : std::vector{OrderedImagePath{record.Published}};
        _listed->push_back(Keep(_outfits, record.id, std::move(outfit)));
        if (!HasPictures(record))
            _bare.insert(record.id);
    }
    _unseen = _bare;
    Build();
    co_return true;
}

Task<bool> OutfitModelService::LoadPacks()
{
    const int reading = ++_packReadings;
    auto records = co_await _dtoService->GetPackEntitiesDto();
    if (!records || reading != _packReadings)
        co_return false;
    _packRecords = std::move(records);
    Build();
    co_return true;
}

Task<bool> OutfitModelService::LoadShopData()
{
    auto records = co_await _dtoService->GetShopEntitiesDto();
    if (!records)
        co_return false;
    _shopEntries = std::move(records);
    Build();
    co_return true;
}

Task<std::optional<std::vector<int>>> OutfitModelService::FindUnwearable(std::vector<int> outfitIds)
{
    const bool isFromServer = _settings->ContentDelivery == ContentDelivery::Server;
    if (_listed && !co_await (isFromServer ? LookUpClothes(outfitIds) : LookUpPublished(outfitIds)))
        co_return std::nullopt;
    std::erase_if(outfitIds, [this](int id) { return !_unseen.contains(id); });
    co_return outfitIds;
}

// When its card is seen, and before somebody pays for it. Whoever built the bundles has looked whether it can be worn.
Task<std::optional<WardrobeEntityDto>> OutfitModelService::ReadPublished(QString address)
{
    const auto published = co_await _dtoService->GetPublished(address);
    if (!published || !IsWhole(*published))
        co_return std::nullopt;
    const int id = published->id;
    if (HasPictures(*published) ? _unseen.erase(id) > 0 : _unseen.insert(id).second)
        Build();
    co_return published;
}

Task<bool> OutfitModelService::LookUpPublished(std::vector<int> outfitIds)
{
    std::vector<Task<std::optional<WardrobeEntityDto>>> reading;
    for (const auto outfits = *_listed; const auto& outfit : outfits)
        if (std::ranges::find(outfitIds, outfit->Id) != outfitIds.end()) {
            if (outfit->Images.empty())
                co_return false;
            reading.push_back(ReadPublished(outfit->Images.front().ImagePath));
        }
    const auto records = co_await WhenAll(std::move(reading));
    co_return std::ranges::all_of(records, [](const auto& record) { return record.has_value(); });
}

Task<std::vector<OrderedImagePath>> OutfitModelService::FindImages(std::vector<OrderedImagePath> images)
{
    const bool isRecord = images.size() == 1 && images.front().ImagePath.endsWith(".asset");
    if (!isRecord)
        co_return images;
    const auto published = co_await ReadPublished(images.front().ImagePath);
    co_return published ? ImagesOf(*published) : std::vector<OrderedImagePath>();
}

// Looks whether these outfits still have all their clothes and pictures. False when the server hasn't told.
Task<bool> OutfitModelService::LookUpClothes(std::vector<int> outfitIds)
{
    std::vector<CharacterOutfitModel> outfits;
    std::map<std::pair<int, QString>, Task<OutfitRecords<ClothesDto>>> tables; // by story
    for (const auto& outfit : *_listed) {
        if (std::ranges::find(outfitIds, outfit->Id) == outfitIds.end())
            continue;
        outfits.push_back(*outfit);
        for (const auto& piece : OutfitPieces)
            if ((*outfit).*piece.Id != 0 && !tables.contains({outfit->StoryId, piece.Table}))
                tables.emplace(
                    std::pair(outfit->StoryId, piece.Table), _dtoService->GetClothes(outfit->StoryId, piece.Table));
    }
    bool isKnown = true;
    for (const auto& [place, reading] : tables)
        isKnown = (co_await reading).has_value() && isKnown;
    if (!isKnown)
        co_return false;
    bool isChanged = false;
    for (const auto& outfit : outfits) {
        std::vector<QString> pictures;
        bool isWhole = true;
        for (const auto& piece : OutfitPieces) {
            if (outfit.*piece.Id == 0)
                continue;
            const auto* worn = FindWorn(piece, outfit, *tables.at({outfit.StoryId, piece.Table}).Result());
            isWhole = isWhole && worn;
            if (!worn)
                continue;
            pictures.push_back(worn->sprite);
            std::ranges::transform(worn->sprites, std::back_inserter(pictures), &OrderedImagePathDto::sprite);
        }
        std::erase_if(pictures, [this](const auto& picture) { return !_files || picture.isEmpty(); });
        std::vector<Task<bool>> looking;
        for (const auto& picture : pictures)
            looking.push_back(IsThere(picture));
        for (const auto& isThere : looking)
            isWhole = co_await isThere && isWhole;
        const bool isSeen = isWhole && !_bare.contains(outfit.Id);
        isChanged |= isSeen ? _unseen.erase(outfit.Id) > 0 : _unseen.insert(outfit.Id).second;
    }
    if (isChanged)
        Build();
    co_return true;
}

Task<bool> OutfitModelService::IsThere(QString picture) const
{
    constexpr int enough = 4096; // of the file: whether it comes is all that counts
    const auto stop = StopAfter(3s);
    // A server whose content has just been changed may refuse by mistake.
    for (int refusals = 0; refusals < 2; ++refusals) {
        const auto asking = _files->AskForNewer(picture, {}, enough, stop);
        co_await Settled(asking);
        if (asking.IsFailed() || !IsRefusal(MeaningOf(asking.Result())))
            co_return true;
    }
    co_return false;
}

Shared<CharacterOutfitModel> OutfitModelService::Find(int outfitId) const
{
    const auto found = _byId.find(outfitId);
    return found == _byId.end() ? nullptr : found->second;
}

void OutfitModelService::Build()
{
    if (!IsLoaded())
        return;
    for (const auto& [id, pack] : _packs)
        pack->IsVisibleInShop = false;
    for (const auto& [id, outfit] : _outfits)
        outfit->IsVisibleInShop = false;
    BuildPacks();
    BuildOutfits();
    Changed();
}

void OutfitModelService::BuildPacks()
{
    std::map<int, const ShopWardrobeEntityDto*> entries; // by pack, of which the first counts
    for (const auto& entry : *_shopEntries)
        if (entry.pack_type == WardrobePackType::Pack)
            entries.emplace(entry.pack, &entry);
    _packsOnSale.clear();
    for (const auto& record : *_packRecords) {
        const auto found = entries.find(record.id);
        if (found == entries.end() || _packsOnSale.contains(record.id))
            continue;
        const auto& entry = *found->second;
        PackWardrobeEntityModel pack;
        pack.PackId = record.id;
        pack.EntityName = record.name;
        for (std::set<int> named; const int id : entry.pack_items)
            if (named.insert(id).second)
                pack.EntityIds.push_back(id);
        pack.IconPath = record.icon_file;
        pack.PreviewPath = record.icon_wardrobe_file;
        TakeSale(entry, pack);
        _packsOnSale[record.id] = Keep(_packs, record.id, std::move(pack));
    }
}

void OutfitModelService::BuildOutfits()
{
    IOutfitContainerService::OutfitsByStory met;
    const auto sales = FindSales();
    _byId.clear();
    for (const auto& outfit : *_listed) {
        if (!HasCompositeWardrobe(outfit->StoryId)) {
            Log::Error(QString("SKIP. story %1. Old wardrobe!").arg(outfit->StoryId));
            continue;
        }
        TakeSale(sales.at(outfit->Id), *outfit);
        auto& story = met[outfit->StoryId];
        story.StoryId = outfit->StoryId;
        story.Outfits.push_back(_byId[outfit->Id] = outfit);
    }

    _outfitsByStory.clear();
    for (const auto& story : _stories->StoriesModels())
        if (const auto found = met.find(story->id); found != met.end())
            _outfitsByStory.insert(*found);
    _outfitsByStory.insert(met.begin(), met.end()); // those that the catalogue doesn't know
}

std::unordered_map<int, OutfitModelService::Sale> OutfitModelService::FindSales() const
{
    std::unordered_map<int, Sale> sales;
    for (const auto& outfit : *_listed)
        sales.try_emplace(outfit->Id);
    for (const auto& [_, pack] : _packsOnSale)
        for (const int id : pack->EntityIds)
            if (const auto sale = sales.find(id); sale != sales.end()) {
                auto& known = sale->second.Pack;
                if (!known || pack->IsVisibleInShop > known->IsVisibleInShop)
                    known = pack.get();
            }
    for (const auto& entry : *_shopEntries)
        if (const auto sale = sales.find(entry.id); sale != sales.end() && !sale->second.Entry)
            sale->second.Entry = &entry;
    return sales;
}

// Whatever isn't sold by itself at present, is sold at the price of its pack, if it has one.
void OutfitModelService::TakeSale(const Sale& sale, CharacterOutfitModel& outfit) const
{
    IOutfitModel sold;
    if (sale.Entry)
        TakeSale(*sale.Entry, sold);
    const bool isOfPack = sale.Pack && (!sale.Entry || sold.IsVisibleInShop < sale.Pack->IsVisibleInShop);
    if (isOfPack)
        sold = *sale.Pack;
    sold.EntityName = outfit.EntityName;
    static_cast<IOutfitModel&>(outfit) = sold;
    outfit.IsShopEntity = sale.Entry && !isOfPack;
    outfit.IsPackEntity = isOfPack;
    outfit.PackId = isOfPack ? sale.Pack->PackId : 0;
}

bool OutfitModelService::HasCompositeWardrobe(int storyId) const
{
    const auto story = _stories->GetStoryModelById(storyId);
    return !story || story->isCompositeWardrobe;
}

bool OutfitModelService::IsUnseen(const ShopWardrobeEntityDto& entry) const
{
    if (entry.pack_type != WardrobePackType::Pack)
        return _unseen.contains(entry.id);
    return std::ranges::any_of(entry.pack_items, [&](int id) { return _unseen.contains(id); });
}

void OutfitModelService::TakeSale(const ShopWardrobeEntityDto& entry, IOutfitModel& model) const
{
    model.Order = entry.order;
    model.Price = entry.price;
    model.IsVisibleInShop = (entry.IsOnSale() || _settings->ShowHiddenOutfits) && !IsUnseen(entry);
    model.IsVisibleInNew = entry.is_visible_in_new;
    model.IsVisibleToSubscribers = entry.is_visible_to_subscribers;
}

} // namespace Code
