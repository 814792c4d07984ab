/*
 * Builds a whole publishing chain for tests: sample content that may be changed, a builder that
 * publishes it, a local server in between and games that read the result. The builder and each
 * game have a container of their own, but share the server, its addresses and the data folder
 * named in the environment. Waits go through Finish, which hands each task to Await together with
 * the server. A BundledGame holds a reference to its fixture and still needs the server while it
 * is destroyed, so it must go first.
 */
#pragma once

#include "builder/BuilderBindings.h"
#include "builder/JobLog.h"
#include "builder/StoryBuilder.h"
#include "content/AssetsGroups.h"
#include "content/FileCacheService.h"
#include "content/IAssetBundleService.h"
#include "content/IAsyncSpriteCreateService.h"
#include "content/ILoadImageFromWeb.h"
#include "devserver/GameServer.h"
#include "platform/Container.h"
#include "platform/Files.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "reader/WithoutScreen.h"
#include "server/IConnect.h"
#include "story/model/ChapterModel.h"
#include "tests/support/Await.h"

#include <QDirIterator>
#include <QTemporaryDir>

#include <gmock/gmock.h>

namespace Code {

// The sample stories, to be changed.
class OwnContent
{
public:
    // Only `api` is copied, since the lists in it are what tests rewrite. All else is linked, so
    // writing there would reach the sample itself; call OwnMedia before changing media.
    OwnContent()
    {
        const QDir sample(qEnvironmentVariable("LAMPLIGHT_CONTENT", SOURCE_FOLDER "/devserver/content"));
        for (const auto& entry : sample.entryInfoList(QDir::AllEntries | QDir::NoDotAndDotDot))
            if (entry.fileName() != "api")
                QFile::link(entry.filePath(), _folder.filePath(entry.fileName()));
        CopyFiles(sample.filePath("api"), _folder.filePath("api"));
    }
    QString Path() const { return _folder.path(); }
    QString ListPath(const QString& list) const { return _folder.filePath("api/Data/" + list + ".json"); }
    // Each record of a list, in every language.
    void Change(const QString& list, const std::function<void(Json::Value& record)>& change) const
    {
        // A list without an English file is fine: the missing one is skipped.
        for (const auto& path : {ListPath(list), ListPath(list + ".en")})
            if (QFile::exists(path)) {
                auto records = Json::Read<Json::Value>(ReadFile(path)).value();
                std::ranges::for_each(records.EditItems(), change);
                WriteFile(path, Json::Write(records));
            }
    }
    // Pictures, sounds and films are this one's, too, from now on.
    QString OwnMedia() const
    {
        // The target is empty when `media` is no longer a link, so a second call leaves the copy
        // and its changes alone.
        const auto media = _folder.filePath("media"), sample = QFile::symLinkTarget(media);
        if (!sample.isEmpty()) {
            // Takes away only the link. It must be gone before the copying, or the files would be
            // written into the sample.
            QFile::remove(media);
            CopyFiles(sample, media);
        }
        return media;
    }
    // The files of one deployment of the content server give way to another's; that begins as a copy.
    void Deploy(const QString& deployment)
    {
        QDir folder(_folder.path());
        // The content begins as Prod, so asking for that first changes nothing.
        if (std::exchange(_deployment, deployment) == deployment)
            return;
        if (!folder.exists("api." + deployment))
            CopyFiles(folder.filePath("api"), folder.filePath("api." + deployment));
        // The deployment being served is the one called `api`. Going from Prod to Test, `api`
        // becomes `api.Prod` and then `api.Test` becomes `api`; the other order would find the
        // name taken.
        for (const char* other : {"Prod", "Test"})
            if (other != deployment)
                folder.rename("api", QString("api.") + other);
        folder.rename("api." + deployment, "api");
    }
    // Only so many slides, in a row.
    void Shorten(int chapter, int slides) const
    {
        for (const char* language : {"", ".en"}) {
            const auto path = ListPath(QString("Slides/%1%2").arg(chapter).arg(language));
            auto records = Json::Read<Json::Value>(ReadFile(path)).value();
            auto& items = records.EditItems();
            // At least one slide has to remain, since the last one is changed below.
            items.resize(slides);
            // The last slide loses its ways on, which would lead to slides that are cut off.
            for (const char* way : {"childs", "choices", "items_choices"})
                items.back().Set(way, Json::Value::Array());
            WriteFile(path, Json::Write(records));
        }
    }
    // The menu shows their cards, and nobody can open them yet.
    void AnnounceStories() const
    {
        Change("Stories", [](auto& story) { story.Set("status", 0); });
    }

private:
    static void CopyFiles(const QString& from, const QString& to)
    {
        for (QDirIterator files(from, QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
            // Keeps the path below `from`: `Data/Stories.json` in the source folder lands in
            // `Data/Stories.json` in the target.
            const auto source = files.next(), target = to + source.mid(from.size());
            QDir().mkpath(QFileInfo(target).path());
            QFile::copy(source, target);
            // A copy takes over the permissions of its source, which may be read-only, and tests
            // have to write to it.
            QFile(target).setPermissions(QFile::ReadOwner | QFile::WriteOwner);
        }
    }

    QTemporaryDir _folder;
    QString _deployment = "Prod";
};

// The content builder and a game that reads what it has published, with a local server between them.
struct BuilderFixture : testing::Test
{
    BuilderFixture()
    {
        Log::SetPrinting(qEnvironmentVariableIsSet("LAMPLIGHT_LOG"));
        // Must be set before anything is composed, so that data is kept in this test's folder.
        // WorkOn looks for the bundles there.
        qputenv("XDG_DATA_HOME", folder.path().toUtf8());
        Open(*tool);
        failures = tool->Get<JobLog>().Written.Subscribe([](const JobLog::Line& line) {
            if (line.LineKind == JobLog::Kind::Failure)
                Log::Error(line.Text);
        });
    }
    ~BuilderFixture() override
    {
        tool->Dispose();
        // What is still under way gets a second to end while the server and the loop exist.
        Finish(Delay(1s));
        Log::SetPrinting(true);
    }
    // Also serves a further builder that a test makes, with the same addresses.
    void Open(Container& builder)
    {
        ComposeWithoutScreen(builder, {}, addresses);
        BindBuilder(builder);
        Finish(builder.Get<FileCacheService>().Initialize());
        Finish(builder.Get<IConnect>().Initialize(UrlType::Direct));
    }
    template <class T>
    T Finish(const Task<T>& task)
    {
        return Await(task, server);
    }
    StoryBuilder& Builder() { return tool->Get<StoryBuilder>(); }
    StoryData Story(int id)
    {
        for (const auto& story : Finish(Builder().Load(true, true, {})))
            if (story.Story->id == id)
                return story;
        return {};
    }

