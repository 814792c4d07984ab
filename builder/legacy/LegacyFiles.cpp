/*
 * Builds the texts, pictures and manifests of the main menu and of the outfits for an older game.
 * Both jobs write tables for each locale, derive the next version from the published manifest, and
 * save the changed manifest last. DownloadMainMenuFiles writes the story and chapter texts itself,
 * then hands version and manifest to DownloadPictures. There Files gathers what to load while it
 * rewrites the records, so the download starts only after the records of all locales have been
 * gone through.
 */
#include "builder/legacy/LegacyFiles.h"

#include "builder/JobLog.h"
#include "builder/catalogues/LocalizedRecords.h"
#include "builder/common/DownloadParam.h"
#include "builder/common/FileNames.h"
#include "builder/common/Required.h"
#include "builder/common/XmlCreator.h"
#include "builder/files/RegularDownloaderService.h"
#include "builder/manifests/PublishedBundles.h"
#include "content/bundles/BundleAddresses.h"
#include "outfits/OutfitRecords.h"
#include "platform/Files.h"
#include "story/model/IStoriesServices.h"
#include "story/model/TranslatedRecords.h"

#include <QDir>

namespace Code {

namespace {

constexpr const char* MenuManifest = "MainMenuManifest.json";
constexpr const char* OutfitsManifest = "OutfitSetsMaifest.json";

// Fills in the Russian text where there is no translation, which the older game doesn't do by itself. `get` reads the
// records in the language that it is told.
template <class T>
Task<T> Complete(std::function<Task<Shared<T>>(const QString&)> get, QString locale, const char* what)
{
    // Russian is read first as the base for each locale, and Translation::Take is given the other
    // language's records to put into it. For "ru" itself one request is enough.
    auto records = Required(co_await get("ru"), what);
    if (locale != "ru")
        Translation::Take(records, Required(co_await get(locale), what));
    co_return records;
}

// Writes the tables, also empty ones.
void Write(const QString& folder, const std::vector<const XmlCreator*>& tables)
{
    QDir().mkpath(folder);
    for (const auto* table : tables)
        WriteFile(folder + '/' + table->FileName(), table->CreateXMLFile());
}

void AddText(XmlCreator& table, const QString& key, const QString& text)
{
    // An empty text gets no entry. Since a table keeps the first text of a key, an empty one would
    // also stand in the way of a later one.
    if (!text.isEmpty())
        table.AddElement(key, text);
}

void WriteStories(const QString& folder, const QString& locale, const std::vector<StoryDto>& stories)
{
    XmlCreator stats("stats_localized", locale), mainTags("main_tags_localized", locale),
        cardTags("card_tags_localized", locale), names("story_names_localized", locale),
        descriptions("story_descriptions_localized", locale);
    // The key is extended by the tag's place, counted from 0, so the second main tag of story 7
    // stands under "MainTag.7.1".
    const auto addTags = [](XmlCreator& table, const QString& key, const std::vector<QString>& tags) {
        for (size_t i = 0; i < tags.size(); ++i)
            table.AddElement(key + '.' + QString::number(i), tags[i]);
    };
    for (const auto& story : stories) {
        const auto id = QString::number(story.id);
        // Stats are keyed by their own id, without the story's. If two stories share an id with
        // different names, the first name stays and the table gets a remark.
        for (const auto& stat : story.stats.value_or(std::vector<StatDto>()))
            stats.AddElement(stat.id, stat.name);
        AddText(names, id, story.name);
        AddText(descriptions, id, story.description);
        addTags(mainTags, "MainTag." + id, story.main_tags);
        addTags(cardTags, "CardTag." + id, story.card_tags);
    }
    Write(folder, {&stats, &mainTags, &cardTags, &names, &descriptions});
}

// For people who look into it.
QByteArray Indented(const Json::Value& json, const QByteArray& line = "\n")
{
    // `line` carries the line break with the indentation of the current level, and each level adds
    // two spaces. So {"a":[1]} puts "a" after two spaces, 1 after four, and each closing bracket
    // back at the level where its value began.
    const auto inner = line + "  ";
    QByteArrayList parts;
    if (json.IsObject())
        for (const auto& [key, value] : json.Members())
            parts << inner + Json::Write(key) + ": " + Indented(value, inner);
    else if (json.IsArray())
        for (const auto& item : json.Items())
            parts << inner + Indented(item, inner);
    if (parts.isEmpty())
        return Json::Write(json);
    return (json.IsObject() ? '{' : '[') + parts.join(',') + line + (json.IsObject() ? '}' : ']');
}

template <class Manifest>
void WriteManifest(const QString& path, const Manifest& manifest)
{
    // Written to JSON and read back, so that Indented can walk through any kind of manifest as one
    // generic value.
    WriteFile(path, Indented(Json::Read<Json::Value>(Json::Write(manifest)).value()));
}

// Collects the files that are to lie in one folder, and changes the records to name them there.
class Files
{
public:
    Files(QString folder, QString address) : _folder(std::move(folder)), _address(std::move(address)) {}

