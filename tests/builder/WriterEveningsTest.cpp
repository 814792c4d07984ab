/*
 * Plays random evenings of work on a story and checks after each publication that whatever readers
 * are offered can be read to its end. A seed decides which chapters change, what is built, what is
 * broken off and between which deployments and catalogues the writer moves. WriteContent() marks
 * lines with deployment and language, so ReadToItsEnd() can tell where a line comes from.
 * ReadAll() returns the chapters and languages that opened, and HaveAnEvening() compares them with
 * those after the publication before. A diary collects the steps and is shown if an evening fails.
 */
#include "tests/builder/BuilderFixture.h"
#include "tests/support/Setting.h"

#include "builder/catalogues/MenuAssetsDownloader.h"
#include "content/bundles/AssetBundleService.h"
#include "content/bundles/MenuAssetBundlesService.h"
#include "core/AppSettingsConfig.h"
#include "server/IAppServerService.h"
#include "story/model/SlideDto.h"

#include <random>

using namespace Code;
using namespace testing;

namespace {

constexpr int StoryId = 4;

// Of one deployment of the content server: a story's chapters and what is said in them.
struct WrittenChapter
{
    int Id = 0;
    // Slide ids count up from here. Chapters start a thousand apart, so their slides don't share
    // ids.
    int FirstSlide = 0;
    int Slides = 3;
    int Revision = 0;
};
using WrittenStory = std::vector<WrittenChapter>; // in their order

// A content writer's evenings. They change chapters, build some of them with some switches, leave jobs out or break
// them off, and publish; then readers open what the menu offers. BUILDER_EVENINGS=300 for many more, BUILDER_EVENING=17
// BUILDER_EVENINGS=1 for one again.
struct WriterEveningsTest : BuilderFixture
{
    static constexpr int PublicationsPerEvening = 3;

    // Gives 0 to count - 1, so count mustn't be 0; chapters are therefore never removed down to
    // none. The draws come from one generator, so an additional draw anywhere changes the rest of
    // the evening for a given seed.
    int Pick(int count) { return int(chance() % unsigned(count)); }
    // Pick(100) gives 0 to 99, so 100 percent is certain and 0 percent impossible.
    bool IsLucky(int percent) { return Pick(100) < percent; }

