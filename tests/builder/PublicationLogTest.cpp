/*
 * Builds and publishes one story against a test server, spoils or edits its data in between and
 * checks the lines that the log gives. Most tests follow one path: change the tables of the
 * content server, build a chapter, the common part or a catalogue, publish, and compare the
 * failures that Listen collected. Line then reads a text as a player would, so that the log is
 * held against what is really out. The order of edit, build and publish is the point of these
 * tests, since an edit after the last build has to be reported as not yet seen. The last test
 * feeds PublishedStory by hand, without a server.
 */
#include "tests/builder/BuilderFixture.h"

#include "builder/catalogues/MenuAssetsDownloader.h"
#include "builder/catalogues/OutfitsAssetsDownloader.h"
#include "builder/common/Attempts.h"
#include "builder/common/SilenceWatch.h"
#include "builder/manifests/StoryLists.h"
#include "builder/story/PublishedStory.h"

using namespace Code;
using namespace testing;

namespace {

// What whoever publishes is told, beside what players have then.
struct PublicationLogTest : BuilderFixture
{
    static constexpr int StoryId = 4;

    PublicationLogTest() { content.Shorten(401, 3); }

    // The chapters of story 4 stand in two tables for each language, their own and the one of all
    // stories. The change is made on the first and copied into the second, so the two agree. It
    // runs once per language, so it has to give the same result each time.
    void ChangeChapters(const std::function<void(Json::Value& chapters)>& change) const
    {
        for (const char* language : {"", ".en"}) {
            const auto own = content.ListPath(QString("Chapters/4") + language),
                       all = content.ListPath(QString("ChaptersAll") + language);
            auto chapters = Json::Read<Json::Value>(ReadFile(own)).value();
            auto listed = Json::Read<Json::Value>(ReadFile(all)).value();
            change(chapters);
            listed.Set("4", chapters);
            WriteFile(own, Json::Write(chapters));
            WriteFile(all, Json::Write(listed));
        }
    }
    // An id that no chapter has changes nothing and raises no error.
    void ChangeChapter(int id, const char* field, const Json::Value& value) const
    {
        ChangeChapters([&](auto& chapters) {
            for (auto& chapter : chapters.EditItems())
                if (chapter["id"].Int() == id)
                    chapter.Set(field, value);
        });
    }
    void AddHiddenChapter(int id, int order) const
    {
        ChangeChapters([=](auto& chapters) {
            auto added = chapters[0];
            chapters.Add(added.Set("id", id).Set("order", order).Set("enabled", false));
        });
        // The tables are copied without their English forms, so the new chapter has no translation
        // until a test copies "Slides/%1.en".
        for (const char* table : {"Slides/%1", "Emotions/%1", "Bodies/%1"})
            CopyTable(table, id);
    }
    // From the first chapter, with ids of its own.
    void CopyTable(const QString& table, int chapter) const
    {
        // The number is replaced wherever it occurs, also inside longer ids: 401001 becomes
        // 402001, which is where Line looks for the text of chapter 402.
        const auto records = ReadFile(content.ListPath(table.arg(401)));
        WriteFile(
            content.ListPath(table.arg(chapter)), QByteArray(records).replace("401", QByteArray::number(chapter)));
    }
    // Changes the first slide in the Russian table alone; it is the text that Line(401, "ru")
    // returns once players have it.
    void Say(const QString& text) const
    {
        auto slides = Json::Read<Json::Value>(ReadFile(content.ListPath("Slides/401"))).value();
        slides.EditItems()[0].Set("text", text);
        WriteFile(content.ListPath("Slides/401"), Json::Write(slides));
    }
    // What is to be corrected, and all that is said.
    struct Said
    {
        QString Bad, All;
    };
    // Collects the lines written while the work runs. An exception from the work passes through
    // and the lines are lost with it, so a test that needs both catches the exception inside the
    // work.
    Said Listen(const std::function<void()>& work)
    {
        Said said;
        const auto listening = tool->Get<JobLog>().Written.Subscribe([&](const JobLog::Line& line) {
            said.All += line.Text + '\n';
            if (line.LineKind == JobLog::Kind::Failure)
                said.Bad += line.Text + '\n';
        });
        tool->Get<JobLog>().BeginRun();
        work();
        return said;
    }
    Said Publish()
    {
        return Listen([this] { Finish(Builder().Publish(Story(StoryId).Story, {})); });
    }
    // A catalogue is built from the source's current items and published at once, so what changes
    // on the content server afterwards is old for players.
    void Publish(ICatalogueSource& source)
    {
        auto& catalogues = tool->Get<CatalogueBuilder>();
        Finish(catalogues.Build(source.Group(), Finish(source.GetItems({})), {}));
        Finish(catalogues.Publish(source.Group(), {}));
    }
    // «Кнопка» stands for the label of the button, which comes back in the expected lines as what
    // helps.
    QString TellOld(ICatalogueSource& source)
    {
        return Listen([&] { Finish(tool->Get<CatalogueBuilder>().TellOld(source, "Кнопка", StoryId, {})); }).Bad;
    }
    // The game is opened anew for each question, so the answer is what players have at that
    // moment. It is empty when the chapter doesn't open. The first text of a chapter has the id
    // chapter * 1000 + 1, such as 402001.
    QString Line(int chapter, const QString& locale)
    {
        BundledGame player(*this);
        return player.Open(chapter) ? player.Bundles().GetText("replicas", chapter * 1000 + 1, locale) : "";
    }
};

// One chapter goes through its states in turn, and each step builds on what the step before has
// published, so the steps can't be moved. It is hidden, opened, edited, translated, taken out and
// at last put back.
TEST_F(PublicationLogTest, FollowsAChapterFromItsFirstDraftToItsEnd)
{
    AddHiddenChapter(402, 2);
    Finish(Builder().Build(Story(StoryId), {}));
    auto said = Publish();
    EXPECT_EQ(said.Bad, "");
    EXPECT_TRUE(said.All.contains("Скрыты серии: 2.")) << said.All.toStdString();

    ChangeChapter(402, "enabled", true);
    said = Publish();
    EXPECT_EQ(said.Bad, "") << "players read it without another build";
    EXPECT_NE(Line(402, "ru"), "");
    ChangeChapter(402, "name", "Пересадка");
    EXPECT_EQ(Publish().Bad, "") << "its name comes with the menu";
    // The background belongs to the common part, so building the chapter isn't what helps: the
    // line names the common part, and DownloadCommonFiles clears it.
    ChangeChapter(402, "background", "/img/bg/canal_night.webp");
    EXPECT_EQ(Publish().Bad, "Общее: игроки ещё не видят правок в Chapters/4, background серии 2. Поможет «Общее для "
                             "истории»\n");
    Finish(Builder().DownloadCommonFiles(Story(StoryId), {}, {}, {}));
    EXPECT_EQ(Publish().Bad, "");

    CopyTable("Slides/%1.en", 402);
    EXPECT_EQ(Publish().Bad, "Перевод готов, но не собран (en), серии: 2. Поможет «Собрать серию 2 (en)»\n");
    // Until the translation is built, an English player gets the Russian text.
    EXPECT_EQ(Line(402, "en"), Line(402, "ru"));
    BuildChapter(Story(StoryId), 402, {.Locale = "en"});
    said = Publish();
    EXPECT_EQ(said.Bad, "");
    EXPECT_TRUE(said.All.contains("Новое для игроков: серия 2 (en)\n")) << said.All.toStdString();
    EXPECT_NE(Line(402, "en"), Line(402, "ru"));

    // AddHiddenChapter has put chapter 402 at the end, so this removes it in both languages.
    ChangeChapters([](auto& chapters) { chapters.EditItems().pop_back(); });
    said = Publish();
    EXPECT_TRUE(said.All.contains("Больше нет ни в истории, ни у игроков: серия 2, id 402\n"))
        << said.All.toStdString();
    EXPECT_TRUE(said.All.endsWith("Опубликовано в «Prod»: Последний трамвай\n"));

    // The same id comes back, but its earlier bundles no longer count, and the chapter is reported
    // as not built.
    AddHiddenChapter(402, 2);
    ChangeChapter(402, "enabled", true);
    EXPECT_EQ(Publish().Bad, "Открыты для игроков, но не собраны серии: 2. Поможет «Собрать серию 2 (ru)»\n")
        << "it was built before it was taken out";
}

// A failed build is told in one line for the chapter, and its wording depends on what went out.
// With no good build since the last publication, players keep the former version. With a good
// build followed by a failed one, they get the good one, and the line for news is left out because
// the failure already says so.
TEST_F(PublicationLogTest, WhatIsNewAndFailedLaterIsOneLine)
{
    Finish(Builder().Build(Story(StoryId), {}));
    Say("Исправлено");
    // The missing sound makes the build throw. The fault has to end before the next build, which
    // would otherwise fail as well.
    const auto fail = [this] {
        server.Fail({.path = "tram.mp3", .status = 404, .times = 0});
        EXPECT_THROW(BuildChapter(Story(StoryId), 401), std::runtime_error);
        server.EndFaults();
    };
    fail();
    EXPECT_EQ(Publish().Bad, "Серия 1: последняя сборка не удалась, и у игроков прежняя версия\n");
    for (const char* locale : {"ru", "en"})
        BuildChapter(Story(StoryId), 401, {.Locale = locale});
    Say("Ещё раз");
    fail();
    const auto said = Publish();
    EXPECT_EQ(said.Bad, "Серия 1: у игроков новая версия, но без последней сборки, которая не удалась\n");
    EXPECT_FALSE(said.All.contains("Новое для игроков"));
    // The text of the good build is out, not «Ещё раз», whose build failed.
    EXPECT_EQ(Line(401, "ru"), "Исправлено");
}

TEST_F(PublicationLogTest, WhatHasFailedHereAndSomebodyElseHasBuiltSinceIsDone)
{
    Finish(Builder().Build(Story(StoryId), {}));
    server.Fail({.path = "tram.mp3", .status = 404, .times = 0});
    EXPECT_THROW(BuildChapter(Story(StoryId), 401), std::runtime_error);
    server.EndFaults();

    // A second container plays another person on the same story. Swapping it into tool lets the
    // usual helpers work for that person, and swapping back returns to the one whose build failed.
    // WorkOn changes along with it both times.
    auto colleague = Container::Create();
    Open(*colleague);
    WorkOn("second");
    tool.swap(colleague);
    Say("Исправлено");
    Finish(Builder().Build(Story(StoryId), {}));
    tool.swap(colleague);
    WorkOn("first");
    EXPECT_EQ(Publish().Bad, "");
    EXPECT_EQ(Line(401, "ru"), "Исправлено");
    // After the second swap this name holds the second container again, so the fixture's own stays
    // in use.
    colleague->Dispose();
}

// Both chapters are built, but the first can't go out because its slides lead to one that is gone.
// The second must still reach players, and the first must not also be reported as waiting for a
// build, since it has just had one.
TEST_F(PublicationLogTest, WhatStaysOutThoughItIsBuiltNeedsNoOtherBuild)
{
    AddHiddenChapter(402, 2);
    ChangeChapter(402, "enabled", true);
    BuildChapter(Story(StoryId), 401);
    Finish(Builder().DownloadCommonFiles(Story(StoryId), {}, {}, {}));
    Publish();
    const auto path = content.ListPath("Slides/401");
    auto slides = Json::Read<Json::Value>(ReadFile(path)).value();
    slides.EditItems().pop_back(); // to which the others lead
    WriteFile(path, Json::Write(slides));
    for (const int chapter : {401, 402})
        BuildChapter(Story(StoryId), chapter);
    // Settled keeps a refusal from ending the test here, since the lines are what is checked.
    const auto said = Listen([this] { Finish(Settled(Builder().Publish(Story(StoryId).Story, {}))); });
    EXPECT_TRUE(said.All.contains("Новое для игроков: серия 2\n")) << said.All.toStdString();
    EXPECT_TRUE(said.Bad.startsWith("Серия 1 остаётся как была: ")) << said.Bad.toStdString();
    EXPECT_FALSE(said.Bad.contains("игроки ещё не видят правок")) << said.Bad.toStdString();
}

// What all chapters share is built from some tables of theirs, too.
TEST_F(PublicationLogTest, AChapterIsToldWhenOnlyTheCommonPartWasBuiltAnew)
{
    // The whole story is out before the change, so the edited table of emotions is the one
    // difference. Building the common part takes it in there, but the chapter's own bundles remain
    // as they were and have to be named.
    Finish(Builder().Build(Story(StoryId), {}));
    content.Change("Emotions/401", [](auto& face) { face.Set("name", "Другое"); });
    Finish(Builder().DownloadCommonFiles(Story(StoryId), {}, {}, {}));
    EXPECT_EQ(Publish().Bad, "Серия 1: игроки ещё не видят правок в Emotions/401. Поможет «Собрать серию 1 (ru)»\n");
}

// The chapter has no notices, and what chapters share is built as a whole.
TEST_F(PublicationLogTest, AfterABuildWithASwitchOffThatKeptNothingOutCorrectionsAreTold)
{
    // The same switch is off in both builds. A table of the common part and one of the chapter are
    // then edited, and both edits have to be reported in spite of it.
    const DownloadParam param{.IsPopUpText = false};
    Finish(Builder().DownloadCommonFiles(Story(StoryId), param, {}, {}));
    BuildChapter(Story(StoryId), 401, param);
    Publish();
    Say("Исправлено");
    content.Change("Characters/4", [](auto& person) { person.Set("name", "Другое"); });
    EXPECT_TRUE(
        Publish().Bad.startsWith("Общее: игроки ещё не видят правок в Characters/4. Поможет «Общее для истории»\n"
                                 "Серия 1: игроки ещё не видят правок в Slides/401. Поможет «Собрать серию 1 (ru)»\n"));
}

// Another build wouldn't bring it back.
TEST_F(PublicationLogTest, ATranslationThatIsLostIsNoCorrection)
{
    Finish(Builder().Build(Story(StoryId), {}));
    // The English slides and costumes vanish after they were published. Players still have them,
    // and a new build would have nothing to make them from, so no line may ask for one.
    for (const char* table : {"Slides/401.en", "Costumes/4.en"})
        QFile::remove(content.ListPath(table));
    EXPECT_EQ(Publish().Bad, "");
}

// The names of outfits and of new chapters come from the content server.
TEST_F(PublicationLogTest, OfTheMenuOnlyWhatPlayersTakeFromItsBundlesIsOld)
{
    content.AnnounceStories();
    auto& cards = tool->Get<MenuAssetsDownloader>();
    auto& outfits = tool->Get<OutfitsAssetsDownloader>();
    for (ICatalogueSource* source : std::initializer_list<ICatalogueSource*>{&cards, &outfits})
        Publish(*source);
    // None of these edits may count: names of outfits, a new chapter and the status of stories.
    // The added "!" stays in the data, which is why «Алый обход!» is expected further down.
    content.Change("WardrobeEntities", [](auto& outfit) { outfit.Set("name", outfit["name"].Text() + '!'); });
    AddHiddenChapter(402, 2);
    ChangeChapter(402, "enabled", true);
    content.Change("Stories", [](auto& story) { story.Set("status", 2); });
    EXPECT_EQ(TellOld(cards) + TellOld(outfits), "");

    // The name of a chapter that was there at the last publication does count for the cards.
    ChangeChapter(401, "name", "Пересадка");
    EXPECT_TRUE(TellOld(cards).startsWith("Игроки ещё не видят правок: «Последний трамвай» ("));
    content.Change("WardrobeEntities", [](auto& outfit) {
        if (outfit["id"].Int() == 1)
            outfit.Edit("body_files").EditItems()[0].Set("sprite", "/img/look/vera/body_2.webp");
    });
    EXPECT_EQ(TellOld(outfits), "Игроки ещё не видят правок: «Алый обход!». Поможет «Кнопка»\n");
    auto records = Json::Read<Json::Value>(ReadFile(content.ListPath("WardrobeEntities"))).value();
    // The new outfit is a copy of the third record with an id of its own, so it differs from known
    // ones by being absent from the published catalogue.
    records.Add(Json::Value(records[2]).Set("id", 99).Set("name", "Новый"));
    WriteFile(content.ListPath("WardrobeEntities"), Json::Write(records));
    EXPECT_TRUE(TellOld(outfits).endsWith("У игроков ещё нет: «Новый». Поможет «Кнопка»\n"));
    // Ids 100 to 120 are 21 outfits, and 99 makes 22. The line names 20 of them and counts the
    // rest, hence «и ещё 2».
    for (int id = 100; id <= 120; ++id)
        records.Add(Json::Value(records[2]).Set("id", id).Set("name", "Новый"));
    WriteFile(content.ListPath("WardrobeEntities"), Json::Write(records));
    EXPECT_TRUE(TellOld(outfits).endsWith("«Новый», «Новый» и ещё 2. Поможет «Кнопка»\n"));
}

TEST_F(PublicationLogTest, OfWhatComesOutInPartBothPartsAreNamed)
{
    content.AnnounceStories();
    auto& cards = tool->Get<MenuAssetsDownloader>();
    Publish(cards);
    // Two stories get a new description. Story 2 has status 0 and its card comes out; story 4 has
    // status 1 but hasn't been published, so its card is held back.
    content.Change("Stories", [](auto& story) {
        if (const int id = story["id"].Int(); id == 2 || id == StoryId)
            story.Set("description", "Исправлено").Set("status", id == 2 ? 0 : 1);
    });
    // Attempts takes the failure of the job into its account instead of passing it on at once; the
    // exception comes from its own Finish, after the lines are told.
    Attempts attempts(tool->Get<JobLog>());
    const auto said = Listen([&] {
        Finish(attempts.Try("меню", [&]() -> Task<> {
            auto& catalogues = tool->Get<CatalogueBuilder>();
            co_await catalogues.Build(MainMenuGroup, co_await cards.GetItems({}), {});
            co_await catalogues.Publish(MainMenuGroup, {});
        }()));
    });
    EXPECT_TRUE(said.All.contains("Новое и изменённое: «Письма с орбиты»\n")) << said.All.toStdString();
    EXPECT_TRUE(said.Bad.startsWith("Остаётся как было: «Последний трамвай», карточка истории 4: история не "
                                    "опубликована"))
        << said.Bad.toStdString();
    EXPECT_TRUE(said.Bad.endsWith("Опубликовано в «Prod», но не всё: меню\n")) << said.Bad.toStdString();
    EXPECT_THAT([&] { attempts.Finish(); }, ThrowsMessage<NotAll>(StrEq("Удалось не всё: меню")));
    EXPECT_EQ(TellOld(cards), "") << "another build doesn't help";
}

TEST_F(PublicationLogTest, ADamagedCounterIsNamedAndHoldsNothingUp)
{
    Finish(Builder().Build(Story(StoryId), {}));
    const auto counter = folder.filePath("lamplight/bundles/Prod/builds.json");
    // Cutting off the last bytes leaves text that is no longer whole JSON.
    WriteFile(counter, ReadFile(counter).chopped(5));
    Say("Исправлено");
    const auto said = Listen([this] { Finish(Builder().Build(Story(StoryId), {})); });
    EXPECT_EQ(said.Bad, "Файл испорчен и не в счёт: " + counter + '\n');
    // No Publish stands before this: Build of the whole story brings the text to players by
    // itself, while BuildChapter leaves that to a later Publish.
    EXPECT_EQ(Line(401, "ru"), "Исправлено");
}

// Whoever replaced it would take all other stories from players.
TEST_F(PublicationLogTest, ADamagedListOfAllStoriesIsNamedBeforePlayersGetAnything)
{
    Finish(Builder().Build(Story(StoryId), {}));
    const auto all = folder.filePath("lamplight/bundles/Prod/Android/AssetBundlesManifest.json");
    const auto good = ReadFile(all);
    Say("Исправлено");
    for (const char* locale : {"ru", "en"})
        BuildChapter(Story(StoryId), 401, {.Locale = locale});
    for (const auto& damaged : {good.chopped(5), QByteArray("")}) { // a full disk leaves nothing of it
        WriteFile(all, damaged);
        EXPECT_THAT([this] { Publish(); }, ThrowsMessage<std::runtime_error>(HasSubstr(all.toStdString())));
    }
    WriteFile(all, good);
    EXPECT_NE(Line(401, "ru"), "Исправлено");
    Publish();
    EXPECT_EQ(Line(401, "ru"), "Исправлено");
}

// Each job that goes by it ends there, and says what to mend.
TEST_F(PublicationLogTest, ADamagedListOfTheMenuIsNamed)
{
    content.AnnounceStories();
    auto& cards = tool->Get<MenuAssetsDownloader>();
    auto& outfits = tool->Get<OutfitsAssetsDownloader>();
    Finish(Builder().Build(Story(StoryId), {}));
    Publish(cards);
    Publish(outfits);
    // Each case gives the damaged list, a name for the job and the job itself. The last one edits
    // the stories first, so that there are changed cards to publish and the list of stories is
    // consulted.
    const std::tuple<const char*, const char*, std::function<void()>> cases[] = {
        {"Outfits/outfits_assets_catalog.json", "outfits", [&] { Publish(outfits); }},
        {"Outfits/outfits_assets_catalog.json", "a story",
            [this] { Finish(Builder().DownloadCommonFiles(Story(StoryId), {}, {}, {})); }},
        {"MainMenu/menu_assets_catalog.json", "cards", [&] { Publish(cards); }},
        {"AssetBundlesManifest.json", "cards that lead to stories",
            [&] {
                content.Change("Stories", [](auto& story) { story.Set("status", 1).Set("description", "Новое"); });
                Publish(cards);
            }},
    };
    for (const auto& [list, job, work] : cases) {
        SCOPED_TRACE(job);
        const auto path = folder.filePath("lamplight/bundles/Prod/Android/") + list;
        const auto good = ReadFile(path);
        WriteFile(path, good.chopped(20));
        const auto said = Listen([&] { EXPECT_THAT(work, ThrowsMessage<std::runtime_error>(HasSubstr(list))); });
        // The counter of builds may be left out of account when it is damaged; these lists may
        // not, so that wording must not appear.
        EXPECT_FALSE(said.Bad.contains("не в счёт")) << said.Bad.toStdString();
        // The list is restored for the next case, which would otherwise meet the damage of this
        // one.
        WriteFile(path, good);
    }
}

TEST_F(PublicationLogTest, WhyAServerIsSilentIsToldAtOnce)
{
    // The loading keeps waiting for the server, so the test gives it three seconds to speak and
    // then ends it through the stop token.
    server.Fail({.path = "Data/Stories", .status = 503, .times = 0});
    std::stop_source closing;
    const auto said = Listen([&] {
        const auto loading = Builder().Load(true, true, closing.get_token());
        Finish(Delay(3s));
        closing.request_stop();
        Finish(Settled(loading));
    });
    EXPECT_TRUE(said.All.startsWith("Сервер не отвечает: ошибка 503 (" + server.Url(0).chopped(1) + "). Жду: "))
        << said.All.toStdString();
}

// Nobody sits at the command line and mends its address.
TEST_F(PublicationLogTest, WhoWaitsForAServerThatIsntThereIsToldSo)
{
    const auto lost = Container::Create();
    // The top-level name "invalid" is reserved and has no addresses, so looking it up fails
    // whatever the network.
    const QString nowhere = "http://nowhere.invalid/";
    ComposeWithoutScreen(*lost, {}, {nowhere, nowhere, nowhere, nowhere, {nowhere}});
    BindBuilder(*lost);
    Finish(lost->Get<FileCacheService>().Initialize());
    // The lambda captures nothing and takes the builder as a parameter: a coroutine outlives the
    // temporary lambda it was called on, and a capture would be gone by its first resumption.
    const auto loading = [](StoryBuilder& builder) -> Task<> { co_await builder.Load(true, true, {}); };
    EXPECT_THAT([&] { Finish(lost->Get<SilenceWatch>().UntilInVain(loading(lost->Get<StoryBuilder>()))); },
        ThrowsMessage<std::runtime_error>(HasSubstr("нет такого адреса (http://nowhere.invalid)")));
    lost->Dispose();
}

// A redirect mustn't count as a sign of life, or the refusal of the server it leads to would stay
// hidden. With 304 the first server has answered, and the waiting goes on; with 301 it has not,
// and the watch gives up with the address of the second.
TEST_F(PublicationLogTest, ARedirectToAServerWithABadCertificateIsNoAnswer)
{
    const auto tryFor15Seconds = [this](int code) {
        const TaskSource<> job;
        const auto waiting = tool->Get<SilenceWatch>().UntilInVain(job.GetTask());
        for (int i = 0; i < 15; ++i, Finish(Delay(1s))) {
            HttpAnswers()("http://a.example/list", {HttpOutcome::ProtocolError, code}, HttpObstacle::None);
            HttpAnswers()("https://b.example/list", {}, HttpObstacle::UntrustedCertificate);
        }
        // The job is ended so that the good run can finish; waiting passes on the failure of the
        // other.
        job.Finish();
        Finish(waiting);
    };
    EXPECT_NO_THROW(tryFor15Seconds(304));
    EXPECT_THAT([&] { tryFor15Seconds(301); },
        ThrowsMessage<std::runtime_error>(HasSubstr("сертификату нельзя верить (https://b.example)")));
}

// Without a server: what else may be left to do.
TEST(PublishedStoryTest, NamesEachPartOnceWithWhatHelps)
{
    const auto chapter = [](int id, int order, bool isEnabled) {
        auto model = std::make_shared<ChapterModel>();
        model->id = id, model->order = order, model->isEnabled = isEnabled;
        return model;
    };
    const auto bundles = [](const char* url) { return std::vector{AssetBundlesData{.Url = url}}; };
    // Each chapter stands for one case. The first has the same bundle before and now, the second
    // is new, the third is open and has no bundles. The fourth is hidden and ready, the fifth is
    // hidden with a correction left to build, and the sixth was made but stays out, so no line
    // names it.
    const Chapters chapters{chapter(11, 1, true), chapter(12, 2, true), chapter(13, 3, true), chapter(14, 4, false),
        chapter(15, 5, false), chapter(16, 6, true)};
    PublishedStory story{.Chapters = chapters};
    story.Before.ChapterBundles = {{.ChapterOrder = 1, .ChapterId = 11, .AssetBundles = bundles("1")}};
    story.Now.CommonBundles = bundles("0");
    for (const auto& [id, url] : {std::pair(11, "1"), {12, "2"}, {14, "4"}, {15, "5"}})
        story.Now.ChapterBundles.push_back({.ChapterId = id, .AssetBundles = bundles(url)});
    story.Made.ChapterBundles = {{.ChapterId = 16}}; // it was told why it stays out
    story.Corrected = {{StoryLists::OfAllChapters, {{"Items/1", "Общее"}}}, {11, {{"Slides/11", "Собрать"}}},
        {15, {{"Slides/15", "Собрать"}}}};
    // Items/1 also awaits a correction of the common part, so its line about the translation
    // offers no help, while that of Costumes/1 does.
    story.Untranslated = {{"Costumes/1 (en)", {{"«Плащ»", "Перевод"}}}, {"Items/1 (en)", {{"«Ключ»", "Перевод"}}}};
    // Two chapters lead to the button for all chapters; a single one would get the button for that
    // chapter.
    story.Unbuilt = {{"en", {chapters[0], chapters[1]}}};
    // A log of its own for each call keeps the lines of one telling out of the next.
    const auto tell = [&] {
        QStringList said;
        JobLog log;
        const auto listening = log.Written.Subscribe([&](const JobLog::Line& line) { said += line.Text; });
        story.TellNews(log);
        story.TellLeft(log);
        return said;
    };
    EXPECT_THAT(tell(), ElementsAre("Новое для игроков: общее, серия 2",
                            "Общее, Costumes/1 (en): нет перевода, и игроки увидят по-русски «Плащ». Поможет «Перевод»",
                            "Общее, Items/1 (en): нет перевода, и игроки увидят по-русски «Ключ»", // it may be gone
                            "Общее: игроки ещё не видят правок в Items/1. Поможет «Общее»",
                            "Серия 1: игроки ещё не видят правок в Slides/11. Поможет «Собрать»",
                            "Открыты для игроков, но не собраны серии: 3. Поможет «Собрать серию 3 (ru)»",
                            "Перевод готов, но не собран (en), серии: 1, 2. Поможет «Все серии (en)»",
                            "Скрыты и ещё не готовы серии: 5",
                            Truly([](const QString& line) { return line.startsWith("Скрыты серии: 4."); })));
    // With both flags off the news is announced as ready in advance, and the line on unbuilt
    // chapters loses its advice; it keeps its place, so index 5 is the same line as above.
    story.IsOpen = story.HasButtons = false;
    EXPECT_EQ(tell()[0], "Готово заранее: общее, серия 2");
    EXPECT_EQ(tell()[5], "Открыты для игроков, но не собраны серии: 3");
}

} // namespace
