#include "builder/StoryBuilder.h"

#include "builder/BuilderSettings.h"
#include "builder/JobLog.h"
#include "builder/catalogues/MenuAssetsDownloader.h"
#include "builder/checks/StoryProof.h"
#include "builder/checks/TablesReview.h"
#include "builder/checks/TakenIds.h"
#include "builder/common/Attempts.h"
#include "builder/common/Explain.h"
#include "builder/common/Required.h"
#include "builder/common/SharedFolder.h"
#include "builder/common/SilenceWatch.h"
#include "builder/common/Strays.h"
#include "builder/common/Workplace.h"
#include "builder/manifests/BundlesPublisher.h"
#include "builder/manifests/ManifestManager.h"
#include "builder/manifests/OwnBundles.h"
#include "builder/manifests/PublishedBundles.h"
#include "builder/story/SlideTextDownloadedIterator.h"
#include "builder/story/StoryChapterFilesDownloaderService.h"
#include "builder/story/StoryCommonFilesDownloaderService.h"
#include "builder/story/StoryLocalizedCommonFilesDownloaderService.h"
#include "builder/story/TitlePictures.h"
#include "builder/story/WorkChecker.h"
#include "platform/Bundle.h"
#include "platform/Files.h"
#include "platform/FrameLoop.h"
#include "platform/Text.h"
#include "server/IConnect.h"
#include "story/gameplay/StoryModelsLoader.h"
#include "story/model/IChaptersServices.h"
#include "story/model/IStoriesServices.h"

#include <QDir>