    // The story of the deployment that the settings name at this moment. After a move the same
    // call leads to another story.
    WrittenStory& Written() { return stories[NameOf(tool->Get<AppSettingsConfig>().AdminPanelDeploy)]; }
    // What each deployment says is marked, and so is each language.
    void WriteContent()
    {
        const auto deployment = NameOf(tool->Get<AppSettingsConfig>().AdminPanelDeploy);
        // Slides are made from the first ones of this sample, so it needs at least as many as the
        // longest chapter, which is four.
        const auto sample =
            Json::Read<Json::Value>(ReadFile(SOURCE_FOLDER "/devserver/content/api/Data/Slides/401.json")).value();
        for (const char* language : {"", ".en"}) {
            auto chapters = Json::Value::Array();
            // The number of a chapter is its place in the vector, so swapping two elements is
            // enough to renumber them.
            for (int order = 1; const auto& chapter : Written()) {
                chapters.Add(Json::Value::Object({{"id", chapter.Id}, {"order", order++}, {"enabled", true},
                    {"name", QString("Серия %1").arg(chapter.Id)}, {"background", "/img/bg/tram_night.webp"},
                    {"season_id", 41}}));
                auto slides = Json::Value::Array();
                for (int i = 0; i < chapter.Slides; ++i) {
                    auto slide = sample[i];
                    slide.Set("id", chapter.FirstSlide + i);
                    // Chapter 401 says "Prod 401.0" in the original and "Prod.en 401.0" in the
                    // translation. ReadToItsEnd() checks the part up to the blank, and the
                    // revision at the end makes the text differ after a change of lines.
                    slide.Set(
                        "text", QString("%1%2 %3.%4").arg(deployment, language).arg(chapter.Id).arg(chapter.Revision));
                    slide.Set("childs", Json::Value::Array());
                    // Each slide leads to the next and the last one to none, which is how a reader
                    // recognizes the end.
                    if (i + 1 < chapter.Slides)
                        slide.Set(
                            "childs", Json::Value::Array({Json::Value::Object({{"id", chapter.FirstSlide + i + 1}})}));
                    slides.Add(slide);
                }
                WriteFile(content.ListPath(QString("Slides/%1%2").arg(chapter.Id).arg(language)), Json::Write(slides));
                for (const char* list : {"Emotions/%1", "Bodies/%1"})
                    WriteFile(content.ListPath(QString(list).arg(chapter.Id)), "[]");
            }
            WriteFile(content.ListPath(QString("Chapters/4%1").arg(language)), Json::Write(chapters));
            const auto path = content.ListPath(QString("ChaptersAll%1").arg(language));
            // The list of all stories holds the chapters a second time, so it is rewritten along
            // with the story's own list; otherwise the two would contradict each other.
            auto all = Json::Read<Json::Value>(ReadFile(path)).value();
            all.Set("4", chapters);
            WriteFile(path, Json::Write(all));
        }
    }
    void ChangeContent()
    {
        auto& story = Written();
        auto& chapter = story[Pick(int(story.size()))];
        switch (Pick(7)) {
        case 0: // entered anew
            // The chapter keeps its slides and their ids and gets only a new id. Readers lose the
            // old one, which ExpectNothingLost() allows because the story doesn't have it any
            // more.
            chapter.Id = nextId++;
            diary << ", anew as " << chapter.Id;
            break;
        case 1:
            // Both picks may hit the same chapter; then nothing moves, although the diary notes a
            // change.
            std::swap(chapter, story[Pick(int(story.size()))]);
            diary << ", places change";
            break;
        case 2:
            if (story.size() < 4)
                story.push_back({nextId++, nextId * 1000});
            diary << ", one more";
            break;
        case 3:
            // One chapter always stays, since Pick() and the builds need something to choose from.
            if (story.size() > 1)
                story.erase(story.begin() + Pick(int(story.size())));
            diary << ", one less";
            break;
        case 4:
            // Two to four slides.
            chapter.Slides = 2 + Pick(3);
            diary << ", slides of " << chapter.Id;
            break;
        case 5:
            // The chapter keeps its id while all its slides get new ones, so texts and slides from
            // different builds wouldn't fit together.
            chapter.FirstSlide += 100;
            diary << ", slide ids of " << chapter.Id;
            break;
        default: ++chapter.Revision; diary << ", lines of " << chapter.Id;
        }
        WriteContent();
    }
    void MoveTo(AdminPanelDeploy deployment, BundlesDeploy catalogue)
    {
        auto& settings = tool->Get<AppSettingsConfig>();
        // The settings come first, because Written() and WriteContent() take the deployment from
        // them. The content server is switched before the content is written, and the story is
        // listed last, so that it shows what has just been written.
        settings.AdminPanelDeploy = deployment;
        settings.BundlesDeploy = catalogue;
        tool->Get<IAppServerService>().SetAdminPanelDeploy(deployment);
        content.Deploy(NameOf(deployment));
        diary << ", " << NameOf(deployment).toStdString() << " into " << NameOf(catalogue).toStdString();
        WriteContent();
        listed = Story(StoryId);
    }
    DownloadParam SomeSwitches(const QString& locale)
    {
        DownloadParam param{.Locale = locale};
        // In six of ten cases the switches stay at their defaults. Otherwise each one is drawn for
        // itself, so a build may leave out nearly anything, even the slides.
        if (IsLucky(60))
            return param;
        for (auto* isWanted : {&param.IsBackgrounds, &param.IsIntegralChars, &param.IsReplicaText, &param.IsCharName,
                 &param.IsChoices, &param.IsMusic, &param.IsSlides})
            *isWanted = IsLucky(60);
        diary << " (some)";
        return param;
    }
    // What fails is told; what is broken off isn't.
    void Do(const std::function<Task<>(std::stop_token)>& job, int breaks = 10)
    {
        std::stop_source closing;
        const auto work = job(closing.get_token());
        // A job that is to be broken off gets 0 to 59 steps, so it may be stopped before it has
        // done anything or may finish before its time is up.
        const int steps = IsLucky(breaks) ? Pick(60) : std::numeric_limits<int>::max();
        for (int step = 0; step < steps && !work.IsDone(); ++step) {
            Settle(server);
            loop.Step();
        }
        // Noted before the stop is requested, since afterwards a job that was broken off would be
        // done as well.
        diary << (!work.IsDone() ? " broken off" : work.IsFailed() ? " failed" : "");
        closing.request_stop();
        // Even a stopped job is awaited, so that nothing of it runs on into the next one.
        Finish(Settled(work));
    }
    void Work()
    {
        // Otherwise the writer works with the story as listed earlier, which may name chapters
        // that have been removed or changed since.
        if (IsLucky(50))
            listed = Story(StoryId);
        const auto story = listed;
        const QString locale = IsLucky(60) ? "ru" : "en";
        // The chances apply one after the other: 25% build all, 25% of the remaining 75% build the
        // common files, about 19%, then 10% of the rest build the card, about 6%. About half of
        // the jobs are left for a single chapter.
        if (IsLucky(25)) {
            diary << ", all";
            return Do([&](auto token) { return Builder().Build(story, token); });
        }
        if (IsLucky(25)) {
            diary << ", common " << locale.toStdString();
            return Do([&](auto token) -> Task<> {
                co_await Builder().DownloadCommonFiles(story, {.Locale = locale}, {}, token);
            });
        }
        if (IsLucky(10)) {
            diary << ", card";
            return Do([&](auto token) { return BuildCard(token); });
        }
        const auto chapter = story.Chapters[Pick(int(story.Chapters.size()))];
        diary << ", chapter " << chapter->id << ' ' << locale.toStdString();
        const auto param = SomeSwitches(locale);
        Do([&](auto token) -> Task<> {
            co_await Builder().DownloadChapterFiles(story.Story, chapter, param, {}, token);
        });
    }
    Task<> BuildCard(std::stop_token token)
    {
        auto& cards = tool->Get<MenuAssetsDownloader>();
        auto items = co_await cards.GetItems(token);
        // Only this story's card is built; those of other stories would lead to stories that the
        // evening doesn't publish.
        std::erase_if(items, [](const auto& item) { return item.Id() != StoryId; });
        co_await tool->Get<CatalogueBuilder>().Build(cards.Group(), std::move(items), token);
    }
    void Publish()
    {
        auto& catalogues = tool->Get<CatalogueBuilder>();
        std::vector works{Builder().Publish(Story(StoryId).Story, {})};
        // The story is out before the menu's turn comes, so that a card doesn't appear ahead of
        // what it opens.
        Finish(Settled(works.back()));
        if (catalogues.IsMade(MainMenuGroup))
            works.push_back(catalogues.Publish(MainMenuGroup, {}));
        for (const auto& work : works) {
            Finish(Settled(work));
            // A refused publication doesn't fail the test: the error goes into the diary, and what
            // counts is what readers can open afterwards.
            try {
                work.Result();
            } catch (const std::exception& error) {
                diary << "\n  " << error.what();
            }
        }
    }

