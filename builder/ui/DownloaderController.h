#pragma once

#include "builder/StoryBuilder.h"
#include "builder/ui/BundlesScreenModel.h"
#include "builder/ui/JobLogModel.h"
#include "platform/Routine.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

class BundleVersionChecker;
class CatalogueBuilder;
class IAppServerService;
class ICatalogueSource;
class MenuAssetsDownloader;
class OutfitsAssetsDownloader;
class PostersAssetsDownloader;
class TranslationChecks;
class Workplace;
struct AppSettingsConfig;

// The builder's window: what is made, of which story, with which switches. One job at a time.
class DownloaderController : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(DownloaderControllerBehaviour)
    Q_PROPERTY(bool ready READ IsReady NOTIFY loaded)
    Q_PROPERTY(QString failure MEMBER _failure NOTIFY busyChanged)
    Q_PROPERTY(bool busy READ IsBusy NOTIFY busyChanged)
    Q_PROPERTY(QString job MEMBER _job NOTIFY busyChanged)
    Q_PROPERTY(int done MEMBER _done NOTIFY progressChanged)
    Q_PROPERTY(int count MEMBER _count NOTIFY progressChanged)
    Q_PROPERTY(QStringList stories READ StoryNames NOTIFY loaded)
    Q_PROPERTY(int story READ Story WRITE SetStory NOTIFY storyChanged)
    Q_PROPERTY(QStringList chapters READ ChapterNames NOTIFY storyChanged)
    Q_PROPERTY(int chapter MEMBER _chapter NOTIFY choiceChanged)
    Q_PROPERTY(QString language MEMBER _language NOTIFY choiceChanged)
    Q_PROPERTY(QString chapterVersion MEMBER _chapterVersion NOTIFY choiceChanged)
    Q_PROPERTY(QString commonVersion MEMBER _commonVersion NOTIFY choiceChanged)
    Q_PROPERTY(QString target READ Target NOTIFY loaded) // the catalogue into which it publishes
    Q_PROPERTY(QObject* log READ Log CONSTANT)
    Q_PROPERTY(QString catalogue MEMBER _catalogue NOTIFY catalogueChanged) // the title of the one that is open
    Q_PROPERTY(QObject* items READ Items CONSTANT)
    // What the job has said last, in the end all that is to be corrected, and whether that was bad news.
    Q_PROPERTY(QString outcome MEMBER _outcome NOTIFY outcomeChanged)
    Q_PROPERTY(bool outcomeIsBad MEMBER _isOutcomeBad NOTIFY outcomeChanged)
public:
    struct Factory : UIFactory<DownloaderController>
    {
    };

    void Construct(StoryBuilder& builder, CatalogueBuilder& catalogues, MenuAssetsDownloader& menuAssets,
        OutfitsAssetsDownloader& outfits, PostersAssetsDownloader& posters, TranslationChecks& translations,
        BundleVersionChecker& versions, JobLog& log, AppSettingsConfig& settings, const Workplace& workplace,
        IAppServerService& appServerService);

    // With what the start screen says: for which players, from which content, into which catalogue, by which addresses.
    Q_INVOKABLE void start(const QString& platform, const QString& deployment, const QString& catalogFolder,
        const QString& urlType, bool showHiddenStories, bool showHiddenChapters);
    // The list of stories, when it is opened: others write, too. What was chosen stays.
    Q_INVOKABLE void readStories();
    // `switches`: names of DownloadParam's members with their values; whatever isn't named stays as usual.
    Q_INVOKABLE void downloadChapter(const QVariantMap& switches);
    Q_INVOKABLE void downloadAllChapters(const QVariantMap& switches);
    Q_INVOKABLE void downloadCommon(const QVariantMap& switches);
    // All that was made: of the story, and the catalogues.
    Q_INVOKABLE void publish();

    // Stops the job that is under way. Everything stays as it was.
    Q_INVOKABLE void breakOff();

    Q_INVOKABLE void openMenu();
    Q_INVOKABLE void openOutfits();
    Q_INVOKABLE void loadCatalogue();
    Q_INVOKABLE void downloadCatalogue();
    Q_INVOKABLE void closeCatalogue();
    Q_INVOKABLE void downloadPosters();

    Q_INVOKABLE void checkSpeakers();
    Q_INVOKABLE void checkSpeakerNames();
    Q_INVOKABLE void checkEnglishSpeakers();
    Q_INVOKABLE void checkVersions();

signals:
    void loaded();
    void busyChanged();
    void progressChanged();
    void outcomeChanged();
    void storyChanged();
    void choiceChanged();
    void catalogueChanged();

protected:
    void Awake() override;

private:
    bool IsReady() const { return !_stories.empty(); }
    bool IsBusy() const { return _isBusy; }
    QStringList StoryNames() const;
    QStringList ChapterNames() const;
    int Story() const { return _story; }
    void SetStory(int story);
    QString Target() const;
    QObject* Log() { return &_lines; }
    QObject* Items() { return &_items; }
    void Open(const QString& title, ICatalogueSource& source);
    Task<> Publish();
    Task<> PublishStory();
    Task<> ReadStories(std::stop_token token);
    int ChapterId() const;
    // After the lists were read anew; the chapter with this id stays chosen.
    void ShowAgain(int chapterId);
    // Somebody may have corrected the story since it was loaded.
    Task<StoryData> LoadAgain();

    // A press during a job does nothing.
    void Run(const QString& name, std::function<Task<>()> job);
    Task<> RunGuarded(std::function<Task<>()> job);
    void SetOutcome(const QString& outcome, bool isBad = false);
    Task<> DownloadCommon(DownloadParam param);
    // Builds the chapters and, if need be, what all chapters share.
    Task<> DownloadChapters(Chapters chapters, DownloadParam param);
    DownloadParam ReadParam(const QVariantMap& switches) const;
    static StoryBuilder::Version ReadVersion(const QString& text);
    // A version that was typed, or chosen by a job, counts for that job only: the field is emptied when the result
    // goes.
    [[nodiscard]] auto EmptyAfterwards(QString& version);

    StoryBuilder* _builder = nullptr;
    CatalogueBuilder* _catalogues = nullptr;
    ICatalogueSource* _menuAssets = nullptr;
    ICatalogueSource* _outfits = nullptr;
    ICatalogueSource* _posters = nullptr;
    JobLog* _log = nullptr;
    AppSettingsConfig* _settings = nullptr;
    const Workplace* _workplace = nullptr;
    IAppServerService* _appServerService = nullptr;

    JobLogModel _lines;
    std::vector<StoryData> _stories;
    int _story = 0, _chapter = 0;
    QString _language = "ru", _chapterVersion, _commonVersion;
    bool _isBusy = false, _showHiddenStories = false, _showHiddenChapters = false;
    Routine _work, _reading;
    QString _job, _failure, _outcome;
    QStringList _news; // what is to be corrected, and what is done
    bool _isNewsBad = false;
    bool _isOutcomeBad = false;
    int _done = 0, _count = 0;
    TranslationChecks* _translations = nullptr;
    BundleVersionChecker* _versions = nullptr;
    QString _catalogue;
    ICatalogueSource* _source = nullptr;
    BundlesScreenModel _items;
    Subscription _progress, _written, _started;
};

} // namespace Code
