/*
 * Builds the catalogues of cards, outfits and posters, publishes them, and checks what players and
 * other tools then find. Most tests go through the fixture's Build, which takes a source's items,
 * packs them and publishes the group, and then read the published list or open a second container
 * that plays the game from bundles. Between two builds they change the lists, let the server fail
 * or move the tool's folders. What the second build keeps, replaces, refuses or tells is the point
 * of the checks.
 */
#include "tests/builder/BuilderFixture.h"

#include "builder/catalogues/MenuAssetsDownloader.h"
#include "builder/catalogues/OutfitsAssetsDownloader.h"
#include "builder/catalogues/PostersAssetsDownloader.h"
#include "builder/catalogues/PublishedCatalogue.h"
#include "builder/common/Workplace.h"
#include "content/IMenuAssetBundlesService.h"
#include "content/IOutfitAssetBundlesService.h"
#include "content/StoryCardConfig.h"
#include "content/bundles/PosterAssetBundlesService.h"
#include "outfits/OutfitModelService.h"
#include "platform/Files.h"
#include "platform/Images.h"

using namespace Code;
using namespace testing;

namespace {

// Expected records and pictures are read from the sources, while the tests make their changes
// through the fixture's content.
const QString Content = SOURCE_FOLDER "/devserver/content/";

// The list's name is also the file's, so "Stories.en" reads api/Data/Stories.en.json. A list that
// can't be parsed ends the test.
template <class T>
std::vector<T> RecordsOf(const char* list)
{
    return Json::Read<std::vector<T>>(ReadFile(Content + "api/Data/" + list + ".json")).value();
}

struct CatalogueBuilderTest : BuilderFixture
{
    CatalogueBuilderTest() { content.AnnounceStories(); }
    // Returns the names of the items that were left out. No ids means all items. Publishing
    // follows even when something was left out, so a test sees what players would have after an
    // incomplete run.
    QStringList Build(ICatalogueSource& source, const std::set<int>& onlyIds = {})
    {
        auto items = Finish(source.GetItems({}));
        if (!onlyIds.empty())
            std::erase_if(items, [&](const auto& item) { return !onlyIds.contains(item.Id()); });
        auto& builder = tool->Get<CatalogueBuilder>();
        const auto leftOut = Finish(builder.Build(source.Group(), items, {}));
        Finish(builder.Publish(source.Group(), {}));
        return leftOut;
    }
    MenuAssetsDownloader& Cards() { return tool->Get<MenuAssetsDownloader>(); }
    QString Published(const CatalogueGroup& group) const
    {
        return folder.filePath("lamplight/bundles/Prod/Android/" + group.Folder + '/' + group.File);
    }
    CatalogueFile Catalogue(const CatalogueGroup& group = MainMenuGroup) const
    {
        return Json::Read<CatalogueFile>(ReadFile(Published(group))).value();
    }
    template <class Service>
    void ExpectPicture(Service& service, const QString& address, const QString& source)
    {
        // Decoded pictures are compared, not files, so the check holds whatever the bundle stores.
        const auto expected = DecodeImage(ReadFile(Content + "media" + source));
        EXPECT_TRUE(Finish(service.LoadAssetAsync(address)) == expected)
            << source.toStdString() << " became " << address.toStdString();
    }
};

TEST_F(CatalogueBuilderTest, EverythingHasItsOwnPictures)
{
    for (ICatalogueSource* source : std::initializer_list<ICatalogueSource*>{
             &Cards(), &tool->Get<OutfitsAssetsDownloader>(), &tool->Get<PostersAssetsDownloader>()})
        EXPECT_THAT(Build(*source), IsEmpty());

    // The player's side is a container of its own. It shares no services with the tool and has to
    // get everything from what was published.
    const auto game = Container::Create();
    ComposeWithoutScreen(*game, {.ContentDelivery = ContentDelivery::Bundles}, addresses);
    Finish(game->Get<FileCacheService>().Initialize());
    Finish(game->Get<IConnect>().Initialize(UrlType::Direct));

    auto& cards = game->Get<IMenuAssetBundlesService>();
    const auto configs = Finish(cards.GetStoriesConfigs()).value();
    const auto stories = RecordsOf<StoryDto>("Stories"), english = RecordsOf<StoryDto>("Stories.en");
    // The loop below walks configs and records by the same index, so their numbers must agree
    // first. It also relies on both being in the same order.
    ASSERT_EQ(configs.size(), stories.size());
    for (size_t i = 0; i < stories.size(); ++i) {
        const auto& card = *configs[i];
        EXPECT_EQ(card.GetStoryName("en"), english[i].name);
        ExpectPicture(cards, card.BannerAssetAddress, stories[i].banner);
        ExpectPicture(cards, card.WardrobeBackgroundAddress, stories[i].wardrobe_background);
        ExpectPicture(cards, card.GetTitleAssetAddress("en", false), english[i].title_banner);
        EXPECT_FALSE(card.WardrobeAudioClipAddress.isEmpty());
    }

    auto& outfits = game->Get<IOutfitAssetBundlesService>();
    const auto sets = Finish(outfits.GetOutfitSetConfigs()).value();
    const auto records = RecordsOf<WardrobeEntityDto>("WardrobeEntities");
    ASSERT_EQ(sets.size(), records.size());
    // ExpectPicture holds a picture only while comparing it, so after the loop the budget has to
    // be where it was.
    const auto room = ContentBudget::Pictures.Left();
    for (size_t i = 0; i < records.size(); ++i) {
        const auto& costume = sets[i]->CostumeData->OrderedAssets;
        // A costume may consist of several files or of one. The first of several is what the
        // outfit's first asset must show.
        ExpectPicture(outfits, costume.front().sprite,
            records[i].costume->files.empty() ? records[i].costume->file : records[i].costume->files.front().sprite);
    }
    EXPECT_EQ(ContentBudget::Pictures.Left(), room) << "of hundreds of outfits only those that are seen take memory";
    game->Dispose();
}

// Of the menu's translated lists, too, the studio may lose one.
TEST_F(CatalogueBuilderTest, TranslationsThatAreLostStayAsPlayersHaveThem)
{
    auto& outfits = tool->Get<OutfitsAssetsDownloader>();
    // Builds and publishes only story 1 and outfit 1, then reads their English texts as a new
    // player. Nothing else is ever published here, so the first config is the right one.
    const auto read = [&] {
        Build(Cards(), {1});
        Build(outfits, {1});
        const auto game = Container::Create();
        ComposeWithoutScreen(*game, {.ContentDelivery = ContentDelivery::Bundles}, addresses);
        Finish(game->Get<FileCacheService>().Initialize());
        Finish(game->Get<IConnect>().Initialize(UrlType::Direct));
        auto& cards = game->Get<IMenuAssetBundlesService>();
        const auto card = Finish(cards.GetStoriesConfigs()).value().front();
        const auto outfit = Finish(game->Get<IOutfitAssetBundlesService>().GetOutfitSetConfigs()).value().front();
        const QStringList texts{card->GetStoryName("en"), card->GetMainTags("en").front(),
            card->GetChapterName(101, "en"), ValueIn(card->SeasonsData.front().LocalizedName, "en"),
            card->GetTitleAssetAddress("en", false), outfit->GetOutfitName("en")};
        // The outfit's name is last in the line, which the final check relies on.
        game->Dispose();
        return texts.join('|');
    };
    const auto before = read();
    // One list is missing at a time and comes back before the next goes, so a difference points to
    // a single list.
    for (const char* list : {"Stories", "ChaptersAll", "SeasonsAll", "WardrobeEntities"}) {
        const auto path = content.ListPath(list + QString(".en"));
        const auto whole = ReadFile(path);
        QFile::remove(path);
        EXPECT_EQ(read(), before) << list;
        WriteFile(path, whole);
    }
    const auto change = [this](const char* list, const char* field, const Json::Value& value) {
        auto records = Json::Read<Json::Value>(ReadFile(content.ListPath(list))).value();
        records.EditItems()[0].Set(field, value);
        WriteFile(content.ListPath(list), Json::Write(records));
    };
    // The record is still there and only one field is empty, so the fallback has to work field by
    // field and not just for a lost list.
    change("Stories.en", "main_tags", Json::Value::Array());
    EXPECT_EQ(read(), before) << "only the tags";
    // A translation that was really changed has to get through, or keeping the old texts would
    // freeze them.
    change("WardrobeEntities.en", "name", "Another name");
    EXPECT_TRUE(read().endsWith("|Another name"));
}

// Where there is no translation, the server gives the English one.
TEST_F(CatalogueBuilderTest, ALostTranslationIsToldOnceAndTheEnglishOneIsNone)
{
    QString said;
    const auto listening =
        tool->Get<JobLog>().Written.Subscribe([&](const JobLog::Line& line) { said += line.Text + '\n'; });
    // Copies the present English list under the given name with another name for the first story.
    // The list's own name becomes the description, so a message shows which list a text came from.
    // Stories.en must still exist when this is called.
    const auto write = [this](const char* list, const char* name) {
        auto stories = Json::Read<Json::Value>(ReadFile(content.ListPath("Stories.en"))).value();
        stories.EditItems()[0].Set("name", name).Set("description", list);
        WriteFile(content.ListPath(list), Json::Write(stories));
    };
    // Forgets earlier messages, builds card 1 and reads its names from the published catalogue, in
    // the order English, Spanish, Turkish.
    const auto readNames = [&] {
        said.clear();
        Build(Cards(), {1});
        const PublishedCatalogue published(tool->Get<Workplace>().Published(), MainMenuGroup);
        const auto card = Json::Read<StoryCardConfig>(Json::Write(published.Read(StoryCardKind, 1))).value();
        return QStringList{card.GetStoryName("en"), card.GetStoryName("es"), card.GetStoryName("tr")}.join('/');
    };
    write("Stories.tr", "Fenerci");
    // There is no Spanish list, so the server's answer is English and the name follows the English
    // one.
    EXPECT_EQ(readNames(), "The Lamplighter/The Lamplighter/Fenerci");
    QFile::remove(content.ListPath("Stories.tr"));
    write("Stories.en", "Lamps");
    // The second publication starts from a card that already keeps the old name. It has to keep it
    // again, and tell of it again, once.
    for (int publication = 1; publication <= 2; ++publication) {
        // Spanish never had a name of its own and turns into "Lamps" with the English. Turkish had
        // "Fenerci" and keeps it, although the server now answers with "Lamps" there as well.
        EXPECT_EQ(readNames(), "Lamps/Lamps/Fenerci");
        EXPECT_TRUE(said.contains("Stories (tr): перевод пропал, и игроки видят прежний: «Fenerci», «Stories.tr»\n"));
        EXPECT_EQ(said.count("перевод пропал"), 1) << said.toStdString();
    }
    write("Stories.tr", "Lamps"); // as in English, and meant so
    // The same word as in English counts as a translation when the Turkish list itself holds it,
    // so the old name gives way.
    EXPECT_EQ(readNames(), "Lamps/Lamps/Lamps");
    for (const char* list : {"Stories.en", "Stories.tr"})
        QFile::remove(content.ListPath(list));
    EXPECT_EQ(readNames(), "Lamps/Lamps/Lamps");
    // The English text stands in for other languages too, yet its loss may be told only once.
    EXPECT_EQ(said.count("«Courage»"), 1) << said.toStdString();
}

// Its clothes have lost their pictures.
TEST_F(CatalogueBuilderTest, AnOutfitThatCantBeWornIsSeenByWhoeverHasItAndNotSold)
{
    auto& outfits = tool->Get<OutfitsAssetsDownloader>();
    // Publishes outfit 1 and returns what a new player gets: whether it is sold, and how many
    // pictures its card has.
    const auto read = [&] {
        EXPECT_THAT(Build(outfits, {1}), IsEmpty());
        const auto game = Container::Create();
        ComposeWithoutScreen(*game, {.ContentDelivery = ContentDelivery::Bundles}, addresses);
        Finish(game->Get<FileCacheService>().Initialize());
        Finish(game->Get<IConnect>().Initialize(UrlType::Direct));
        auto& models = game->Get<OutfitModelService>();
        // The outfits, the packs and the shop's data are all loaded before the model is asked
        // whether it is on sale.
        Finish(models.LoadOutfits());
        Finish(models.LoadPacks());
        Finish(models.LoadShopData());
        const auto images = Finish(models.FindImages(models.Find(1)->Images)); // its card is seen
        const bool isSold = models.Find(1)->IsVisibleInShop;
        game->Dispose();
        return std::pair(isSold, images.size());
    };
    const auto [isSold, pictures] = read();
    EXPECT_TRUE(isSold);
    content.Change("outfits/1", [](auto& costume) {
        if (costume["id"].Int() == 11303)
            costume.Set("sprites", Json::Value::Array());
    });
    // Only the sale may end. The number of pictures stays, so whoever has the outfit still sees
    // its card.
    EXPECT_EQ(read(), std::pair(false, pictures));
}

TEST_F(CatalogueBuilderTest, WhoeverHasAnOutfitKeepsItsClothes)
{
    // The story's common files are what is built here, apart from the outfits' catalogue. Both
    // depend on the same costume.
    const auto build = [this] { Finish(Builder().DownloadCommonFiles(Story(1), {}, {}, {})); };
    const auto path = content.ListPath("outfits/1");
    // Read before any change, so this copy still has the costume with its sprites. Later it
    // becomes the list from which the costume is missing altogether.
    auto others = Json::Read<Json::Value>(ReadFile(path)).value();
    constexpr int itsCostume = 11303;
    build();
    // Once the outfit is published somebody may have it. From here on the story may not be built
    // without its clothes.
    Build(tool->Get<OutfitsAssetsDownloader>(), {1});
    content.Change("outfits/1", [](auto& costume) {
        if (costume["id"].Int() == itsCostume)
            costume.Set("sprites", Json::Value::Array());
    });
    EXPECT_THROW(build(), std::runtime_error) << "they would stand undressed";
    // First the costume was there without sprites, now its record is gone. Either way the build
    // has to refuse.
    std::erase_if(others.EditItems(), [](const auto& costume) { return costume["id"].Int() == itsCostume; });
    WriteFile(path, Json::Write(others));
    EXPECT_THROW(build(), std::runtime_error);
    // It has another one now, and so have they.
    content.Change("WardrobeEntities", [&](auto& outfit) {
        // The costume 11303 has been erased from this list, so its last entry is a different one,
        // and the outfit no longer depends on what is lost.
        if (outfit["id"].Int() == 1)
            outfit.Edit("costume").Set("outfit_id", others.Items().back()["id"]);
    });
    build();
}

TEST_F(CatalogueBuilderTest, APosterWithoutARecordIsToldAsLongAsItIsSeen)
{
    auto& posters = tool->Get<PostersAssetsDownloader>();
    Build(posters);
    QString said;
    const auto listening = tool->Get<JobLog>().Written.Subscribe([&](const JobLog::Line& line) { said += line.Text; });
    // Compares the present records with what was published before and returns whether poster 1 is
    // reported. Earlier messages are cleared, so each answer stands for itself.
    const auto isTold = [&] {
        said.clear();
        tool->Get<CatalogueBuilder>().TellForgotten(Finish(posters.GetItems({})));
        return said.contains("записи постера 1 нет");
    };
    EXPECT_FALSE(isTold());
    const auto path = content.ListPath("PosterCarousel");
    auto records = Json::Read<Json::Value>(ReadFile(path)).value();
    // Kept so that the full list can return after poster 1 has been taken out.
    const auto all = records;
    std::erase_if(records.EditItems(), [](const auto& poster) { return poster["Id"].Int() == 1; });
    WriteFile(path, Json::Write(records));
    // Poster 1 was published switched on, so players still see it although its record is gone.
    EXPECT_TRUE(isTold());

    // The full list comes back first, so that poster 1 is among those that are switched off and
    // published so.
    WriteFile(path, Json::Write(all));
    content.Change("PosterCarousel", [](auto& poster) { poster.Set("Enabled", false); });
    Build(posters);
    WriteFile(path, Json::Write(records));
    // The record is missing exactly as before, but the published poster is switched off, so there
    // is nothing to tell.
    EXPECT_FALSE(isTold());
}

TEST_F(CatalogueBuilderTest, PostersForWhichTheMenuHasNoPlaceAreTold)
{
    const auto path = content.ListPath("PosterCarousel");
    auto records = Json::Read<Json::Value>(ReadFile(path)).value();
    auto& posters = records.EditItems();
    // Only posters that are switched on remain, so the copied one is complete and enabled.
    std::erase_if(posters, [](const auto& poster) { return !poster["Enabled"].Bool(); });
    const auto sample = posters.front();
    posters.clear();
    // Fills the list up to the wanted number of enabled posters and returns the remarks by poster
    // id. The list keeps growing between calls: 51 records for 50, then ten more for 60.
    const auto remarks = [&](int enabled) {
        while (int(posters.size()) < enabled + 1) { // the first is switched off, and takes no place
            posters.push_back(sample);
            // The id is the size after adding, so ids run from 1 without gaps, and only number 1
            // is switched off.
            posters.back().Set("Id", int(posters.size()));
            posters.back().Set("Enabled", posters.size() > 1);
        }
        WriteFile(path, Json::Write(records));
        std::map<int, QStringList> told;
        for (const auto& item : Finish(tool->Get<PostersAssetsDownloader>().GetItems({})))
            if (!item.Remarks.isEmpty())
                told[item.Id()] = item.Remarks;
        return told;
    };
    EXPECT_THAT(remarks(50), IsEmpty());
    const auto told = remarks(60);
    ASSERT_EQ(told.size(), 1);
    // Poster 1 takes no place, so the 50 places go to ids 2 to 51. Id 52 is the first without one,
    // and it alone carries the remark for all ten.
    EXPECT_EQ(told.begin()->first, 52);
    EXPECT_TRUE(told.begin()->second.front().contains("первые 50"));
}

TEST_F(CatalogueBuilderTest, WhatARunDoesntMakeStaysAsItWas)
{
    Build(Cards(), {1, 2});
    const auto before = Catalogue();
    // Each story's name gets one more "!", so each config has new content and, once built, a new
    // bundle name.
    const auto rename = [this] {
        content.Change("Stories", [](auto& story) { story.Set("name", story["name"].Text() + "!"); });
    };
    rename();
    server.Fail({.path = "img/story/1/banner.webp", .status = 404, .times = 0});
    // The card that fails is reported by its new name, while the catalogue keeps the entry with
    // the old one.
    EXPECT_THAT(Build(Cards(), {1, 2}), ElementsAre(QString("Фонарщица!")));
    server.EndFaults();
    auto now = Catalogue();
    EXPECT_EQ(now.at("Configs").at("1").BundleName, before.at("Configs").at("1").BundleName);
    EXPECT_NE(now.at("Configs").at("2").BundleName, before.at("Configs").at("2").BundleName);

    rename();
    EXPECT_THAT(Build(Cards(), {2}), IsEmpty());
    const auto last = Catalogue();
    for (const auto& [list, entries] : now)
        for (const auto& [key, entry] : entries)
            EXPECT_EQ(last.at(list).at(key).BundleName == entry.BundleName, list != "Configs" || key != "2")
                << key.toStdString();
}

// What is tried elsewhere is packed anew, with all that was made before.
TEST_F(CatalogueBuilderTest, AnIncompleteCardLeavesItsFilesAndTheTrialAlone)
{
    // Publishes the same build to the Test catalogue. Prod is set again afterwards, because later
    // builds and their publishing go by this setting.
    const auto publishTrial = [&] {
        auto& catalogue = tool->Get<AppSettingsConfig>().BundlesDeploy;
        catalogue = BundlesDeploy::Test;
        EXPECT_NO_THROW(Finish(tool->Get<CatalogueBuilder>().Publish(MainMenuGroup, {})));
        catalogue = BundlesDeploy::Prod;
    };
    Build(Cards(), {1, 2});
    publishTrial();
    const auto banner = content.OwnMedia() + "/img/story/1/banner.webp";
    // Card 1 gets a new banner that loads and a title that doesn't. The card is incomplete, so the
    // new banner may not replace the one made before.
    WriteFile(banner, ReadFile(content.OwnMedia() + "/img/story/2/banner.webp"));
    server.Fail({.path = "img/story/1/title", .status = 404, .times = 0});
    EXPECT_THAT(Build(Cards(), {1, 2}), ElementsAre(QString("Фонарщица")));
    publishTrial();
    const auto bytesOf = [&](const char* catalogue, const BundleInfo& entry) {
        return ReadFile(
            folder.filePath(QString("lamplight/bundles/%1/Android/MainMenu/").arg(catalogue) + entry.BundleName));
    };
    const auto catalogue = Catalogue();
    // Test was packed again after the failed build. If any file of that build had slipped in, its
    // bytes would differ from those in Prod.
    for (const auto& [address, entry] : catalogue.at("Assets"))
        EXPECT_TRUE(bytesOf("Test", entry) == bytesOf("Prod", entry)) << address.toStdString();
}

TEST_F(CatalogueBuilderTest, WithoutEveryListNothingIsWritten)
{
    // The first path includes the query, so it strikes the English list and leaves the main one
    // alone.
    for (const char* list : {"Stories?locale=en", "SeasonsAll", "ChaptersAll"}) {
        server.Fail({.path = list, .status = 500, .times = 0});
        EXPECT_THROW(Build(Cards()), std::runtime_error) << list;
        server.EndFaults();
        // A lost list is an error for the whole run, unlike a lost picture, which leaves out one
        // card. The exception comes before publishing, so no catalogue may appear.
        EXPECT_FALSE(QFile::exists(Published(MainMenuGroup)));
    }
}

TEST_F(CatalogueBuilderTest, ARunThatWasKilledAtItsVeryEndIsPublishedWhole)
{
    auto& builder = tool->Get<CatalogueBuilder>();
    Finish(builder.Build(PostersGroup, Finish(tool->Get<PostersAssetsDownloader>().GetItems({})), {}));
    const auto own = folder.filePath("lamplight/AssetBundles/Prod/MenuPosters");
    // This is the state of a run that has finished its folder but not yet given it its final name.
    // Publishing has to take the finished folder up.
    ASSERT_TRUE(QDir().rename(own, own + ".new"));
    Finish(builder.Publish(PostersGroup, {}));
    EXPECT_EQ(Catalogue(PostersGroup).at("Configs").size(), 4U);
}

// Players who have the file wouldn't ask for it again.
TEST_F(CatalogueBuilderTest, WhatAnotherToolHasPublishedUnderTheSameAddressStays)
{
    auto& builder = tool->Get<CatalogueBuilder>();
    Finish(builder.Build(PostersGroup, Finish(tool->Get<PostersAssetsDownloader>().GetItems({})), {}));
    const auto made = Json::Read<CatalogueFile>(
        ReadFile(folder.filePath("lamplight/AssetBundles/Prod/MenuPosters/" + PostersGroup.File)));
    const auto published = QFileInfo(Published(PostersGroup)).dir();
    published.mkpath(".");
    // The name is taken from the list that was just built, so the other content lies exactly where
    // publishing wants to write.
    const auto taken = published.filePath(made->at("Assets").begin()->second.BundleName);
    WriteFile(taken, "another's");
    EXPECT_THAT([&] { Finish(builder.Publish(PostersGroup, {})); },
        ThrowsMessage<std::runtime_error>(HasSubstr("уже опубликована с другим содержимым")));
    // Refusing isn't enough: the file that was there must also be left as it was.
    EXPECT_EQ(ReadFile(taken), "another's");
}

// Another tool starts from what this one has published, and the other way round.
TEST_F(CatalogueBuilderTest, TwoToolsKeepEachOthersCards)
{
    Build(Cards(), {1});
    const auto own = folder.filePath("lamplight/AssetBundles");
    // With its own folder out of the way the tool works like a second one, which knows the first
    // only by what is published.
    ASSERT_TRUE(QDir().rename(own, own + "1"));
    Build(Cards(), {2});
    // The first tool returns. Its own folder knows card 1 alone, so card 2 can survive the next
    // publication only by way of the published list.
    ASSERT_TRUE(QDir().rename(own, own + "2") && QDir().rename(own + "1", own));
    Build(Cards(), {3});
    EXPECT_EQ(Catalogue().at("Configs").size(), 3U);
}

// Others' entries are theirs to publish. This one names what is made here under an address that is taken.
TEST_F(CatalogueBuilderTest, APublishedListNamesNothingOfThisTool)
{
    Build(Cards(), {1});
    // Without its folder the tool no longer knows that it made card 1, so the published entries
    // now count as another's.
    ASSERT_TRUE(QDir(folder.filePath("lamplight/AssetBundles")).removeRecursively());
    const auto clean = ReadFile(Published(MainMenuGroup));
    auto list = Catalogue();
    // A copy of card 1's entry, renamed to the address that card 2 is about to get. The bundle it
    // names is still that of card 1.
    auto& foreign = list["Assets"]["foreign"] = list["Configs"]["1"];
    foreign.AssetAddress.replace("_1", "_2");
    WriteFile(Published(MainMenuGroup), Json::Write(list));
    EXPECT_NO_THROW(Build(Cards(), {2}));
    // The list returns to its state before the foreign entry. The same card has to be publishable
    // from there as well.
    WriteFile(Published(MainMenuGroup), clean);
    EXPECT_NO_THROW(Build(Cards(), {2}));
    // Card 1 isn't built again after the folder was deleted, so it is here only because publishing
    // kept it.
    EXPECT_EQ(Catalogue().at("Configs").size(), 2U);
}

// Whoever can write to the content network would otherwise read and write the tool's whole machine.
TEST_F(CatalogueBuilderTest, AnEntryThatLeadsElsewhereIsLeftOut)
{
    auto& builder = tool->Get<CatalogueBuilder>();
    Finish(builder.Build(PostersGroup, Finish(tool->Get<PostersAssetsDownloader>().GetItems({})), {}));
    WriteFile(folder.filePath("key"), "private");
    const auto path = folder.filePath("lamplight/AssetBundles/Prod/MenuPosters/" + PostersGroup.File);
    auto list = Json::Read<CatalogueFile>(ReadFile(path)).value();
    const auto address = list["Configs"]["1"].AssetAddress;
    const QString root = "Assets/AssetBundles/MenuPosters/";
    // The asset's address climbs out of the group's own folder, so nothing may be read from there
    // or published under this name.
    list["Assets"]["read"] = {"key", root + "../../../key", "key.bundle"};
    // The address is a real one, but the bundle's name climbs five folders up from
    // lamplight/bundles/Prod/Android/MenuPosters. That ends in the temporary folder itself, where
    // the check below looks.
    list["Assets"]["written"] = {"key", address, "../../../../../planted.bundle"};
    // This name stays inside the folder but is that of the catalogue, which a bundle may not
    // replace.
    list["Assets"]["replaced"] = {"key", address, PostersGroup.File};
    WriteFile(path, Json::Write(list));

    Finish(builder.Publish(PostersGroup, {}));
    EXPECT_FALSE(QFile::exists(folder.filePath("planted.bundle")));
    EXPECT_FALSE(QFile::exists(QFileInfo(Published(PostersGroup)).dir().filePath("key.bundle")));
    auto published = Catalogue(PostersGroup);
    EXPECT_EQ(published["Configs"].size(), 4U);
    // Exactly the three added entries are missing. The true ones are published as usual, so one
    // bad entry doesn't stop the rest.
    EXPECT_EQ(published["Assets"].size(), list["Assets"].size() - 3);
}

} // namespace