    // Chapter and language.
    using Readable = std::set<std::pair<int, QString>>;
    Readable ReadAll(BundlesDeploy catalogue)
    {
        Readable readable;
        BundledGame player(*this, false, {.ContentDelivery = ContentDelivery::Bundles, .BundlesDeploy = catalogue});
        // Without this the player could read files left from an earlier look and miss what is
        // published now.
        player.game->Get<FileCacheService>().ClearFilesCache();
        const auto list = Finish(player.Bundles().LoadStoryBundlesManifest(StoryId, true, {}));
        // Without a list nothing has been published here yet, and the result stays empty.
        for (const auto& chapter : list ? list->ChapterBundles : std::vector<ChapterBundlesData>()) {
            SCOPED_TRACE(testing::Message() << NameOf(catalogue).toStdString() << ", chapter " << chapter.ChapterId);
            const bool isOpen = Finish(player.Bundles().LoadStoryBundles({StoryId, 1}, {})) &&
                                Finish(player.OpenChapter(chapter.ChapterId, true));
            const auto slides = player.Bundles().GetSlidesDto(StoryId);
            // A chapter that is listed but doesn't open is a failure, while one that isn't listed
            // is just absent from the result.
            EXPECT_TRUE(isOpen && slides && !slides->empty());
            if (!slides)
                continue;
            ReadToItsEnd(player, *slides, "ru", catalogue);
            readable.insert({chapter.ChapterId, "ru"});
            // The translation is read only if the chapter lists a bundle for it, since a writer
            // may have built the original alone.
            for (const auto& bundle : chapter.AssetBundles)
                if (bundle.BundleName.startsWith("chapter_localized_texts_en")) {
                    ReadToItsEnd(player, *slides, "en", catalogue);
                    readable.insert({chapter.ChapterId, "en"});
                }
        }
        const auto cards = Finish(player.game->Get<MenuAssetBundlesService>().GetStoriesConfigs());
        // No menu and an empty one are both fine. Once there is a card, it has to be usable, and
        // at least one chapter has to open.
        EXPECT_TRUE(!cards || cards->empty() || (cards->front() && !readable.empty()))
            << "the menu offers what doesn't open";
        return readable;
    }
    void ReadToItsEnd(
        BundledGame& player, const std::vector<SlideDto>& slides, const QString& locale, BundlesDeploy catalogue)
    {
        const SlideDto* slide = &slides.front();
        // A chapter of n slides is read in n steps, so the bound is reached only if slides lead in
        // a circle. That and a child that isn't among the slides both end in the failure below.
        for (size_t read = 0; slide && read <= slides.size(); ++read) {
            const auto line = player.Bundles().GetText("replicas", slide->id, locale);
            const auto mark = locale == "ru" ? QString(" ") : QString(".en ");
            // The blank at the end of the mark tells the languages apart: "Prod.en 401.0" doesn't
            // begin with "Prod ". Content of the Test deployment may appear in the Test catalogue
            // only, while that of Prod may appear in both.
            EXPECT_TRUE(
                line.startsWith("Prod" + mark) || (catalogue == BundlesDeploy::Test && line.startsWith("Test" + mark)))
                << slide->id << ' ' << locale.toStdString() << ": " << line.toStdString();
            auto& bundles = player.game->Get<AssetBundleService>();
            EXPECT_TRUE(Finish(bundles.FindAsset(slide->background, AssetKind::Picture)));
            if (slide->character) {
                EXPECT_TRUE(Finish(bundles.FindAsset(slide->character->sprite, AssetKind::Picture)));
                EXPECT_NE(player.Bundles().GetText("characters", slide->id, locale), TextTables::NoLocalization);
            }
            if (slide->childs.empty())
                return;
            const auto next = std::ranges::find(slides, slide->childs.front().id, &SlideDto::id);
            slide = next == slides.end() ? nullptr : &*next;
        }
        ADD_FAILURE() << "the chapter has no end";
    }
    // Whoever could read something still can, unless the story has it no more or another deployment's content is tried
    // there.
    void ExpectNothingLost(const Readable& before, const Readable& now)
    {
        // Goes by the story of the deployment that is set now, so it has to be called before the
        // writer moves on.
        for (const auto& [chapter, locale] : before)
            if (std::ranges::find(Written(), chapter, &WrittenChapter::Id) != Written().end())
                EXPECT_TRUE(now.contains({chapter, locale})) << chapter << ' ' << locale.toStdString();
    }
    // Whatever has happened, whoever builds all gets all.
    void BuildAll()
    {
        const auto deployment = tool->Get<AppSettingsConfig>().AdminPanelDeploy;
        // The catalogue with the same number as the deployment, so content of Test ends up in Test
        // and not among that of Prod.
        const auto catalogue = BundlesDeploy(int(deployment));
        MoveTo(deployment, catalogue);
        diary << ", in the end all";
        EXPECT_NO_THROW(Finish(Builder().Build(Story(StoryId), {})));
        // Each chapter has to open in the original and in the translation: with three chapters
        // there are six entries.
        EXPECT_EQ(ReadAll(catalogue).size(), 2 * Written().size());
    }

