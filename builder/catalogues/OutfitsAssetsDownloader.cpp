/*
 * Builds catalogue items for outfits and for packs. GetItems reads both tables in every language,
 * then finds which stories and chapters are open and which outfits are seen in them. Each outfit
 * passes a chain of checks that ends in one of three ways: a problem, a record composed from the
 * server's data, or the published record with its costume withdrawn. Packs go through a shorter
 * chain, without the check of clothes. Construct must come before GetItems, and the wardrobe
 * tables fetched on the way are shared by all outfits of one call.
 */
#include "builder/catalogues/OutfitsAssetsDownloader.h"

#include "builder/BuilderSettings.h"
#include "builder/catalogues/LocalizedRecords.h"
#include "builder/catalogues/OutfitParts.h"
#include "builder/catalogues/PublishedCatalogue.h"
#include "builder/checks/SeenOutfits.h"
#include "builder/checks/TranslationChecks.h"
#include "builder/common/Required.h"
#include "builder/common/Workplace.h"
#include "builder/manifests/BuildOrder.h"
#include "platform/Text.h"
#include "story/model/ChapterModel.h"
#include "story/model/IStoriesServices.h"

namespace Code {

namespace {

using Images = std::vector<OrderedImagePathDto>;

// Adds the pictures of a part of an outfit. Some parts have one picture instead of layers: `order` is its fixed place
// among the others. `what` names the part to the writer when a picture is missing.
Images Add(const Images& files, const QString& file, int order, const QString& folder, const QString& what,
    CatalogueItem& item)
{
    // Layers keep their own z, and `order` is used only for the single file. A face without layers
    // but with face_file gives one picture at 400. When there is neither, the list is empty, which
    // FindMissingPart later reports for a costume, a figure or a face.
    Images images;
    for (const auto& [sprite, z] : files)
        if (!sprite.isEmpty())
            images.push_back({item.AddTo(folder, sprite).AssetAddress, z});
        else
            item.Remarks += "Отсутствует url: " + what;
    // Looks at the list that was given, not at what was added: layers with empty urls still count
    // as layers, and `file` isn't used then.
    if (files.empty() && !file.isEmpty())
        images.push_back({item.AddTo(folder, file).AssetAddress, order});
    return images;
}

template <class T>
void TellLeftRussian(const LocalizedRecords<T>& records, const std::vector<QString>& locales, const QString& table,
    QString T::* text, CatalogueItem& item)
{
    // Needs a Russian record, so callers check for one first. A blank original gives a single
    // remark and none about languages, as there is nothing to translate.
    const auto& original = FindRussian(records)->*text;
    if (original.trimmed().isEmpty())
        item.Remarks += table + ": нет имени, и игроки увидят это без него";
    // A language without a record is judged as if its text were empty.
    for (const auto& locale : locales)
        if (const auto translated = records.find(locale);
            !original.trimmed().isEmpty() &&
            IsLeftRussian(translated == records.end() ? QString() : translated->second.*text, original))
            item.Remarks += QString("%1 (%2): %3«%4»").arg(table, locale, NoTranslation, original);
}

// An outfit whose clothes are gone is sold no more. The game sells none whose costume has no pictures, so these are
// moved to the pictures of the figure: there those who have the outfit go on seeing them.
void Withdraw(const Json::Value& published, CatalogueItem& item)
{
    const QString why = "в гардеробе истории нет его одежды или её картинки";
    // A record that can't be read gives an empty config, which has no costume and so ends in the
    // problem below.
    auto config = Json::Read<OutfitSetConfig>(Json::Write(published)).value_or(OutfitSetConfig());
    if (!config.CostumeData) { // it was never published
        item.Problem = why;
        return;
    }
    // Empties the costume and fills the figure in one step: two costume pictures and one of the
    // figure become none and three. The pictures keep their order numbers, and CostumeData itself
    // stays set.
    std::ranges::copy(
        std::exchange(config.CostumeData->OrderedAssets, {}), std::back_inserter(config.BodiesOrderedAssets));
    item.Remarks += why + ", и больше его не продают. Верните их";
    item.SetRecord(config);
    // The addresses in this record come from the published one; no files are added to the item
    // here.
    item.IsCopied = true;
}

void Describe(const LocalizedRecords<WardrobeEntityDto>& records, const QString& storyAbb, CatalogueItem& item)
{
    const auto& outfit = *FindRussian(records);
    OutfitSetConfig config{.Id = outfit.id,
        .IsMain = outfit.main,
        .StoryId = outfit.story,
        .ChapterId = outfit.chapter.value_or(0),
        .CharacterId = outfit.character,
        .MakeupId = outfit.wardrobe_makeup.value_or(0)};
    // Faces and figures go to a folder common to the story, so outfits of one story share it: "AB"
    // gives "appearance_ab". Costumes, hairstyles and accessories go to the item's own folder.
    const auto own = item.Folder(), shared = "appearance_" + storyAbb.toLower();
    // The fixed places of single pictures are 100 for the figure, 300 for the costume, 400 for the
    // face and 600 for hair. They share one scale with the z of layers, so changing one moves it
    // among the others.
    config.FacesOrderedAssets = Add(outfit.face_files, outfit.face_file, 400, shared, "лицо", item);
    config.BodiesOrderedAssets = Add(outfit.body_files, outfit.body_file, 100, shared, "фигура", item);
    // Without a costume CostumeData stays unset, which FindMissingPart tells apart from nothing:
    // it becomes the item's problem.
    if (const auto& costume = outfit.costume)
        config.CostumeData = {costume->outfit_id, Add(costume->files, costume->file, 300, own, "костюм", item)};
    for (const auto& hair : outfit.hairstyles)
        config.HairstylesData.push_back({hair.hair_id, Add(hair.files, hair.file, 600, own, "причёска", item)});
    const auto add = [&](const WardrobeAccessoryDto& accessory) {
        config.AccessoriesData.push_back({accessory.accessory_id, Add(accessory.files, {}, 0, own, "аксессуар", item)});
    };
    // The single accessory wins: the list is read only when there is none. Accessories have no
    // single file to fall back on, so `add` passes an empty one.
    if (outfit.wardrobe_accessory)
        add(*outfit.wardrobe_accessory);
    else
        std::ranges::for_each(outfit.wardrobe_accessories, add);
    for (const auto& [locale, record] : records) {
        config.OutfitNames.push_back({locale, record.name});
        config.CharacterNames.push_back({locale, record.character_name});
    }
    // Checked after all parts are in. The record is set even when a part is missing.
    item.Problem = FindMissingPart(config);
    item.SetRecord(config);
}

void Describe(const LocalizedRecords<PackWardrobeEntityDto>& records, CatalogueItem& item)
{
    const auto& pack = *FindRussian(records);
    // Only a remark, since one picture may still be there. GetItems makes it a problem when the
    // pack ends up without files.
    if (pack.icon_file.isEmpty() || pack.icon_wardrobe_file.isEmpty())
        item.Remarks += "PackWardrobeEntities: нет картинки. Укажите icon_file и icon_wardrobe_file";
    OutfitPackConfig config{.Id = pack.id,
        .IconAssetAddress = item.Add(pack.icon_file).AssetAddress,
        .PreviewAssetAddress = item.Add(pack.icon_wardrobe_file).AssetAddress};
    for (const auto& [locale, record] : records)
        config.PackNames.push_back({locale, record.name});
    item.SetRecord(config);
}

} // namespace

void OutfitsAssetsDownloader::Construct(const BuilderSettings& settings, const Workplace& workplace,
    ILocalizationManager& localizationManager, const BuildOrder& order, IStoriesDtoService& stories,
    IChaptersDtoService& chapters, const IAppServerService& appServerService, IRequestService& requestService)
{
    _order = &order;
    _chapters = &chapters;
    _settings = &settings;
    _workplace = &workplace;
    _localizationManager = &localizationManager;
    _stories = &stories;
    _content = {appServerService, requestService};
}

Task<std::set<int>> OutfitsAssetsDownloader::FindOpenChapters(std::stop_token token) const
{
    // Ids of all stories go into one set, so whoever looks a chapter up needs only its id.
    std::set<int> open;
    const auto all = co_await _chapters->GetAllStoriesChaptersDto("ru", token);
    for (const auto& [story, chapters] : Required(all, "серии"))
        for (const auto& chapter : chapters)
            if (chapter.enabled)
                open.insert(chapter.id);
    co_return open;
}

// Whether the story's wardrobe has all that the outfit consists of. True for what the server doesn't tell.
Task<bool> OutfitsAssetsDownloader::CanBeWorn(CharacterOutfitModel outfit, Clothes& known, std::stop_token token) const
{
    for (const auto& piece : OutfitPieces) {
        // Zero stands for a piece that the outfit doesn't have.
        if (outfit.*piece.Id == 0)
            continue;
        const auto table = QString("/%1/%2?locale=ru").arg(piece.Table).arg(outfit.StoryId);
        // The address holds the story id, so a table is asked for once per story and not once per
        // outfit. An empty answer is stored too, which is why this asks whether the key is there
        // and not whether it has a value.
        if (!known.contains(table))
            known[table] = co_await IfThere(_content.GetSpareList<ClothesDto>(table, {}, token));
        ThrowIfStopped(token);
        // A table without an answer lets the piece pass; only a table that was given and lacks the
        // piece says no.
        if (const auto clothes = known[table]; clothes && !FindWorn(piece, outfit, *clothes))
            co_return false;
    }
    co_return true;
}

Task<std::vector<CatalogueItem>> OutfitsAssetsDownloader::GetItems(std::stop_token token)
{
    const auto begun = co_await _order->NextAfterPublished(ListPathOf(Group()), token);
    OrderedMap<int, LocalizedRecords<WardrobeEntityDto>> sets;
    OrderedMap<int, LocalizedRecords<PackWardrobeEntityDto>> packs;
    std::map<int, QString> takenBySets, takenByPacks;
    ServedTables tables;
    for (const auto& locale : LocaleCodes(*_localizationManager)) {
        // Kept in a variable because Take returns a reference to the records, which Collect then
        // reads.
        const auto records =
            co_await _content.GetList<WardrobeEntityDto>("/WardrobeEntities?locale=" + locale, {}, token);
        Collect(sets, takenBySets, locale, tables.Take("WardrobeEntities", locale, records), &WardrobeEntityDto::id);
        const auto all =
            co_await _content.GetList<PackWardrobeEntityDto>("/PackWardrobeEntities?locale=" + locale, {}, token);
        Collect(
            packs, takenByPacks, locale, tables.Take("PackWardrobeEntities", locale, all), &PackWardrobeEntityDto::id);
    }
    const auto stories = co_await _stories->GetStoriesDto({}, "ru", token);
    // Called for its check alone: the list is dereferenced below and again in the loop over
    // outfits.
    Required(stories, "истории");
    // Only enabled stories count for what is seen, while the check for a missing story below looks
    // through all of them.
    std::set<int> openStories;
    for (const auto& story : *stories)
        if (story.enabled)
            openStories.insert(story.id);
    const auto seen = co_await SeenOutfits::Load(_content, openStories, co_await FindOpenChapters(token), token);

    std::vector<CatalogueItem> items;
    const auto standIns = tables.FindStandIns();
    Clothes clothes;
    const PublishedCatalogue published(_workplace->Published(), OutfitsGroup);
    for (const auto& [id, records] : sets) {
        auto& item = items.emplace_back(OutfitSetKind, id, begun);
        item.StandIns = standIns;
        const auto& outfit = RussianOrAny(records);
        item.Name = MarkupToPlain(outfit.name);
        // An outfit that isn't seen stays in the list as a spare one and goes through the same
        // checks.
        item.IsSpare = !seen.Has(outfit);
        item.Details = QString("История %1\nid %2").arg(outfit.story).arg(id);
        if (!FindRussian(records))
            item.Problem = "нет русского текста";
        else if (takenBySets.contains(id))
            item.Problem = takenBySets[id];
        else if (std::ranges::find(*stories, outfit.story, &StoryDto::id) == stories->end())
            item.Problem = QString("нет истории %1").arg(outfit.story);
        else if (co_await CanBeWorn(OutfitOf(outfit), clothes, token))
            Describe(records, _settings->GetStoryParam(outfit.story), item);
        else
            Withdraw(published.Read(OutfitSetKind, id), item);
        // Left out for spare outfits. An outfit with a problem still gets these remarks, as long
        // as it has a Russian record to compare with.
        if (FindRussian(records) && !item.IsSpare)
            for (const auto text : {&WardrobeEntityDto::name, &WardrobeEntityDto::character_name})
                TellLeftRussian(records, _settings->Translations, "WardrobeEntities", text, item);
    }
    for (const auto& [id, records] : packs) {
        auto& item = items.emplace_back(OutfitPackKind, id, begun);
        item.StandIns = standIns;
        item.Name = MarkupToPlain(RussianOrAny(records).name);
        item.Details = QString("Набор\nid %1").arg(id);
        if (!FindRussian(records))
            item.Problem = "нет русского текста";
        else if (takenByPacks.contains(id))
            item.Problem = takenByPacks[id];
        else
            Describe(records, item);
        if (FindRussian(records))
            TellLeftRussian(
                records, _settings->Translations, "PackWardrobeEntities", &PackWardrobeEntityDto::name, item);
        // Comes last and only when nothing else was found, so that an earlier problem isn't
        // overwritten.
        if (item.Problem.isEmpty() && item.Files().empty())
            item.Problem = "нет картинок";
    }
    co_return items;
}

} // namespace Code
