/*
 * Runs the builder's jobs for a QML window. A press hands a coroutine to Run, which admits one at
 * a time; RunGuarded awaits it, reports a failure and drops the busy flag. start has to come
 * first, since the story jobs index the list that it fills. Building a story begins with
 * LoadAgain, so that it works on fresh data; the catalogue page works through _source and the
 * ticks in _items. What the log reports comes back through the subscriptions made in Awake and
 * ends up in the outcome.
 */
#include "builder/ui/DownloaderController.h"

#include "builder/catalogues/MenuAssetsDownloader.h"
#include "builder/catalogues/OutfitsAssetsDownloader.h"
#include "builder/catalogues/PostersAssetsDownloader.h"
#include "builder/checks/BundleVersionChecker.h"
#include "builder/checks/TranslationChecks.h"
#include "builder/common/Attempts.h"
#include "builder/common/Workplace.h"
#include "server/IAppServerService.h"

#include <QScopeGuard>

namespace Code {

void DownloaderController::Construct(StoryBuilder& builder, CatalogueBuilder& catalogues,
    MenuAssetsDownloader& menuAssets, OutfitsAssetsDownloader& outfits, PostersAssetsDownloader& posters,
    TranslationChecks& translations, BundleVersionChecker& versions, JobLog& log, AppSettingsConfig& settings,
    const Workplace& workplace, IAppServerService& appServerService)
{
    _workplace = &workplace;
    _builder = &builder;
    _catalogues = &catalogues;
    _menuAssets = &menuAssets;
    _outfits = &outfits;
    _posters = &posters;
    _translations = &translations;
    _versions = &versions;
    _log = &log;
    _settings = &settings;
    _appServerService = &appServerService;
}

// Needs Construct first, since it dereferences _log and _builder. The subscriptions are kept in
// members, as their handlers use this object.
void DownloaderController::Awake()
{
    _lines.Listen(*_log);
    _progress = _log->Progressed.Subscribe([this](int done, int count) {
        _done = done;
        _count = count;
        emit progressChanged();
    });
    // While something is built, its field shows the version it is built with. This overwrites what
    // was typed, so the jobs read the field before they start a build.
    _started = _builder->Started.Subscribe([this](const DownloadParam& param) {
        (param.IsCommon() ? _commonVersion : _chapterVersion) = QString::number(param.FolderVersion);
        emit choiceChanged();
    });
    // Each line becomes the outcome at once, but only failures and finished work are gathered in
    // _news. After one Done and one Failure, RunGuarded shows both texts, one per line; after Done
    // lines alone, no list replaces the last outcome.
    _written = _log->Written.Subscribe([this](const JobLog::Line& line) {
        const bool isBad = line.LineKind == JobLog::Kind::Failure;
        if (isBad || line.LineKind == JobLog::Kind::Done)
            _news += line.Text;
        _isNewsBad |= isBad;
        SetOutcome(line.Text, isBad);
    });
}

QStringList DownloaderController::StoryNames() const
{
    QStringList names;
    for (const auto& story : _stories)
        names += InOneLine(story.Story->name);
    return names;
}

// The names are the chapters' own order numbers, while _chapter is a position from 0: with orders
// 3 and 4, position 1 reads "4". Before the stories are loaded there is nothing to index, hence
// the check.
QStringList DownloaderController::ChapterNames() const
{
    QStringList names;
    if (IsReady())
        for (const auto& chapter : _stories[_story].Chapters)
            names += QString::number(chapter->order);
    return names;
}

QString DownloaderController::Target() const
{
    return _workplace ? _workplace->Catalogue() : QString();
}

void DownloaderController::SetStory(int story)
{
    _story = story;
    _chapter = 0;
    // Versions typed for the story chosen before must not be applied to this one.
    _chapterVersion = _commonVersion = {};
    emit storyChanged();
    emit choiceChanged();
}

void DownloaderController::SetOutcome(const QString& outcome, bool isBad)
{
    _outcome = PlainInMarkup(outcome);
    _isOutcomeBad = isBad;
    emit outcomeChanged();
}

void DownloaderController::Run(const QString& name, std::function<Task<>()> job)
{
    if (_isBusy)
        return;
    _isBusy = true;
    // A reading of the list in the background would replace _stories under the job, which keeps
    // references into it across its waits.
    _reading.Stop();
    _log->BeginRun();
    // Has to come before the job starts, because the job takes its tokens from _work, and breakOff
    // may have stopped the previous run.
    _work.Restart();
    _job = name;
    _failure = {};
    _news = {};
    _isNewsBad = false;
    _done = _count = 0;
    emit busyChanged();
    emit progressChanged();
    SetOutcome({});
    Forget(RunGuarded(std::move(job)));
}

// `job` is taken by value on purpose: a lambda coroutine finds its captures in the closure object,
// so that object must live until the await is over, and here it lives in this coroutine's frame.
Task<> DownloaderController::RunGuarded(std::function<Task<>()> job)
{
    // Runs however the job ends, so a failure can't leave the window busy. The guard holds its own
    // copy of the stop token: once the window is going, it must not touch the members or emit.
    const auto end = qScopeGuard([this, life = Life()] {
        if (life.stop_requested())
            return;
        _isBusy = false;
        emit busyChanged();
    });
    // The job listens to _work, not to the window's life; this passes the end of the window on to
    // it.
    const std::stop_callback withWindow(Life(), [this] { _work.Stop(); });
    try {
        co_await job();
    } catch (const std::exception& error) {
        // An exception may come from the window's end itself; then nothing below may write to the
        // members.
        ThrowIfStopped(Life());
        const auto why = Explain(error);
        _failure = PlainInMarkup(Printable(why));
        _log->Fail(why);
    }
    // A catalogue's page covers the log: however well the job has ended, what is to be corrected stays in sight.
    if (_isNewsBad)
        SetOutcome(_news.join('\n'), true);
}

void DownloaderController::breakOff()
{
    // Only asks the job to stop. The window stays busy until the coroutine has really ended and
    // its guard in RunGuarded has run.
    _work.Stop();
}

void DownloaderController::start(const QString& platform, const QString& deployment, const QString& catalogFolder,
    const QString& urlType, bool showHiddenStories, bool showHiddenChapters)
{
    // enum_from_string leaves its target alone when it doesn't know the name, so an unknown name
    // keeps the former setting.
    const auto choose = [](const QString& name, auto& to) {
        boost::describe::enum_from_string(name.toUtf8().constData(), to);
    };
    choose(platform, _settings->BundlesPlatformForEditor);
    choose(deployment, _settings->AdminPanelDeploy);
    choose(catalogFolder, _settings->BundlesDeploy);
    _showHiddenStories = showHiddenStories;
    _showHiddenChapters = showHiddenChapters;
    // Any text but "Direct" means Mirror.
    _settings->UrlType = urlType == "Direct" ? UrlType::Direct : UrlType::Mirror;
    _appServerService->SetAdminPanelDeploy(_settings->AdminPanelDeploy);
    Run("Истории", [=, this]() -> Task<> {
        _workplace->RequirePublishable();
        _stories = co_await _builder->Load(showHiddenStories, showHiddenChapters, _work.Token());
        if (_stories.empty())
            throw std::runtime_error(showHiddenStories ? "На сервере ещё нет ни одной истории"
                                                       : "Все истории скрыты. Включите «Скрытые истории»");
        emit loaded();
        SetStory(0);
    });
}

// Goes through JSON so that members can be set by name: the defaults are written out, the switches
// replace what they name, and the result is read back. With IsSlides = true alone, every other
// member but Locale keeps its default. A value that isn't a bool is taken as an int, so text that
// is no number becomes 0.
DownloadParam DownloaderController::ReadParam(const QVariantMap& switches) const
{
    auto json = Json::Read<Json::Value>(Json::Write(DownloadParam())).value();
    for (auto entry = switches.begin(); entry != switches.end(); ++entry)
        json.Set(entry.key(), entry.value().typeId() == QMetaType::Bool ? Json::Value(entry.value().toBool())
                                                                        : Json::Value(entry.value().toInt()));
    auto param = Json::Read<DownloadParam>(Json::Write(json)).value();
    // Set last, so that the window's language wins over a switch of that name.
    param.Locale = _language;
    return param;
}

// Blank text gives a default Version, that is, none was typed. " 12 " gives 12; "1a" and "-1"
// throw, since toUInt accepts neither.
StoryBuilder::Version DownloaderController::ReadVersion(const QString& text)
{
    if (text.trimmed().isEmpty())
        return {};
    bool isNumber = false;
    const auto version = text.trimmed().toUInt(&isNumber);
    if (!isNumber)
        throw std::runtime_error(("Это не номер версии: " + text).toStdString());
    return version;
}

// The return type is deduced, so this definition must stay above the functions that call it.
// `version` must be a member of this object, as the guard writes to it when the caller's coroutine
// ends.
auto DownloaderController::EmptyAfterwards(QString& version)
{
    return qScopeGuard([this, &version, life = Life()] {
        if (life.stop_requested())
            return;
        version = {};
        emit choiceChanged();
    });
}

// The id outlasts a new reading of the list, a position doesn't. 0 stands for a story without
// chapters.
int DownloaderController::ChapterId() const
{
    const auto& chapters = _stories[_story].Chapters;
    return _chapter < int(chapters.size()) ? chapters[_chapter]->id : 0;
}

// Turns the id back into a position. If chapters 7, 8, 9 become 5, 7, 8, 9, the chosen 8 moves
// from position 1 to 2; an id that is gone falls back to 0. All three signals are needed, as
// names, chapters and the choice may each have changed.
void DownloaderController::ShowAgain(int chapterId)
{
    const auto& chapters = _stories[_story].Chapters;
    const auto found = std::ranges::find(chapters, chapterId, &ChapterModel::id);
    _chapter = found == chapters.end() ? 0 : int(found - chapters.begin());
    emit loaded();
    emit storyChanged();
    emit choiceChanged();
}

void DownloaderController::readStories()
{
    if (!_isBusy)
        Forget(ReadStories(_reading.Restart()));
}

Task<> DownloaderController::ReadStories(std::stop_token token)
{
    const auto loading = _builder->Load(_showHiddenStories, _showHiddenChapters, token);
    co_await Settled(loading);
    // Must stand between the wait and the first write: a job that has begun meanwhile has stopped
    // this reading and now relies on _stories.
    ThrowIfStopped(token);
    if (loading.IsFailed())
        co_return; // the list stays, and the next job tells why
    // A copy, and taken with the chapter's id before _stories is replaced: both are looked up in
    // the old list.
    const auto chosen = _stories[_story];
    const int chapter = ChapterId();
    _stories = loading.Result();
    const auto isChosen = [&](const StoryData& one) { return one.Story->id == chosen.Story->id; };
    auto found = std::ranges::find_if(_stories, isChosen);
    if (found == _stories.end()) // whoever has chosen it is told that it is gone, and gets no other one in its place
        found = _stories.insert(_stories.end(), chosen);
    _story = int(found - _stories.begin());
    ShowAgain(chapter);
}

Task<StoryData> DownloaderController::LoadAgain()
{
    auto& known = _stories[_story]; // nobody changes them during a job
    // Remembered before the wait, as the fresh story may have its chapters in other positions.
    const int chapter = ChapterId();
    known = co_await _builder->LoadAgain(known.Story->id, _showHiddenChapters, _work.Token());
    ShowAgain(chapter);
    _log->Tell("История " + Quoted(known.Story->name)); // the log may have told of another one last
    co_return known;
}

Task<> DownloaderController::DownloadCommon(DownloadParam param)
{
    // What the start screen said about hidden chapters replaces whatever the switches gave.
    param.IncludeHiddenChapters = _showHiddenChapters;
    // Read before the guard exists: text that is no number throws here and stays in the field to
    // be corrected.
    const auto version = ReadVersion(_commonVersion);
    const auto end = EmptyAfterwards(_commonVersion);
    co_await _builder->DownloadCommonFiles(_stories[_story], param, version, _work.Token());
}

Task<> DownloaderController::DownloadChapters(Chapters chapters, DownloadParam param)
{
    const auto story = _stories[_story].Story;
    // Read once for all chapters. Inside the loop it would pick up the number that the Started
    // handler has put into the field for the chapter before.
    const auto version = ReadVersion(_chapterVersion);
    const auto end = EmptyAfterwards(_chapterVersion);
    Attempts attempts(*_log);
    // What all chapters share is built, too: the slides may name new things, clothes and people.
    if (param.IsSlides || !param.IsRussian() || !co_await _builder->HaveTitlePictures(story, chapters, _work.Token()))
        co_await attempts.Try("общее", DownloadCommon(param));
    for (const auto& chapter : chapters)
        co_await attempts.Try(QString("серия %1").arg(chapter->order),
            _builder->DownloadChapterFiles(story, chapter, param, version, _work.Token()));
    attempts.Finish();
}

void DownloaderController::downloadChapter(const QVariantMap& switches)
{
    const auto& story = _stories[_story];
    // Checked before Run, so no job begins and the message goes straight to the log.
    if (_chapter >= int(story.Chapters.size()))
        return _log->Fail("У этой истории ещё нет серий");
    const auto chosen = story.Chapters[_chapter];
    // The switches and the language are read at the press, in the capture, so changing them later
    // doesn't affect this job.
    Run(QString("«%1», серия %2").arg(InOneLine(story.Story->name), QString::number(chosen->order)),
        [=, this, param = ReadParam(switches)]() -> Task<> {
            // Looked up by id in the fresh story, because the chapter may have moved or gone since
            // the press.
            const auto chapter = FindChapter((co_await LoadAgain()).Chapters, &ChapterModel::id, chosen->id);
            if (!chapter)
                throw std::runtime_error("Этой серии на сервере больше нет");
            co_await DownloadChapters({chapter}, param);
        });
}

void DownloaderController::downloadAllChapters(const QVariantMap& switches)
{
    Run(QString("«%1», все серии").arg(InOneLine(_stories[_story].Story->name)),
        [=, this, param = ReadParam(switches)]() -> Task<> {
            const auto chapters = (co_await LoadAgain()).Chapters;
            if (chapters.empty())
                throw std::runtime_error("У этой истории ещё нет серий");
            co_await DownloadChapters(chapters, param);
        });
}

void DownloaderController::downloadCommon(const QVariantMap& switches)
{
    Run(QString("«%1», общее").arg(InOneLine(_stories[_story].Story->name)),
        [=, this, param = ReadParam(switches)]() -> Task<> {
            // The result isn't needed: LoadAgain also puts the fresh story into _stories, where
            // DownloadCommon takes it from.
            co_await LoadAgain();
            co_await DownloadCommon(param);
        });
}

void DownloaderController::publish()
{
    Run(QString("«%1», публикация").arg(InOneLine(_stories[_story].Story->name)), [this] { return Publish(); });
}

Task<> DownloaderController::PublishStory()
{
    const auto story = co_await LoadAgain();
    co_await _builder->Publish(story.Story, _work.Token());
}

Task<> DownloaderController::Publish()
{
    const auto story = _stories[_story].Story;
    const std::vector<std::pair<ICatalogueSource*, QString>> sources{// with the button of each
        {_menuAssets, "Меню"}, {_outfits, "Наряды"}, {_posters, "Постеры"}};
    const auto isMade = [this](const auto& one) { return _catalogues->IsMade(one.first->Group()); };
    Attempts attempts(*_log);
    // The story is left out only when some catalogue is made and the story isn't. With just the
    // outfits made, they alone are published; with nothing made at all, the story is still tried,
    // so that a press has an answer.
    if (std::ranges::none_of(sources, isMade) || _builder->IsMade(*story))
        co_await attempts.Try(Quoted(story->name), PublishStory());
    for (const auto& one : sources)
        if (isMade(one))
            co_await attempts.Try(one.first->Group().Name, _catalogues->Publish(one.first->Group(), _work.Token()));
    // Goes through all three catalogues, including those not published just now, and only after
    // the publishing above.
    for (const auto& [source, button] : sources) // a damaged list ends this, and must keep nothing from players
        co_await _catalogues->TellOld(*source, button, story->id, _work.Token());
    // Takes the story from the list again, since PublishStory may have replaced it after `story`
    // was copied.
    _builder->TellMissingCard(*_stories[_story].Story, "Соберите «Меню» и опубликуйте ещё раз");
    attempts.Finish();
}

void DownloaderController::openMenu()
{
    Open("Меню", *_menuAssets);
}

void DownloaderController::openOutfits()
{
    Open("Наряды", *_outfits);
}

void DownloaderController::Open(const QString& title, ICatalogueSource& source)
{
    // Run would refuse the loading as well, but by then the title and _source would have changed
    // under the running job.
    if (_isBusy)
        return;
    _source = &source;
    _catalogue = title;
    emit catalogueChanged();
    loadCatalogue();
}

void DownloaderController::loadCatalogue()
{
    Run(_catalogue, [this]() -> Task<> {
        // Emptied before the wait, so that a failed reading doesn't leave another catalogue's
        // items under this title.
        _items.SetItems({});
        _items.SetItems(co_await _source->GetItems(_work.Token()));
        // Clears what was logged during a good reading, so that the page shows. If a failure was
        // logged, RunGuarded puts the news back afterwards.
        SetOutcome({});
    });
}

void DownloaderController::downloadCatalogue()
{
    Run(_catalogue, [this]() -> Task<> {
        // Taken before the wait: ticks changed while the server answers don't count for this
        // build.
        auto chosen = _items.GetSelected();
        const auto items = co_await _source->GetItems(_work.Token()); // they may have changed since the page was opened
        for (auto& item : chosen) {
            const auto found = std::ranges::find(items, item);
            // Builds from the server's present data, not from what the page showed. An item that
            // has gone is still passed to Build, as a bare one with its kind, id, old name and a
            // Problem, rather than dropped silently.
            auto now = found == items.end() ? CatalogueItem(item.Kind(), item.Id()) : *found;
            if (found == items.end()) {
                now.Name = item.Name;
                now.Problem = "на сервере этого больше нет";
            }
            item = std::move(now);
        }
        co_await _catalogues->Build(_source->Group(), std::move(chosen), _work.Token());
    });
}

void DownloaderController::closeCatalogue()
{
    // Keeps the page open while a job runs, since that job may be filling or building it. An empty
    // title means that none is open.
    if (_isBusy)
        return;
    _catalogue = {};
    emit catalogueChanged();
}

// Posters have no page to choose on, so all that the source returns are built, whatever their
// IsEnabled says.
void DownloaderController::downloadPosters()
{
    Run("Постеры", [this]() -> Task<> {
        const auto posters = co_await _posters->GetItems(_work.Token());
        _catalogues->TellForgotten(posters);
        co_await _catalogues->Build(_posters->Group(), posters, _work.Token());
    });
}

// This check and those below go through Run like the builds, so they share the one-job rule, and
// breakOff reaches them through the token of _work.
void DownloaderController::checkSpeakers()
{
    Run("Испанский: кто говорит", [this] { return _translations->CheckSpeakers(_work.Token()); });
}

void DownloaderController::checkSpeakerNames()
{
    Run("Испанский: все имена", [this] { return _translations->CheckSpeakerNames(_work.Token()); });
}

void DownloaderController::checkEnglishSpeakers()
{
    Run("Английский: кто говорит", [this] { return _translations->TestSpeakers(_work.Token()); });
}

void DownloaderController::checkVersions()
{
    Run("Версии на сервере", [this] { return _versions->CheckVersion(_work.Token()); });
}

} // namespace Code