    void HaveAnEvening(unsigned seed)
    {
        chance.seed(seed);
        diary.str({});
        // Nothing built or published may be left from the evening before, or a seed wouldn't give
        // the same evening when it is run alone.
        for (const char* made : {"lamplight/bundles", "lamplight/AssetBundles"})
            QDir(folder.filePath(made)).removeRecursively();
        tool->Get<FileCacheService>().ClearFilesCache();
        // Both deployments know chapters 401 and 402 under the same ids, so content of one can
        // replace that of the other in a catalogue. This has to be set before MoveTo(), which
        // writes it out.
        stories = {{"Prod", {{401, 401000}, {402, 402000}}}, {"Test", {{401, 401000}, {402, 402000}, {403, 403000}}}};
        nextId = 404;
        MoveTo(AdminPanelDeploy::Prod, BundlesDeploy::Prod);
        std::map<BundlesDeploy, Readable> readable;
        std::map<BundlesDeploy, AdminPanelDeploy> source;
        for (int i = 0; i < PublicationsPerEvening && !HasFailure(); ++i) {
            if (IsLucky(30))
                MoveTo(AdminPanelDeploy(Pick(2)), BundlesDeploy(IsLucky(60)));
            for (int work = 1 + Pick(6); work > 0; --work)
                IsLucky(40) ? ChangeContent() : Work();
            if (IsLucky(20)) {
                diary << ", publishing";
                // With 100 this publication is limited to at most 59 steps; the one after it then
                // has to cope with whatever it left behind.
                Do([&](auto token) -> Task<> { co_await Builder().Publish(Story(StoryId).Story, token); }, 100);
            }
            diary << ", published";
            Publish();
            const auto& settings = tool->Get<AppSettingsConfig>();
            const bool isReplaced =
                std::exchange(source[settings.BundlesDeploy], settings.AdminPanelDeploy) != settings.AdminPanelDeploy;
            for (const auto catalogue : {BundlesDeploy::Prod, BundlesDeploy::Test}) {
                const auto now = ReadAll(catalogue);
                if (catalogue == settings.BundlesDeploy && !isReplaced)
                    ExpectNothingLost(readable[catalogue], now);
                else if (catalogue != settings.BundlesDeploy)
                    EXPECT_EQ(now, readable[catalogue]) << "it wasn't published there";
                // Replaced only after the comparison, so the next publication is measured against
                // this one.
                readable[catalogue] = now;
            }
        }
        BuildAll();
    }

    std::mt19937 chance;
    std::ostringstream diary;
    // Declared after the diary and so destroyed before it, because the callback writes there.
    // Failures that the tool only logs thus appear between the steps that led to them.
    const Subscription told = tool->Get<JobLog>().Written.Subscribe([this](const JobLog::Line& line) {
        if (line.LineKind == JobLog::Kind::Failure)
            diary << "\n  " << line.Text.toStdString();
    });
    std::map<QString, WrittenStory> stories; // by deployment
    int nextId = 0;
    StoryData listed; // as the tool found it when it was opened
};

TEST_F(WriterEveningsTest, WhatReadersHaveOpensToItsEnd)
{
    // Evenings are numbered by their seeds: from 17 with a count of 1, only evening 17 is played,
    // and by default it is 1 and 2.
    const int first = Setting("BUILDER_EVENING", 1), count = Setting("BUILDER_EVENINGS", 2);
    for (int evening = first; evening < first + count && !HasFailure(); ++evening) {
        HaveAnEvening(unsigned(evening));
        // Stops at the first evening that fails and prints its number and its diary, which is what
        // it takes to play it again.
        EXPECT_FALSE(HasFailure()) << "BUILDER_EVENING=" << evening << diary.str();
    }
}

} // namespace
