/*
 * Checks catalogue entries and stories by loading them through the game's own services in a game
 * that reads from the disk, and gathers what is missing as flaws. For a catalogue, ReadAll picks
 * the service by the group's folder and hands its records to ReadRecords, which pairs them with
 * the entries, runs a check for that kind of record and looks up the assets they name. A story
 * goes to StoryProofreading instead. Both public overloads end in the same way: without a window
 * the flaws lose their buttons.
 */
#include "builder/checks/Proofreader.h"

#include "builder/BuilderSettings.h"
#include "builder/catalogues/CatalogueItem.h"
#include "builder/catalogues/OutfitParts.h"
#include "builder/checks/StoryProofreading.h"
#include "builder/common/FindAddresses.h"
#include "builder/common/Workplace.h"
#include "content/StoryCardConfig.h"
#include "content/bundles/AssetBundleService.h"
#include "content/bundles/MenuAssetBundlesService.h"
#include "content/bundles/OutfitAssetBundlesService.h"
#include "content/bundles/PosterAssetBundlesService.h"
#include "story/gameplay/StoryModelsLoader.h"

namespace Code {

namespace {

// The searches answer with an empty string when nothing is missing, so an empty text must become
// no flaws, not a flaw without words.
Flaws AsFlaws(const QString& missing)
{
    return missing.isEmpty() ? Flaws() : Flaws{{missing}};
}

// The menu offers what has a card, and opens its first chapter.
Task<Flaws> CheckStory(IAssetBundleService& bundles, StoryCardConfig card)
{
    // A card that is switched off or announced as coming soon passes before any manifest is asked
    // for, so its story need not be published yet.
    if (!card.IsEnabled || card.Status == int(StoryStatusEnum::Soon))
        co_return Flaws();
    if (!StoryModelsLoader::HasPeople(card.IsNewWardrobe, card.IsMigratedFromLegacyHeight))
        co_return AsFlaws(HasNobody);
    const auto* chapters = FindLocale(card.LocalizedChapterNames, "ru");
    if (!chapters || chapters->PairsArray.empty())
        co_return AsFlaws("у истории нет серий");
    // No manifest means that both the story's shared part and its chapters are absent, hence two
    // flaws with the same text but a different second one.
    const auto story = co_await bundles.LoadStoryBundlesManifest(card.Id, false, {});
    if (!story)
        co_return Flaws{{"история не опубликована", "Общее для истории"}, {"история не опубликована", "Все серии"}};
    // The game begins with it, whatever its number is.
    if (const auto& first = chapters->PairsArray.front(); !FindChapter(*story, first.Key))
        co_return Flaws{
            {QString("первая в списке серия «%1», id %2, не опубликована").arg(first.Value, QString::number(first.Key)),
                "Собрать серию"}};
    co_return Flaws();
}

// `reading` brings the records of the entries, as the game reads them; `check` looks at more than their pictures.
template <class T, class Check>
Task<Proofreader::CatalogueProof> ReadRecords(DiskGame& game, BaseAssetBundlesService& service,
    OrderedMap<QString, BundleInfo> entries, Task<std::optional<std::vector<Shared<T>>>> reading, Check check,
    std::stop_token token)
{
    // Records and entries are matched by position, so `reading` must bring one record for each
    // entry, in the list's order, with null for a gap. With three entries and two records, the
    // third entry gets "нет описания"; if the whole list can't be read, all entries get it.
    const auto records = co_await game.Await(reading, token);
    Proofreader::CatalogueProof proof;
    for (size_t next = 0; const auto& [key, entry] : entries) {
        const auto record = records && next < records->size() ? records->at(next) : nullptr;
        // Counted before the flaws are gathered and also for a null record, so that a gap doesn't
        // shift the records after it.
        ++next;
        auto flaws = record ? co_await game.Await(check(*record), token) : AsFlaws("нет описания");
        std::vector<std::pair<QString, Task<FoundAsset>>> finding;
        // The record is written back to JSON and searched for addresses, so a new field with an
        // address is found without a change here. The searches are gathered first and awaited in
        // the next loop, so one needn't wait for another.
        for (const auto& address : record ? FindAddresses(Json::Write(*record)) : std::set<QString>())
            finding.emplace_back(address, game.Await(service.FindAsset(address, KindOfAddress(address)), token));
        // The writer is told the last part of the address: for "a/b/c" it is "c".
        for (const auto& [address, asset] : finding)
            if (!co_await asset)
                flaws.push_back({"нет " + address.section('/', -1)});
        if (!flaws.empty())
            proof[key] = flaws;
    }
    co_return proof;
}

} // namespace

Task<StoryProof> Proofreader::Read(
    StoryBundlesManifest story, Chapters waiting, std::vector<SharedFolder> folders, std::stop_token token) const
{
    StoryProofreading reading(
        *_settings, std::move(folders), std::move(story), std::move(waiting), _builderSettings->VideoClips);
    auto proof = co_await reading.Read(token);
    if (!_workplace->HasWindow())
        ForgetButtons(proof);
    co_return proof;
}

// The arguments are taken by value because a coroutine may go on after the caller's own objects
// are gone.
Task<Proofreader::CatalogueProof> Proofreader::Read(CatalogueGroup group, QString list, CatalogueFile catalogue,
    std::vector<SharedFolder> folders, std::stop_token token) const
{
    auto proof = co_await ReadAll(std::move(group), std::move(list), std::move(catalogue), std::move(folders), token);
    if (!_workplace->HasWindow())
        for (auto& [key, flaws] : proof)
            ForgetButtons(flaws);
    co_return proof;
}

Task<Proofreader::CatalogueProof> Proofreader::ReadAll(CatalogueGroup group, QString list, CatalogueFile catalogue,
    std::vector<SharedFolder> folders, std::stop_token token) const
{
    const auto entries = catalogue[list];
    // The catalogue isn't published yet, so the game gets it as a list under its folder and file
    // name. The game must stay until the reading below is done, since the services and the checks
    // refer to it.
    DiskGame game(*_settings, std::move(folders), {{group.Folder + '/' + group.File, Json::Write(catalogue)}});
    if (group.Folder == MainMenuGroup.Folder) {
        auto& stories = game.Get<IAssetBundleService>();
        // CheckStory loads manifests through this service, so it is initialized before the cards
        // are read.
        co_await game.Await(stories.InitializeAssetBundles({}), token);
        auto& cards = game.Get<MenuAssetBundlesService>();
        co_return co_await ReadRecords(
            game, cards, entries, cards.GetStoriesConfigs(),
            [&](const StoryCardConfig& card) { return CheckStory(stories, card); }, token);
    }
    if (group.Folder == PostersGroup.Folder) {
        auto& posters = game.Get<PosterAssetBundlesService>();
        co_return co_await ReadRecords(
            game, posters, entries, posters.GetPosterConfigs(), [](const PosterConfig&) { return Finished(Flaws()); },
            token);
    }
    auto& outfits = game.Get<OutfitAssetBundlesService>();
    // The packs' list is told apart by its name; whatever other list comes here is read as
    // outfits.
    if (list == OutfitPackKind.List)
        co_return co_await ReadRecords(
            game, outfits, entries, outfits.GetOutfitPackConfigs(),
            [](const OutfitPackConfig&) { return Finished(Flaws()); }, token);
    co_return co_await ReadRecords(
        game, outfits, entries, outfits.GetOutfitSetConfigs(),
        [](const OutfitSetConfig& outfit) {
            // Costume data with an empty list of assets marks an outfit as withdrawn, and nothing
            // is missing from it. An outfit without costume data does go to FindMissingPart.
            const bool isWithdrawn = outfit.CostumeData && outfit.CostumeData->OrderedAssets.empty();
            return Finished(isWithdrawn ? Flaws() : AsFlaws(FindMissingPart(outfit)));
        },
        token);
}

} // namespace Code