    // Gives the file's name.
    QString Add(QString& field, const QString& folder, FileKind kind = FileKind::PngPicture)
    {
        // Without a picture the field stays empty and so does the returned name, which AddText
        // then leaves out of the table.
        if (field.isEmpty())
            return {};
        // Must be built before `field` is overwritten below: the source and the unique name both
        // come from the address that the content gave.
        const WantedFile file{field, kind, _folder + '/' + folder, FileNames::Unique(field) + EndingOf(kind)};
        if (std::ranges::find(All, file) == All.end())
            All.push_back(file);
        // Only the address in the record is lower case; the wanted file and the returned name keep
        // their case. In folder "story_titles" of version 3 the address begins with
        // "assets/mainmenu/3/story_titles/".
        field = ("assets/" + _address + '/' + folder + '/' + file.Name).toLower();
        return file.Name;
    }

    std::vector<WantedFile> All;

private:
    QString _folder, _address;
};

AssetBundlesData SeasonBundle(const QString& name, ContentType content, uint32_t version)
{
    return {.BundleName = name,
        .BundleHierarchy = NameOf(BundleHierarchy::None),
        .BundlePriority = NameOf(BundlePriority::Required),
        .ContentType = NameOf(content),
        .BundleType = NameOf(BundleType::SeasonBanners),
        .LastVersion = 1,
        .FolderVersion = version,
        .Url = QString("MainMenu/%1/%2.bundle").arg(version).arg(name)};
}

} // namespace

void LegacyFiles::Construct(ILocalizationManager& localizationManager, IStoriesDtoService& stories,
    ISeasonsDtoService& seasons, IChaptersDtoService& chapters, const IAppServerService& appServerService,
    IRequestService& requestService, RegularDownloaderService& downloader, PublishedBundles& published,
    const BundleAddresses& addresses, JobLog& log)
{
    // Pointers are kept, so what is passed here must outlive this object.
    _localizationManager = &localizationManager;
    _stories = &stories;
    _seasons = &seasons;
    _chapters = &chapters;
    _content = {appServerService, requestService};
    _downloader = &downloader;
    _published = &published;
    _addresses = &addresses;
    _log = &log;
}

Task<std::vector<StoryDto>> LegacyFiles::GetStories(QString locale, std::stop_token token) const
{
    // This isn't a coroutine: it returns the task of Complete, and its own locals are gone when
    // that goes on. Hence the token is captured by value, and Complete takes its own copy of the
    // function.
    const auto get = [=, this](const QString& language) { return _stories->GetStoriesDto({}, language, token); };
    return Complete<std::vector<StoryDto>>(get, std::move(locale), "истории");
}

Task<> LegacyFiles::DownloadMainMenuFiles(QString outputFolderPath, Hidden with, std::stop_token token)
{
    const auto texts = outputFolderPath + "/story_localized_texts";
    for (const auto& locale : LocaleCodes(*_localizationManager)) {
        auto stories = co_await GetStories(locale, token);
        std::erase_if(stories, [&](const auto& story) { return !story.enabled && !with.Stories; });
        WriteStories(texts, locale, stories);

        const auto getChapters = [&](const QString& language) {
            return _chapters->GetAllStoriesChaptersDto(language, token);
        };
        const auto chapters = co_await Complete<OrderedMap<int, std::vector<ChapterDto>>>(getChapters, locale, "серии");
        XmlCreator names("chapters_names_localized", locale), previews("chapters_previews_localized", locale);
        for (const auto& story : stories)
            if (chapters.contains(story.id))
                for (const auto& chapter : chapters.at(story.id))
                    if (chapter.enabled || with.Chapters) {
                        AddText(names, QString("Chapter.%1").arg(chapter.id), chapter.name);
                        AddText(previews, QString("Chapter.Preview.%1").arg(chapter.id), chapter.previous);
                    }
        Write(texts, {&names, &previews});
    }
    const auto known = co_await _published->GetList<MainMenuManifest>(QString("MainMenu/") + MenuManifest, token);
    auto manifest =
        known.value_or(MainMenuManifest{_addresses->GetCurrentDeploy() == "Prod", _addresses->GetCurrentPlatform()});
    const auto& config = manifest.Seasons.ConfigBundle;
    // A published season configuration of version 4 gives 5; none gives 1. Computed before the
    // manifest is moved into the call below, as `config` refers into it.
    const auto version = config ? config->FolderVersion + 1 : 1;
    co_await DownloadPictures(outputFolderPath, with.Stories, version, std::move(manifest), token);
    _log->Close(QString(MenuManifest) + ": собрано");
}

Task<> LegacyFiles::DownloadPictures(
    QString folder, bool withHiddenStories, uint32_t version, MainMenuManifest manifest, std::stop_token token)
{
    const auto name = "MainMenu/" + QString::number(version);
    Files files(folder + '/' + name, name);
    std::vector<int> ids;
    // One table for each locale. The references taken from these maps below stay valid while other
    // locales are added and across each co_await.
    std::map<QString, XmlCreator> storyTitles, seasonTitles;
    std::vector<SeasonDto> config;
    for (const auto& locale : LocaleCodes(*_localizationManager)) {
        auto stories = co_await GetStories(locale, token);
        const auto getSeasons = [&](const QString& language) {
            return _seasons->GetAllStoriesSeasonsDto(language, token);
        };
        auto seasons = co_await Complete<OrderedMap<int, std::vector<SeasonDto>>>(getSeasons, locale, "сезоны");
        auto& titles = storyTitles.try_emplace(locale, "story_titles", locale).first->second;
        auto& titlesOfSeasons = seasonTitles.try_emplace(locale, "season_titles", locale).first->second;
        for (auto& story : stories) {
            if (!story.enabled && !withHiddenStories)
                continue;
            // Title banners are collected in each language, and the table tells which file belongs
            // to which story. Add returns the file's name and turns the record's field into the
            // new address.
            AddText(titles, QString("Story.Title.%1").arg(story.id), files.Add(story.title_banner, "story_titles"));
            for (auto& season : seasons[story.id]) {
                AddText(titlesOfSeasons, QString("Season.Title.%1").arg(season.id),
                    files.Add(season.title_banner, "season_titles"));
                if (locale != "ru")
                    continue;
                // Leaves "assets/mainmenu/3/season_titles/" of the address in version 3. An empty
                // banner stays empty, as lastIndexOf gives -1 and the cut is at 0.
                season.title_banner.truncate(season.title_banner.lastIndexOf('/') + 1); // the names stand in the tables
                files.Add(season.banner, "season_banners");
                // Copied only after Add has rewritten the banners, so that the configuration names
                // the new addresses.
                config.push_back(season);
            }
            if (locale != "ru")
                continue;
            // Reached in the Russian pass only, so each story is listed once, and these pictures
            // are taken from the Russian records alone. The rewritten story records aren't saved;
            // only the collected files matter.
            ids.push_back(story.id);
            files.Add(story.banner, "story_banners");
            files.Add(story.end_banner, "story_banners");
            if (story.stats)
                for (auto& stat : *story.stats)
                    files.Add(stat.file, "stats_icons");
            files.Add(story.wardrobe_background, "wardrobe_banners");
            files.Add(story.wardrobe_music, "wardrobe_music", FileKind::Sound);
        }
    }
    const auto missing = co_await _downloader->Download(files.All, DownloadParam().SlicedCharacterDownloadSpeed, token);
    // The other downloads have been tried by now, and the log names the missing ones. Throwing
    // here leaves the configs and the manifest unwritten, so no new manifest refers to an
    // incomplete folder.
    if (!missing.empty())
        throw std::runtime_error(("Не хватает файлов: " + QString::number(missing.size())).toStdString());

    const auto configs = folder + '/' + name + "/configs";
    for (const auto* all : {&storyTitles, &seasonTitles})
        for (const auto& [locale, table] : *all)
            Write(configs, {&table});
    WriteFile(configs + "/seasons_config.json", Json::Write(config));
    manifest.StoryManifestos = LegacyManifests::GetManifestosArray(ids, version);
    LegacyManifests::UpdateMainMenuSeasons(manifest,
        {SeasonBundle("seasons_config", ContentType::Text, version),
            {SeasonBundle("season_banners", ContentType::Image, version),
                SeasonBundle("season_titles", ContentType::Image, version)}},
        version, *_log);
    WriteManifest(folder + '/' + MenuManifest, manifest);
}

Task<> LegacyFiles::DownloadOutfitSetsFiles(QString outputFolderPath, std::stop_token token)
{
    const auto known = co_await _published->GetList<OutfitSetsMaifest>(QString("OutfitSets/") + OutfitsManifest, token);
    auto manifest =
        known.value_or(OutfitSetsMaifest{_addresses->GetCurrentDeploy() == "Prod", _addresses->GetCurrentPlatform()});
    uint32_t version = 1;
    // One above the highest folder version in the list: 2 and 5 give 6, an empty list gives 1.
    for (const auto& bundle : manifest.AssetBundles)
        version = std::max(version, bundle.FolderVersion + 1);
    const auto folder = QString("%1/%2/outfit_sets_localized_texts").arg(outputFolderPath).arg(version);
    for (const auto& locale : LocaleCodes(*_localizationManager)) {
        const auto getSets = [&](const QString& language) {
            return _content.GetList<WardrobeEntityDto>("/WardrobeEntities?locale=" + language, {}, token);
        };
        const auto getPacks = [&](const QString& language) {
            return _content.GetList<PackWardrobeEntityDto>("/PackWardrobeEntities?locale=" + language, {}, token);
        };
        XmlCreator names("outfit_sets_names_localized", locale), packNames("outfit_pack_names_localized", locale),
            characters("outfit_characters_names_localized", locale);
        for (const auto& outfit : co_await Complete<std::vector<WardrobeEntityDto>>(getSets, locale, "наряды")) {
            // AddElement rather than AddText: an outfit without a name still gets an entry. Both
            // tables use the outfit's id as key, so a character's name is repeated for each of its
            // outfits.
            names.AddElement(outfit.id, outfit.name);
            characters.AddElement(outfit.id, outfit.character_name);
        }
        for (const auto& pack :
            co_await Complete<std::vector<PackWardrobeEntityDto>>(getPacks, locale, "наборы нарядов"))
            packNames.AddElement(pack.id, pack.name);
        Write(folder, {&names, &packNames, &characters});
    }
    LegacyManifests::UpdateOutfitSetsMaifest(manifest,
        {{.BundleName = "outfit_sets_localized_texts",
            .BundleHierarchy = NameOf(BundleHierarchy::None),
            .BundlePriority = NameOf(BundlePriority::Required),
            .ContentType = NameOf(ContentType::LocalizedText),
            .BundleType = NameOf(BundleType::OutfitSet),
            .LastVersion = 1,
            .FolderVersion = version,
            .Url = QString("OutfitSets/%1/outfit_sets_localized_texts.bundle").arg(version)}},
        version, *_log);
    // Last, so that a failure in reading or writing the texts leaves no new manifest.
    WriteManifest(outputFolderPath + '/' + OutfitsManifest, manifest);
    _log->Close(QString(OutfitsManifest) + ": собрано");
}

} // namespace Code