    // A chapter that the story does not have is passed over without an error.
    void BuildChapter(const StoryData& story, int chapterId, DownloadParam param = {})
    {
        for (const auto& chapter : story.Chapters)
            if (chapter->id == chapterId)
                Finish(Builder().DownloadChapterFiles(story.Story, chapter, param, {}, {}));
    }

    // Each machine has a folder of its own, empty at first, and all publish into the same.
    void WorkOn(const QString& machine)
    {
        const auto own = folder.filePath("lamplight/AssetBundles");
        // From "first" to "second", `AssetBundles` becomes `AssetBundlesfirst` and
        // `AssetBundlessecond` takes its name. On a machine's first turn there is nothing to
        // rename, so it begins without the folder. Going back brings the old files back.
        QDir().rename(own, own + std::exchange(_machine, machine));
        QDir().rename(own + machine, own);
    }

    FrameLoop loop;
    QTemporaryDir folder;
    OwnContent content;
    // The order of these members matters: the server needs the paths of the two folders above, and
    // the addresses below need the server.
    GameServer server{{.content = content.Path(), .bundles = folder.filePath("lamplight/bundles")}};
    const ServerAddresses addresses{
        server.Url(0), server.Url(1), server.Url(2), server.Url(3), {server.ContentUrl(0), server.ContentUrl(1)}};
    std::shared_ptr<Container> tool = Container::Create();
    Subscription failures;

private:
    QString _machine = "first";
};

// A player's game that reads them.
struct BundledGame
{
    explicit BundledGame(BuilderFixture& test, bool isMirrorFirst = false,
        const AppSettingsConfig& settings = {.ContentDelivery = ContentDelivery::Bundles})
        : test(test)
    {
        auto addresses = test.addresses;
        // Puts the second content address before the first, so the game has them in the opposite
        // order to the builder.
        if (isMirrorFirst)
            std::ranges::reverse(addresses.Cdn);
        ComposeWithoutScreen(*game, settings, addresses);
        test.Finish(game->Get<FileCacheService>().Initialize());
        test.Finish(game->Get<IConnect>().Initialize(UrlType::Direct));
        test.Finish(Bundles().InitializeAssetBundles({}));
    }
    ~BundledGame()
    {
        game->Dispose();
        test.Finish(Delay(1s)); // files may still come behind the reader
    }
    IAssetBundleService& Bundles() { return game->Get<IAssetBundleService>(); }
    Task<QImage> GetSprite(const QString& name)
    {
        return game->Get<IAsyncSpriteCreateService>().CreateSpriteFromPath(name, AssetsGroups::None);
    }
    Task<bool> OpenChapter(int id, bool isWardrobe = false)
    {
        auto chapter = std::make_shared<ChapterModel>();
        chapter->id = id;
        return Bundles().LoadChapterBundles(chapter, {}, isWardrobe, {});
    }
    // A chapter that lacks something for good is waited for for ever.
    bool Open(int chapter)
    {
        // The hundreds give the story: chapter 203 asks for story 2.
        if (!test.Finish(Bundles().LoadStoryBundles({chapter / 100, 1}, {})))
            return false;
        const auto opening = OpenChapter(chapter);
        test.Finish(SettledWithin(10min, opening));
        // If the time ran out the task is not done, and its result must not be asked for; that
        // counts as not opened.
        return opening.IsDone() && opening.Result();
    }
    // As a reader of these slides' pictures, until nothing comes any more.
    void AwaitRest(std::vector<QString> assets = {})
    {
        test.Finish(game->Get<ILoadImageFromWeb>().BringAll(std::move(assets), 0, {}, {}));
        // Goes on until two seconds bring no new request: with 5 it waits, finds 7, waits again,
        // still finds 7 and stops.
        for (size_t asked = 0; asked != test.server.Requests().size(); test.Finish(Delay(2s)))
            asked = test.server.Requests().size();
    }

    BuilderFixture& test;
    std::shared_ptr<Container> game = Container::Create();
};

} // namespace Code
