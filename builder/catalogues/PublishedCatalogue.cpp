/*
 * Reads a catalogue from the folder that players get it from, and tells how it differs from what
 * has just been built. The constructor loads the lists once; Has and BundleOf look only there,
 * while Read opens the record's bundle anew at each call. IsOld reads the published record and
 * leaves the comparison to IsOther, which picks a way of comparing for the item's kind.
 * FindForgotten and ReadOutfits go through the lists instead, and so also reach ids that no item
 * has.
 */
#include "builder/catalogues/PublishedCatalogue.h"

#include "builder/catalogues/KeepTranslations.h"
#include "content/StoryCardConfig.h"
#include "platform/Bundle.h"
#include "platform/Log.h"

namespace Code {

namespace {

// Besides these the game takes only texts from an outfit's record, and those the content server tells anew each time.
QByteArray PicturesOf(const QByteArray& outfit)
{
    const auto config = Json::Read<OutfitSetConfig>(outfit).value();
    std::vector pictures{config.FacesOrderedAssets, config.BodiesOrderedAssets};
    if (config.CostumeData)
        pictures.push_back(config.CostumeData->OrderedAssets);
    for (const auto* parts : {&config.HairstylesData, &config.AccessoriesData})
        std::ranges::transform(*parts, std::back_inserter(pictures), &OutfitPartConfig::OrderedAssets);
    return Json::Write(pictures);
}

// Whether players would see a card in another way. What isn't compared they have from the content server, also the
// names of chapters that have come out since.
bool IsOtherCard(StoryCardConfig players, StoryCardConfig now)
{
    // Only a name that players have and that now reads differently counts. If they have \"A\" for
    // chapter 3 and it is \"B\" now, the card is another one; if they have none for chapter 4, it
    // isn't.
    for (const auto& [locale, names] : now.LocalizedChapterNames)
        for (const auto& [chapter, name] : names)
            if (const auto known = players.GetChapterName(chapter, locale);
                !known.isEmpty() && known != now.GetChapterName(chapter, locale))
                return true;
    // Both cards are copies, so these fields can be blanked on each side. The comparison of the
    // written texts then sees the remaining fields alone.
    for (auto* card : {&players, &now}) {
        card->LocalizedChapterNames.clear();
        card->Order = card->Status = card->UiSourceStoryId = 0;
        card->IsEnabled = card->IsCustomUi = card->IsFinished = card->IsSupportsGlossary = card->IsFresh = false;
    }
    return Json::Write(players) != Json::Write(now);
}

} // namespace

// `_lists` is read through `_folder`, as the parameter has been moved from by then. This needs
// `_folder` to be declared before `_lists` in the class.
PublishedCatalogue::PublishedCatalogue(SharedFolder folder, const CatalogueGroup& group)
    : _folder(std::move(folder)), _lists(_folder.ReadList<CatalogueFile>(group.Folder + '/' + group.File))
{
}

bool PublishedCatalogue::Has(const QString& list, const QString& key) const
{
    const auto found = _lists.find(list);
    return found != _lists.end() && found->second.contains(key);
}

QString PublishedCatalogue::BundleOf(const CatalogueKind& kind, int id) const
{
    const auto key = QString::number(id);
    return Has(kind.List, key) ? _lists.at(kind.List).at(key).BundleName : QString();
}

Json::Value PublishedCatalogue::Read(const CatalogueKind& kind, int id) const
{
    const auto name = BundleOf(kind, id);
    if (name.isEmpty())
        return {};
    try {
        const auto bundle = Bundle::Open(_folder.Read(kind.Group.Folder + '/' + name));
        return Json::Read<Json::Value>(bundle->Read(CatalogueItem(kind, id).RecordName())).value_or(Json::Value());
    } catch (const std::exception& error) { // others write there, too, and may have damaged it
        Log::Error(name + ": " + error.what());
        return {};
    }
}

bool PublishedCatalogue::IsOld(const CatalogueItem& item) const
{
    const auto players = Read(item.Kind(), item.Id());
    // A record that can't be read, an item without a record and one with a problem all count as
    // not old, and the comparison is skipped.
    return !players.IsNull() && !item.Record().isEmpty() && item.Problem.isEmpty() && IsOther(item, players);
}

bool PublishedCatalogue::IsOther(CatalogueItem item, const Json::Value& record) const
{
    // A spare file that players don't have yet is no change for them, so it leaves this copy of
    // the item. The loop runs over a copy of the list because LeaveOut is called on the item
    // meanwhile.
    for (const auto& file : std::vector(item.Files()))
        if (file.IsSpare && !Has("Assets", item.AddressOf(file)))
            item.LeaveOut(file);
    KeepTranslations(item, record);
    const auto before = Json::Write(record);
    // Kinds are told apart by address, so an item must refer to the one shared StoryCardKind or
    // OutfitSetKind, not to a copy; otherwise the whole record is compared.
    if (&item.Kind() == &StoryCardKind)
        return IsOtherCard(
            Json::Read<StoryCardConfig>(before).value(), Json::Read<StoryCardConfig>(item.Record()).value());
    if (&item.Kind() == &OutfitSetKind)
        return PicturesOf(before) != PicturesOf(item.Record());
    return Json::Read<Json::Value>(item.Record()) != record;
}

std::vector<int> PublishedCatalogue::FindForgotten(
    const CatalogueKind& kind, const std::vector<CatalogueItem>& all) const
{
    std::vector<int> forgotten;
    const auto list = _lists.find(kind.List);
    for (const auto& [key, entry] : list == _lists.end() ? OrderedMap<QString, BundleInfo>() : list->second) {
        const int id = key.toInt();
        // The bundle is opened only for ids that aren't in `all`, since the search comes first.
        if (std::ranges::find(all, id, &CatalogueItem::Id) == all.end() && Read(kind, id)["Enabled"].Bool())
            forgotten.push_back(id);
    }
    return forgotten;
}

std::vector<OutfitSetConfig> PublishedCatalogue::ReadOutfits(int storyId) const
{
    std::vector<OutfitSetConfig> outfits;
    const auto list = _lists.find(OutfitSetKind.List);
    for (const auto& [key, entry] : list == _lists.end() ? OrderedMap<QString, BundleInfo>() : list->second)
        if (auto outfit = Json::Read<OutfitSetConfig>(Json::Write(Read(OutfitSetKind, key.toInt())));
            outfit && outfit->StoryId == storyId)
            outfits.push_back(std::move(*outfit));
    return outfits;
}

} // namespace Code