namespace Code {

namespace {

const QString AllTogether = "Общее",
              HowStoriesComeOut = "Чтобы история вышла, поставьте ей в Stories \"enabled\": true";
constexpr int OfAllChapters = 0;

QString NameOf(const DownloadParam& param)
{
    const auto what = param.BundlesFolder.section('_', -1);
    return (what == "Common" ? AllTogether : "Серия " + what) + (param.IsRussian() ? "" : ", " + param.Locale);
}

// What the chapter had when it was made last. One that has got another number since is made anew as a whole.
std::vector<AssetBundlesData> BundlesBefore(
    const StoryBundlesManifest& manifest, int chapterId, const DownloadParam& param)
{
    const auto* known = FindChapter(manifest, chapterId);
    const bool isHere =
        known && ManifestManager::PlaceOf(known->AssetBundles) == param.StoryAbb + '/' + param.BundlesFolder;
    return isHere ? known->AssetBundles : std::vector<AssetBundlesData>();
}

// One that is there keeps up with the Russian texts, whatever became of it on the server.
bool HasTranslation(const StoryBundlesManifest& manifest, int chapterId, const QString& locale)
{
    if (chapterId == OfAllChapters) // in one bundle for all languages
        return std::ranges::any_of(manifest.CommonBundles,
            [](const auto& bundle) { return Is(bundle.ContentType, ContentType::LocalizedText); });
    const auto* known = FindChapter(manifest, chapterId);
    return known && std::ranges::any_of(known->AssetBundles, [&](const auto& bundle) {
        return Is(bundle.ContentType, ContentType::LocalizedText) && TranslationOf(bundle) == locale;
    });
}

bool IsOfStory(const QString& table, int storyId)
{
    return table.section('/', 1) == QString::number(storyId);
}

// The others are only looked at: by a chapter to see what its slides may name, by the rest to see what they name.
bool IsBuiltFrom(const QString& table, bool isChapter)
{
    const auto kind = table.section('/', 0, 0);
    return isChapter ? QStringList{"Slides", "Emotions", "Bodies"}.contains(kind)
                     : table.contains('/') && kind != "Slides"; // the lists of all stories have no number
}

} // namespace

void StoryBuilder::Construct(const BuilderSettings& settings, IConnect& connect, const AppSettingsConfig& appSettings,
    const Workplace& workplace, IStoriesDtoService& storyRecords, IStoriesModelService& stories,
    IChaptersModelService& chapters, IChaptersDtoService& chapterRecords,
    StoryChapterFilesDownloaderService& chapterFiles, StoryCommonFilesDownloaderService& commonFiles,
    StoryLocalizedCommonFilesDownloaderService& localizedFiles, PublishedBundles& published,
    BundlesPublisher& publisher, WorkChecker& checker, TablesReview& tables, SilenceWatch& silence, JobLog& log,
    MenuAssetsDownloader& cards, TitlePictures& titles)
{
    _titles = &titles;
    _cards = &cards;
    _tables = &tables;
    _settings = &settings;
    _workplace = &workplace;
    _connect = &connect;
    _appSettings = &appSettings;
    _storyRecords = &storyRecords;
    _chapterRecords = &chapterRecords;
    _stories = &stories;
    _chapters = &chapters;
    _chapterFiles = &chapterFiles;
    _commonFiles = &commonFiles;
    _localizedFiles = &localizedFiles;
    _published = &published;
    _publisher = &publisher;
    _checker = &checker;
    _silence = &silence;
    _log = &log;
}

Task<> StoryBuilder::Connect(std::stop_token token) const
{
    const auto awaited = _silence->Await("первый ответ");
    co_await Within(_connect->Initialize(_appSettings->UrlType), token);
}

Task<std::vector<StoryData>> StoryBuilder::Load(bool showHiddenStories, bool showHiddenChapters, std::stop_token token)
{
    for (const auto& remark : _settings->Remarks)
        _log->Remark(remark);
    co_await Connect(token);
    auto models = co_await LoadStories(token);
    QStringList hidden;
    std::erase_if(models, [&](const auto& story) {
        const bool isLeftOut = !story->isEnabled && !showHiddenStories;
        if (isLeftOut)
            hidden += QString("%1, id %2").arg(Quoted(story->name)).arg(story->id);
        return isLeftOut;
    });
    if (!hidden.isEmpty())
        _log->Tell("Скрыты и пропущены истории: " + hidden.join("; ") + ". " + HowStoriesComeOut);
    const auto broken = _tables->ReadOn(); // a mistake in one story keeps nobody from the others
    std::vector<StoryData> stories;
    for (const auto& story : models)
        stories.push_back({story, co_await LoadChapters(story->id, showHiddenChapters, token)});
    _brokenLists = *broken;
    co_return stories;
}

Task<StoryData> StoryBuilder::LoadAgain(int storyId, bool showHiddenChapters, std::stop_token token)
{
    const auto stories = co_await LoadStories(token);
    const auto story = std::ranges::find(stories, storyId, &StoryModel::id);
    if (story == stories.end())
        throw std::runtime_error("Этой истории на сервере больше нет");
    const auto broken = _tables->ReadOn();
    const auto chapters = co_await LoadChapters(storyId, showHiddenChapters, token);
    std::erase_if(_brokenLists, [&](const QString& table) { return IsOfStory(table, storyId); });
    _brokenLists.insert(broken->begin(), broken->end());
    if (const auto told = TellBrokenLists(storyId); !told.isEmpty())
        throw std::runtime_error(told.join('\n').toStdString());
    co_return {*story, chapters};
}

Task<Stories> StoryBuilder::LoadStories(std::stop_token token) const
{
    const StoriesModelsServiceArgs args{.Locale = "ru", .NeedToLoadHiddenStories = true, .NeedToLoadImages = false};
    const auto result = co_await _stories->GetStoriesModels(args, nullptr, {}, token);
    ThrowIfStopped(token);
    if (!result)
        throw std::runtime_error("Сервер не отвечает: истории не загружены");
    co_return result->StoryModels;
}

// None where their table is empty or has mistakes.
Task<Chapters> StoryBuilder::LoadChapters(int storyId, bool showHidden, std::stop_token token) const
{
    Chapters chapters;
    try {
        if (const auto all = co_await _chapters->GetChaptersModels(storyId, "ru", ContentDelivery::Server, token))
            chapters = *all;
    } catch (const ContentError& error) {
        if (error.Why != ContentError::Reason::Misfit)
            throw;
    }
    std::erase_if(chapters, [&](const auto& chapter) { return !showHidden && !chapter->isEnabled; });
    co_return chapters;
}

QStringList StoryBuilder::TellBrokenLists(int storyId) const
{
    QStringList told;
    for (const auto& table : _brokenLists)
        if (IsOfStory(table, storyId))
            told += "В таблице " + table + " ошибки, они названы выше";
    return told;
}

QString StoryBuilder::ListPath(const QString& storyAbb) const
{
    return _workplace->OutputFolder() + '/' + storyAbb + "/StoryBundlesManifest.json";
}

Task<> StoryBuilder::RequireOwnId(Shared<StoryModel> story, std::stop_token token) const
{
    const auto stories = co_await IfThere(_storyRecords->GetStoriesDto({}, "ru", token));
    ThrowIfStopped(token);
    if (!stories)
        co_return;
    if (const auto taken = TellTakenId(*stories, story->id); !taken.isEmpty())
        throw std::runtime_error(taken.toStdString());
    const auto storyAbb = _settings->GetStoryParam(story->id);
    for (const auto& other : *stories)
        if (other.id != story->id && _settings->GetStoryParam(other.id).compare(storyAbb, Qt::CaseInsensitive) == 0)
            throw std::runtime_error(QString("Abbreviations: «%1» стоит сразу у историй %2 и %3, и одна стёрла бы "
                                             "другую. Дайте им разные, до этого они не публикуются")
                    .arg(storyAbb)
                    .arg(story->id)
                    .arg(other.id)
                    .toStdString());
}

std::unique_ptr<QFile> StoryBuilder::Reserve(const StoryModel& story, const QString& suffix) const
{
    const auto storyAbb = _settings->GetStoryParam(story.id);
    return TakeLock(_workplace->OutputFolder() + '/' + storyAbb + '/' + storyAbb + '_' + suffix);
}

StoryBundlesManifest StoryBuilder::WithoutStrays(StoryBundlesManifest manifest) const
{
    for (const auto& stray : DropStrays(manifest))
        _log->Fail(stray + ": адрес ведёт из папки сборщика, пропущено");
    return manifest;
}

OwnBundles StoryBuilder::ReadOwn(const QString& storyAbb) const
{
    const auto isThere = [&](const AssetBundlesData& bundle) {
        return QDir(JobFolders::FolderOf(_workplace->OutputFolder(), bundle)).exists() ||
               _workplace->OwnPublished().Has(bundle.Url);
    };
    const auto isFilm = [&](const AssetBundlesData& bundle) {
        return std::ranges::any_of(_settings->VideoClips, [&](const VideoClipRow& row) {
            return row.Film.isEmpty() ? bundle.Url == row.BundleUrl()
                                      : bundle.Url.startsWith(row.Folder + '/') && isThere(bundle);
        });
    };
    const auto isForeign = [&](const AssetBundlesData& bundle) {
        return !isFilm(bundle) && !(bundle.Url.startsWith(storyAbb + '/') && isThere(bundle));
    };
    StoryBundlesManifest list;
    if (const auto path = ListPath(storyAbb); QFile::exists(path))
        list = WithoutStrays(Json::Read<StoryBundlesManifest>(ReadFile(path)).value_or(list));
    std::erase_if(list.CommonBundles, isForeign);
    for (auto& chapter : list.ChapterBundles)
        std::erase_if(chapter.AssetBundles, isForeign);
    std::erase_if(list.ChapterBundles, [](const auto& chapter) { return chapter.AssetBundles.empty(); });
    return {list, _workplace->OutputFolder()};
}

Task<StoryBundlesManifest> StoryBuilder::GetManifest(Shared<StoryModel> story, std::stop_token token) const
{
    const auto storyAbb = _settings->GetStoryParam(story->id);
    const auto published = co_await _published->GetStoryManifest(storyAbb, token);
    auto manifest = WithoutStrays(published.value_or(StoryBundlesManifest()));
    manifest.StoryId = story->id;
    manifest.IsSlicedCharacter = story->isCompositeWardrobe;
    co_return ManifestManager::Merge(std::move(manifest), ReadOwn(storyAbb).List());
}

DownloadParam StoryBuilder::Begin(
    DownloadParam param, const StoryBundlesManifest& manifest, const QString& suffix, Version version) const
{
    param.StoryId = manifest.StoryId;
    param.StoryAbb = _settings->GetStoryParam(manifest.StoryId);
    param.BundlesFolder = param.StoryAbb + '_' + suffix;
    const auto place = param.StoryAbb + '/' + param.BundlesFolder;
    param.FolderVersion =
        version ? *version : _workplace->NextVersion(place, ManifestManager::NewestVersion(manifest, place));
    _log->Tell(QString("%1, версия %2").arg(NameOf(param)).arg(param.FolderVersion));
    Started(param);
    return param;
}

Task<uint32_t> StoryBuilder::DownloadChapterFiles(
    Shared<StoryModel> story, Shared<ChapterModel> chapter, DownloadParam param, Version version, std::stop_token token)
{
    const auto order = QString::number(chapter->order);
    const auto lock = Reserve(*story, order);
    co_await RequireOwnId(story, token);
    const auto chapters = co_await IfThere(_chapterRecords->GetChaptersDto(story->id, "ru", token));
    ThrowIfStopped(token);
    if (const auto taken = chapters ? TellTakenId(*chapters, chapter->id) : QString(); !taken.isEmpty())
        throw std::runtime_error(taken.toStdString());
    const auto manifest = co_await GetManifest(story, token);
    param = Begin(param, manifest, order, version);
    StoryJob job(_workplace->OutputFolder(), param, BundleHierarchy::Chapter);
    job.Broken = _tables->ReadOn();
    const auto data = co_await _chapterFiles->DownloadChapterFiles(story, chapter, job, token);
    if (job.IsUntranslated && !HasTranslation(manifest, chapter->id, param.Locale))
        _log->Tell(NameOf(param) + ": перевода ещё нет");
    else
        co_await Finish(job, manifest, data, token);
    co_return param.FolderVersion;
}

Task<uint32_t> StoryBuilder::DownloadCommonFiles(
    StoryData data, DownloadParam param, Version version, std::stop_token token)
{
    const auto story = data.Story;
    const auto lock = Reserve(*story, "Common");
    co_await RequireOwnId(story, token);
    const auto manifest = co_await GetManifest(story, token);
    param = Begin(param, manifest, "Common", version);
    StoryJob job(_workplace->OutputFolder(), param, BundleHierarchy::Common);
    job.Broken = _tables->ReadOn();
    if (param.IsRussian()) {
        const auto chapters =
            Required(co_await _chapters->GetChaptersModels(story->id, "ru", ContentDelivery::Server, token), "серии");
        co_await _commonFiles->DownloadCommonFiles(story, chapters, job, token);
        co_await _titles->KeepThoseOfHidden(chapters, manifest.CommonBundles, ReadOwn(param.StoryAbb), job, token);
    } else {
        co_await _localizedFiles->DownloadLocalizedCommonFiles(story, job, token);
    }
    co_await Finish(job, manifest, std::nullopt, token);
    co_return param.FolderVersion;
}

// Players get such a bundle as a whole: what this job didn't write is taken over from the one before.
Task<> StoryBuilder::WriteTexts(
    StoryJob& job, const std::vector<AssetBundlesData>& before, OwnBundles own, std::stop_token token) const
{
    for (auto& [folder, files] : job.Texts) {
        const auto known = std::ranges::find(before, folder->Record.BundleName, &AssetBundlesData::BundleName);
        if (known != before.end())
            files.merge(co_await _published->ReadFiles(*known, own, token));
        const auto write = [all = std::move(files), path = job.Folders.PathOf(*folder), param = job.Param]() mutable {
            SlideTextDownloadedIterator::FitListToTables(all, param);
            QDir().mkpath(path);
            for (const auto& [name, content] : all)
                WriteFile(PathInside(path, name), content);
            return all;
        };
        files = co_await OnWorker(write, token);
    }
}

Task<> StoryBuilder::Finish(StoryJob& job, StoryBundlesManifest manifest, std::optional<ChapterBundlesData> chapter,
    std::stop_token token) const
{
    const auto& param = job.Param;
    const auto before = chapter ? BundlesBefore(manifest, chapter->ChapterId, param) : manifest.CommonBundles;
    const auto remarks = job.Remarks.Lines();
    for (const auto& remark : remarks)
        _log->Remark(NameOf(param) + ", " + remark);
    for (const auto& hidden : job.Hidden)
        _log->Tell(hidden);
    const auto ownBefore = ReadOwn(param.StoryAbb);
    const bool isWhole = !chapter && param.IsRussian(); // such a job writes all there is
    co_await WriteTexts(job, isWhole ? std::vector<AssetBundlesData>() : before, ownBefore, token);
    auto unread = job.Unread + TellBrokenLists(param.StoryId);
    for (const auto& table : *job.Broken)
        if (IsBuiltFrom(table, chapter.has_value()) && !_brokenLists.contains(table) && !job.Spare.contains(table))
            unread += "В таблице " + table + " ошибки, они названы выше";
    Flaws missing;
    for (const auto& file : job.Missing)
        missing.push_back({file});
    if (missing.empty() && unread.isEmpty())
        missing = co_await _checker->FindMissingFiles(job, before, ownBefore, token);
    if (chapter && param.IsRussian()) {
        const auto check = [texts = job.Texts.begin()->second, slides = job.Slides, param] {
            return WorkChecker::FindMissingTexts(texts, slides, param);
        };
        std::ranges::copy(co_await OnWorker(check, token), std::back_inserter(missing));
    }
    unread.removeDuplicates();
    if (!missing.empty() || !unread.isEmpty()) {
        for (const auto& line : unread)
            _log->Remark(line);
        QStringList told;
        for (const auto& [line, help] : missing)
            if (!told.contains(line))
                _log->Fail("Не хватает: " + line), told += line;
        const auto count = told.isEmpty() ? QString() : QString(", не хватает %1").arg(told.size());
        throw std::runtime_error(
            (NameOf(param) + ": не собрано" + count + ". Всё осталось как было" + DescribeHelp(missing)).toStdString());
    }

    auto records = job.Folders.Keep();
    records.insert(records.end(), job.Ready.begin(), job.Ready.end());
    if (chapter)
        chapter->AssetBundles = records;
    const auto path = ListPath(param.StoryAbb);
    const auto lock = co_await WaitForLock(path, 10s, token);
    auto own = ReadOwn(param.StoryAbb).List(); // another copy may have made another chapter meanwhile
    own.StoryId = manifest.StoryId;
    own.IsSlicedCharacter = manifest.IsSlicedCharacter;
    manifest = ManifestManager::Merge(std::move(manifest), own);
    const auto changes = ManifestManager::UpdateStoryBundlesManifest(
        manifest, chapter ? std::vector<AssetBundlesData>() : records, chapter);
    ManifestManager::Take(own, manifest, records, chapter ? std::optional(chapter->ChapterId) : std::nullopt);
    WriteFile(path, Json::Write(own));
    std::ranges::for_each(changes, [&](const auto& change) { _log->Detail(change); });
    const auto endings = job.Endings.size() < 2 // only the writer knows whether one is a way that was forgotten
                             ? QString()
                             : QString("Концовок %1, слайды %2. ").arg(job.Endings.size()).arg(job.Endings.join(", "));
    _log->Close(QString("%1: собрано, бандлов %2. ").arg(NameOf(param)).arg(records.size()) + endings +
                (remarks.isEmpty() ? "Всё на месте." : QString("Замечаний: %1").arg(remarks.size())));
}

Task<bool> StoryBuilder::HaveTitlePictures(Shared<StoryModel> story, Chapters chapters, std::stop_token token) const
{
    const auto manifest = co_await GetManifest(story, token);
    co_return co_await _titles->HaveAll(
        chapters, manifest.CommonBundles, ReadOwn(_settings->GetStoryParam(story->id)), token);
}

bool StoryBuilder::IsMade(const StoryModel& story) const
{
    return QFile::exists(ListPath(_settings->GetStoryParam(story.id)));
}

// Their turn comes when the reader has ended the chapter before.
void StoryBuilder::TellAwaited(const Chapters& chapters, const StoryBundlesManifest& published) const
{
    QStringList awaited;
    for (const auto& chapter : chapters)
        if (chapter->isEnabled && !FindChapter(published, chapter->id))
            awaited += QString::number(chapter->order);
    if (!awaited.isEmpty())
        _log->Fail("Открыты для игроков, но не собраны серии: " + awaited.join(", "));
}

// Whoever has forgotten that would wait for readers in vain.
void StoryBuilder::TellHidden(const StoryModel& story, const Chapters& chapters) const
{
    if (!story.isEnabled)
        _log->Tell("История " + Quoted(story.name) + " скрыта, и игроки её не видят. " + HowStoriesComeOut);
    else if (story.status == StoryStatusEnum::Soon)
        _log->Tell("История " + Quoted(story.name) +
                   " только объявлена, и её не открыть. Чтобы она вышла, поставьте ей в Stories \"status\": 1");
    QStringList hidden;
    for (const auto& chapter : chapters)
        if (!chapter->isEnabled)
            hidden += QString::number(chapter->order);
    if (!hidden.isEmpty())
        _log->Tell(QString("Скрыты серии: %1. Чтобы серия вышла, поставьте ей \"enabled\": true в Chapters/%2 и в "
                           "ChaptersAll")
                .arg(hidden.join(", "))
                .arg(story.id));
}

Task<> StoryBuilder::TellOldCard(Shared<StoryModel> story, QString help, std::stop_token token) const
{
    const auto published = _workplace->Published();
    const auto list = published.Read(MainMenuGroup.Folder + '/' + MainMenuGroup.File);
    auto catalogue = Json::Read<CatalogueFile>(list).value_or(CatalogueFile());
    const auto cards = catalogue[StoryCardKind.List], pictures = catalogue["Assets"];
    if (!story->isEnabled || !published.Has(_settings->GetStoryParam(story->id) + "/StoryBundlesManifest.json"))
        co_return;
    const auto entry = cards.find(QString::number(story->id));
    if (entry == cards.end())
        co_return _log->Fail("Игроки ещё не найдут " + Quoted(story->name) + ": её нет в меню. " + help);
    const auto loading = _cards->GetItems(token); // whoever builds the menu is told when it can't be had
    co_await Settled(loading);
    ThrowIfStopped(token);
    auto items = loading.IsFailed() ? std::vector<CatalogueItem>() : loading.Result();
    const auto item = std::ranges::find(items, story->id, &CatalogueItem::Id);
    const auto bundle = published.Read(MainMenuGroup.Folder + '/' + entry->second.BundleName);
    if (item == items.end() || item->Record().isEmpty() || bundle.isNull())
        co_return;
    for (const auto& file : std::vector(item->Files()))
        if (file.IsSpare && !pictures.contains(item->AddressOf(file)))
            item->LeaveOut(file);
    if (Bundle::Open(bundle)->Read(item->RecordName()) != item->Record())
        _log->Fail(
            "В меню " + Quoted(story->name) + " ещё прежняя: её запись, сезоны или названия серий изменились. " + help);
}

Task<> StoryBuilder::Publish(Shared<StoryModel> story, std::stop_token token)
{
    co_await RequireOwnId(story, token);
    if (!IsMade(*story))
        throw std::runtime_error("Публиковать нечего: из этой истории ещё ничего не собрано");
    const auto storyAbb = _settings->GetStoryParam(story->id);
    const auto chapters =
        Required(co_await _chapters->GetChaptersModels(story->id, "ru", ContentDelivery::Server, token), "серии");
    const StoryManifest entry{story->name, story->id, storyAbb + "/StoryBundlesManifest.json"};
    _log->Tell("Проверяю, как игроки откроют историю " + Quoted(story->name));
    const auto [leftOut, hidden, remarks] =
        co_await _publisher->Publish(ReadOwn(storyAbb).List(), entry, chapters, token);
    for (const auto& remark : remarks.Lines()) // only a part may have been made anew
        _log->Remark(AllTogether + ", " + remark);
    for (const auto& what : leftOut + hidden)
        _log->Fail(what);
    if (!StoryModelsLoader::HasPeople(story->isCompositeWardrobe, story->migratedFromLegacyHeight))
        _log->Fail("История " + Quoted(story->name) + ": " + HasNobody);
    const auto published = _workplace->Published().Read(entry.Url);
    TellAwaited(chapters, Json::Read<StoryBundlesManifest>(published).value());
    TellHidden(*story, chapters);
    const auto sentence = _workplace->TellPublished(MarkupToPlain(story->name));
    if (!leftOut.isEmpty())
        throw std::runtime_error((sentence + ", но не всё").toStdString());
    _log->Close(sentence);
}

// Its texts fit each other only as long as all come from the same slides.
Task<> StoryBuilder::BuildChapter(
    Shared<StoryModel> story, Shared<ChapterModel> chapter, Attempts& attempts, std::stop_token token)
{
    const auto before = ReadOwn(_settings->GetStoryParam(story->id)).List();
    const auto attempt = [&](const QString& locale, Version version) {
        return attempts.Try(QString("серия %1, %2").arg(chapter->order).arg(locale),
            DownloadChapterFiles(story, chapter, {.Locale = locale}, version, token));
    };
    const auto version = co_await attempt("ru", {});
    for (const auto& locale : version ? _settings->Translations : std::vector<QString>())
        if (!co_await attempt(locale, version) && co_await IsRead(story, chapter->id, locale, token)) {
            co_await TakeBack(story, chapter->id, before, token);
            co_return _log->Fail(
                QString("Серия %1 остаётся как была: её перевод (%2) не собран").arg(chapter->order).arg(locale));
        }
}

// Whether players have the chapter in that language, as far as can be told.
Task<bool> StoryBuilder::IsRead(Shared<StoryModel> story, int chapterId, QString locale, std::stop_token token) const
{
    const auto asking = _published->GetStoryManifest(_settings->GetStoryParam(story->id), token);
    co_await Settled(asking);
    ThrowIfStopped(token);
    co_return asking.IsFailed() || (asking.Result() && HasTranslation(*asking.Result(), chapterId, locale));
}

// The chapter, or what all share, is in the tool's list as it was there before.
Task<> StoryBuilder::TakeBack(
    Shared<StoryModel> story, int chapterId, StoryBundlesManifest before, std::stop_token token) const
{
    const auto storyAbb = _settings->GetStoryParam(story->id);
    const auto path = ListPath(storyAbb);
    const auto lock = co_await WaitForLock(path, 10s, token);
    auto list = ReadOwn(storyAbb).List();
    if (chapterId == OfAllChapters)
        list.CommonBundles = before.CommonBundles;
    std::erase_if(list.ChapterBundles, [=](const auto& chapter) { return chapter.ChapterId == chapterId; });
    if (const auto* chapter = FindChapter(before, chapterId))
        list.ChapterBundles.push_back(*chapter);
    WriteFile(path, Json::Write(list));
}

Task<> StoryBuilder::Build(StoryData story, std::stop_token token, bool isHiddenNeeded)
{
    co_await RequireOwnId(story.Story, token);
    if (const auto broken = TellBrokenLists(story.Story->id); story.Chapters.empty() && !broken.isEmpty())
        throw std::runtime_error(broken.join('\n').toStdString());
    if (const auto none = QString("У истории %1 ещё нет серий. Их список: Chapters/%2")
            .arg(Quoted(story.Story->name))
            .arg(story.Story->id);
        story.Chapters.empty())
        co_return story.Story->status == StoryStatusEnum::Soon ? _log->Tell(none) : _log->Fail(none);
    _log->Tell("История " + Quoted(story.Story->name));
    Attempts attempts(*_log), unfinished(*_log);
    // Those that are made now have their title pictures when they come out.
    const bool areHiddenMade =
        std::ranges::any_of(story.Chapters, [](const auto& chapter) { return !chapter->isEnabled; });
    const auto buildCommon = [&](const QString& locale, Version version) {
        return attempts.Try("общее, " + locale,
            DownloadCommonFiles(story, {.IncludeHiddenChapters = areHiddenMade, .Locale = locale}, version, token));
    };
    const auto before = ReadOwn(_settings->GetStoryParam(story.Story->id)).List();
    const auto version = co_await buildCommon("ru", {});
    for (const auto& locale : version ? _settings->Translations : std::vector<QString>())
        if (!co_await buildCommon(locale, version) && co_await IsRead(story.Story, OfAllChapters, locale, token)) {
            co_await TakeBack(story.Story, OfAllChapters, before, token);
            _log->Fail(QString("Общее остаётся как было: его перевод (%1) не собран").arg(locale));
            break;
        }
    for (const auto& chapter : story.Chapters)
        co_await BuildChapter(
            story.Story, chapter, isHiddenNeeded || chapter->isEnabled ? attempts : unfinished, token);
    co_await attempts.Try("публикация", Publish(story.Story, token));
    attempts.Finish();
}

} // namespace Code
