/*
 * Builds one short story, publishes it and reads it back as a player would, to pin down what
 * reaches players when content is incomplete, lost, moved or rewritten. A test edits the fixture's
 * content lists, runs jobs that write under lamplight/AssetBundles, and publishes from there to
 * lamplight/bundles, into the catalogue Test or Prod. What the tool said comes from its log and
 * the thrown error; what is out comes from the published manifest or from a newly made player. The
 * order of calls matters: a job takes the content as it is when it runs, and a chapter can't go
 * out before what the story's chapters share.
 */
#include "tests/builder/BuilderFixture.h"

#include "builder/BuildAll.h"
#include "builder/BuilderSettings.h"
#include "builder/catalogues/MenuAssetsDownloader.h"
#include "builder/catalogues/OutfitsAssetsDownloader.h"
#include "characters/LookItems.h"
#include "content/bundles/TextTables.h"
#include "core/AppSettingsConfig.h"
#include "server/IAppServerService.h"
#include "story/model/SlideDto.h"

using namespace Code;
using namespace testing;

namespace {

// What a content writer leaves out or changes, and what readers have of it afterwards.
struct PublishingTest : BuilderFixture
{
    // The lists are named by these numbers: Chapters/4 and Items/4 belong to the story, Slides/401
    // to the chapter. Slide ids continue the chapter's, so the first is 401001.
    static constexpr int StoryId = 4, ChapterId = 401;

    // Leaves slides 401001 to 401003. The tests count on that: they take slides by index up to 2
    // and use 401004 as the id of a new one.
    PublishingTest() { content.Shorten(ChapterId, 3); }

    // Makes what the story's chapters share, in one language. The story is asked for again with
    // each call, so an edit of the lists made just before counts. A failed job comes out of Finish
    // as an exception, which some tests expect.
    void BuildCommon(const QString& locale = "ru")
    {
        Finish(Builder().DownloadCommonFiles(Story(StoryId), {.Locale = locale}, {}, {}));
    }
    void BuildChapter(int id, const DownloadParam& param = {})
    {
        // The method hides the fixture's of the same name, so the call has to be qualified.
        BuilderFixture::BuildChapter(Story(StoryId), id, param);
    }
    // What the tool says when something stays out.
    QString Publish()
    {
        // Declared before the subscription that writes into it, so it is still there for whatever
        // is logged until the subscription ends.
        QStringList said;
        const auto listening =
            tool->Get<JobLog>().Written.Subscribe([&](const JobLog::Line& line) { said += line.Text; });
        const auto publishing = Builder().Publish(Story(StoryId).Story, {});
        // Settled waits for the end without raising a failure. That leaves it to Result() inside
        // the try, where it can be turned into text.
        Finish(Settled(publishing));
        try {
            // Success gives an empty string even if lines were logged meanwhile, so a test that
            // wants those listens to the log itself.
            publishing.Result();
            return {};
        } catch (const std::exception& error) {
            return said.join('\n') + '\n' + error.what();
        }
    }
    // The line of a slide from a player made for this call, so nothing loaded earlier can answer.
    // A chapter that doesn't open gives an empty string. The default slide serves for chapter 402
    // too, since EnterAnew copies slides with their ids.
    QString Line(int chapter, const QString& locale, BundlesDeploy catalogue = BundlesDeploy::Prod, int slide = 401001)
    {
        BundledGame player(*this, false, {.ContentDelivery = ContentDelivery::Bundles, .BundlesDeploy = catalogue});
        return player.Open(chapter) ? player.Bundles().GetText("replicas", slide, locale) : "";
    }
    // Ids in the order of the published list, which ElementsAre compares too. Before the first
    // publication there is no list, and that counts as no chapters. Chapters that are published
    // but still hidden are in it as well.
    std::vector<int> PublishedChapters(const QString& catalogue = "Prod") const
    {
        const auto path = folder.filePath("lamplight/bundles/" + catalogue + "/Android/TLT/StoryBundlesManifest.json");
        std::vector<int> ids;
        if (!QFile::exists(path))
            return ids;
        const auto list = Json::Read<StoryBundlesManifest>(ReadFile(path)).value();
        for (const auto& chapter : list.ChapterBundles)
            ids.push_back(chapter.ChapterId);
        return ids;
    }
    // Gives the chapter another id and place, as if it had been entered again. Its lists are
    // copied, so the old ones remain under the old id and the slides inside keep theirs:
    // Slides/402 still begins with 401001. QFile::copy doesn't overwrite, so a list already there
    // under the new id would stay.
    void EnterAnew(int chapter, int newId, int order) const
    {
        content.Change("Chapters/4", [&](auto& record) {
            if (record["id"].Int() == chapter)
                record.Set("id", newId), record.Set("order", order);
        });
        for (const char* list : {"Slides/%1", "Slides/%1.en", "Emotions/%1", "Bodies/%1"})
            QFile::copy(content.ListPath(QString(list).arg(chapter)), content.ListPath(QString(list).arg(newId)));
    }
    void EnterSlidesAnew() const
    {
        // Moves the ids up by 500: 401001 becomes 401501 and points to 401502, however many
        // successors it had. A slide without successors stays an end. The texts don't change, so a
        // line can still be recognised under its new id.
        content.Change("Slides/401", [](auto& slide) {
            const int id = slide["id"].Int() + 500;
            slide.Set("id", id);
            if (!slide["childs"].Items().empty())
                slide.Set("childs", Json::Value::Array({Json::Value::Object({{"id", id + 1}})}));
        });
    }
    // Writes the English list alone and gives its slides one and the same text, so the translation
    // changes while the original stays.
    void Translate(int chapter, const QString& text) const
    {
        const auto path = content.ListPath(QString("Slides/%1.en").arg(chapter));
        auto slides = Json::Read<Json::Value>(ReadFile(path)).value();
        for (auto& slide : slides.EditItems())
            slide.Set("text", text);
        WriteFile(path, Json::Write(slides));
    }
    void Say(int chapter, const QString& text) const
    {
        // Change reaches the English list as well as the Russian one: a test below renames a thing
        // this way and reads the new name in English. Where the two texts are to differ, Translate
        // has to come after this.
        content.Change(QString("Slides/%1").arg(chapter), [&](auto& slide) { slide.Set("text", text); });
    }
    void AddHiddenChapter(const char* titlePicture) const
    {
        auto chapters = Json::Read<Json::Value>(ReadFile(content.ListPath("Chapters/4"))).value();
        // A copy of the first chapter's record, so what isn't set here is as in chapter 401. Just
        // the record is added; a test that wants the chapter to have slides writes Slides/402
        // itself.
        chapters.Add(Json::Value(chapters[0])
                .Set("id", 402)
                .Set("order", 2)
                .Set("enabled", false)
                .Set("background", titlePicture));
        WriteFile(content.ListPath("Chapters/4"), Json::Write(chapters));
    }
    void WorkWith(AdminPanelDeploy deployment, BundlesDeploy catalogue)
    {
        // The deployment says whose content is read, the catalogue where it is published. The
        // first has to be told to the settings, the service and the fixture's content alike, or
        // the tool would ask for one content while the test edits another. Later edits stay within
        // the chosen deployment: a chapter renumbered under Test is still 401 under Prod.
        auto& settings = tool->Get<AppSettingsConfig>();
        settings.AdminPanelDeploy = deployment;
        settings.BundlesDeploy = catalogue;
        tool->Get<IAppServerService>().SetAdminPanelDeploy(deployment);
        content.Deploy(NameOf(deployment));
    }
};

TEST_F(PublishingTest, WhatNobodyCouldOpenStaysOutAndTheMissingJobIsNamed)
{
    // Jobs are named with the chapter's place, so 401 is «серию 1». The refusals follow the order
    // in which things are needed: English alone is enough neither for the chapter nor for the
    // shared part, and once that is there in Russian, the Russian chapter is asked for next.
    BuildChapter(ChapterId, {.Locale = "en"});
    EXPECT_TRUE(Publish().contains("«Общее для истории»"));
    BuildCommon("en");
    EXPECT_TRUE(Publish().contains("«Общее для истории»"));
    BuildCommon();
    EXPECT_TRUE(Publish().contains("«Собрать серию 1 (ru)»"));
    EXPECT_THAT(PublishedChapters(), IsEmpty());
    BuildChapter(ChapterId);
    EXPECT_EQ(Publish(), "");
    EXPECT_NE(Line(ChapterId, "ru"), "");
}

TEST_F(PublishingTest, ATranslationComesWithAllItsLines)
{
    BuildCommon();
    BuildChapter(ChapterId);
    // English without its replicas: a translation that has no lines. Publish then names three
    // things that help, the switch for replicas, the English chapter and the English shared part.
    BuildChapter(ChapterId, {.IsReplicaText = false, .Locale = "en"});
    auto said = Publish();
    EXPECT_TRUE(
        said.contains("нет реплик") && said.contains("«Реплики», «Собрать серию 1 (en)», «Перевод общего (en)»"))
        << said.toStdString();
    const auto russian = Line(ChapterId, "ru");
    EXPECT_EQ(Line(ChapterId, "en"), russian) << "until it is translated";

    BuildCommon("en");
    BuildChapter(ChapterId, {.Locale = "en"});
    EXPECT_EQ(Publish(), "");
    const auto english = Line(ChapterId, "en");
    EXPECT_NE(english, russian);

    // A new slide waits for its translation; who reads in English goes on doing so.
    EnterSlidesAnew();
    // Now only the Russian half has the ids 401501 to 401503. Published alone, it would leave the
    // English lines to slides that no longer exist, so the chapter stays out there with slide
    // 401001 and its old translation.
    BuildChapter(ChapterId);
    said = Publish();
    EXPECT_TRUE(said.contains("Серия 1 остаётся как была") && said.contains("«Собрать серию 1 (en)»"))
        << said.toStdString();
    EXPECT_EQ(Line(ChapterId, "en"), english);
    BuildChapter(ChapterId, {.Locale = "en"});
    EXPECT_EQ(Publish(), "");
    // The texts were never changed, so the old English line is expected under the new id.
    EXPECT_EQ(Line(ChapterId, "en", BundlesDeploy::Prod, 401501), english);
}

TEST_F(PublishingTest, RussianTextsAreNoTranslation)
{
    const auto path = content.ListPath("Slides/401.en");
    const auto english = ReadFile(path);
    const auto build = [this] { Finish(Builder().Build(Story(StoryId), {})); };
    const auto isTranslated = [this] {
        // Looked up by the bundle's name in the raw list: without a translation there has to be no
        // bundle at all, not one filled with Russian texts.
        return ReadFile(folder.filePath("lamplight/bundles/Prod/Android/TLT/StoryBundlesManifest.json"))
            .contains("chapter_localized_texts_en");
    };
    // Two ways to have no translation: the English list repeats the Russian one, and then there is
    // no English list, where the server answers with the original.
    WriteFile(path, ReadFile(content.ListPath("Slides/401")));
    build();
    QFile::remove(path);
    build();
    EXPECT_FALSE(isTranslated());
    WriteFile(path, english);
    build();
    EXPECT_TRUE(isTranslated());

    // Whoever reads it goes on doing so.
    QFile::remove(path);
    EnterSlidesAnew();
    // The slide ids are new and the English list is gone, so the former translation fits no slide.
    // As English is already published, the build fails rather than take it from its readers, who
    // still see the first line of the saved list.
    EXPECT_THROW(build(), std::runtime_error);
    EXPECT_EQ(Line(ChapterId, "en"), Json::Read<Json::Value>(english).value()[0]["text"].Text());
}

TEST_F(PublishingTest, WhatTheStudioLosesItsReadersKeep)
{
    // One thing in both languages, so that a translation shared by the chapters is tried along
    // with the one inside a chapter.
    WriteFile(content.ListPath("Items/4"), R"([{"id": 1, "name": "Билет", "sprite": "/img/icon/heart.webp"}])");
    WriteFile(content.ListPath("Items/4.en"), R"([{"id": 1, "name": "Ticket"}])");
    QString said;
    const auto listening =
        tool->Get<JobLog>().Written.Subscribe([&](const JobLog::Line& line) { said += line.Text + '\n'; });
    const auto build = [&] {
        // Forgetting what was said before keeps the message of one loss from passing for that of
        // the next, as the same table is lost four times.
        tool->Get<JobLog>().BeginRun();
        said.clear();
        // A broken list may fail the build. That doesn't matter here: what counts is what was told
        // and what can still be read.
        Finish(Settled(Builder().Build(Story(StoryId), {})));
    };
    const auto read = [this] {
        BundledGame player(*this);
        EXPECT_TRUE(player.Open(ChapterId));
        auto& texts = player.Bundles();
        // Two slides and the thing, because one of the losses empties just the first record while
        // the others take the whole table.
        return texts.GetText("replicas", 401001, "en") + '/' + texts.GetText("replicas", 401002, "en") + '/' +
               texts.GetText("items_localized", 1, "en");
    };
    build();
    const auto before = read();
    EXPECT_TRUE(before.endsWith("/Ticket"));
    // The file is gone, has no records, is cut short by 20 bytes so that it is no longer valid
    // JSON, or has a first record without a text. The last one sets both fields, as slides are
    // read by their text and things by their name; a name of one space has to count as empty too.
    const std::function<void(const QString&)> losses[] = {
        [](const QString& path) { QFile::remove(path); },
        [](const QString& path) { WriteFile(path, "[]"); },
        [](const QString& path) { WriteFile(path, ReadFile(path).chopped(20)); },
        [](const QString& path) {
            auto records = Json::Read<Json::Value>(ReadFile(path)).value();
            records.EditItems()[0].Set("text", "").Set("name", " ");
            WriteFile(path, Json::Write(records));
        },
    };
    // Two tables with four losses make eight builds, each starting from a whole table. The first
    // pair is spelled out because it settles the type for the braces after it.
    for (const auto& [table, told] : {std::pair("Slides/401", "Slides/401 (en)"), {"Items/4", "Items/4 (en)"}})
        for (const auto& lose : losses) {
            const auto path = content.ListPath(table + QString(".en")), whole = path + ".whole";
            QFile::copy(path, whole);
            lose(path);
            build();
            EXPECT_TRUE(said.contains(told)) << said.toStdString();
            EXPECT_EQ(read(), before) << table;
            // QFile::rename doesn't replace an existing file, so the damaged one has to go first.
            // Where the loss was the removal itself, this does nothing.
            QFile::remove(path);
            QFile::rename(whole, path);
        }

    // What isn't lost, but written anew.
    Say(ChapterId, "Заново");
    Translate(ChapterId, "Anew");
    content.Change("Items/4", [](auto& thing) { thing.Set("name", "Token"); });
    build();
    EXPECT_EQ(read(), "Anew/Anew/Token");

    // No translation is read as that of another text, or of none.
    for (const char* russian : {"Жетон", ""}) {
        // Starts from Token in both tables, which counts as English although it equals the
        // original. Then the Russian name stands in both: for «Жетон» the old Token mustn't be
        // shown, as it translated something else, and the gap is told. An empty name leaves
        // nothing to translate and nothing to tell, hence the check on the first character.
        content.Change("Items/4", [](auto& thing) { thing.Set("name", "Token"); });
        build();
        EXPECT_EQ(read(), "Anew/Anew/Token");
        content.Change("Items/4", [=](auto& thing) { thing.Set("name", russian); });
        build();
        EXPECT_EQ(read(), QString("Anew/Anew/") + TextTables::NoLocalization) << russian;
        EXPECT_EQ(said.contains("Items/4 (en): нет перевода, и игроки увидят по-русски «Жетон»"), *russian != 0)
            << said.toStdString();
    }
}

TEST_F(PublishingTest, ASlideOfWhichOnlyTheSpeakersNameIsKeptIsToldAsRussian)
{
    Finish(Builder().Build(Story(StoryId), {}));
    // Edits one slide of one table, unlike content.Change, so that the Russian and the English
    // side can differ.
    const auto change = [this](const char* table, int slide, const std::function<void(Json::Value&)>& edit) {
        auto slides = Json::Read<Json::Value>(ReadFile(content.ListPath(table))).value();
        edit(slides.EditItems()[slide]);
        WriteFile(content.ListPath(table), Json::Write(slides));
    };
    // Slide 401002 gets a new Russian line; then 401002 and 401003 lose their English one together
    // with the speaker's names. For 401003 the original is unchanged, so the former translation
    // still fits and stays. For 401002 it would translate a line that is gone, so readers get
    // Russian.
    change("Slides/401", 1, [](auto& slide) { slide.Set("text", "Заново"); });
    for (const int lost : {1, 2})
        change("Slides/401.en", lost,
            [](auto& slide) { slide.Set("text", "").Set("speaker_name", "").Edit("character").Set("name", ""); });
    QString said;
    const auto listening =
        tool->Get<JobLog>().Written.Subscribe([&](const JobLog::Line& line) { said += line.Text + '\n'; });
    // Just the English half is built, and it still has to notice that a Russian line has changed
    // since.
    BuildChapter(ChapterId, {.Locale = "en"});
    EXPECT_TRUE(said.contains("Slides/401 (en): перевод пропал, и читатели видят прежний, слайды: 401003\n") &&
                said.contains("Slides/401 (en): не переведено, и читатели увидят русский текст, слайды: 401002\n"))
        << said.toStdString();
}

// The content server gives it where there is none.
TEST_F(PublishingTest, TheEnglishTableIsNoTranslationIntoAnotherLanguage)
{
    // Spanish isn't among the languages that are made. That sets it apart from Turkish below: it
    // has no text of its own to keep.
    tool->Get<BuilderSettings>().Translations = {"en", "tr"};
    const auto write = [this](const char* list, const char* ticket) {
        const auto thing = Json::Value::Object({{"id", 1}, {"name", ticket}, {"sprite", "/img/icon/heart.webp"}});
        WriteFile(content.ListPath(list), Json::Write(Json::Value::Array({thing})));
    };
    const auto read = [this](const char* language) {
        BundledGame player(*this);
        EXPECT_TRUE(player.Open(ChapterId));
        return player.Bundles().GetText("items_localized", 1, language);
    };
    write("Items/4", "Билет");
    write("Items/4.en", "Ticket");
    Finish(Builder().Build(Story(StoryId), {}));
    EXPECT_EQ(read("tr"), "Ticket");
    write("Items/4.tr", "Bilet");
    Finish(Builder().Build(Story(StoryId), {}));
    // From here on the server offers the English text for Turkish, and that is now Token. Taking
    // it for a translation would replace «Bilet», so the former text has to stay. Spanish, which
    // was never made, does follow English to Token.
    QFile::remove(content.ListPath("Items/4.tr"));
    write("Items/4.en", "Token");
    QString said;
    const auto listening =
        tool->Get<JobLog>().Written.Subscribe([&](const JobLog::Line& line) { said += line.Text + '\n'; });
    Finish(Builder().Build(Story(StoryId), {}));
    EXPECT_EQ(read("tr") + '/' + read("es"), "Bilet/Token");
    EXPECT_TRUE(said.contains("Items/4 (tr): перевод пропал, и игроки видят прежний: «Bilet»")) << said.toStdString();
}

TEST_F(PublishingTest, ATranslationGoesWithTheLinesThatItWasMadeFrom)
{
    const auto build = [this](const QString& locale) { BuildChapter(ChapterId, {.Locale = locale}); };
    for (const char* locale : {"ru", "en"})
        BuildCommon(locale), build(locale);
    EXPECT_EQ(Publish(), "");
    const auto english = Line(ChapterId, "en");
    // Swaps the lines of slides 401001 and 401002 in both languages. The ids stay, so a stale
    // translation can't be found by them, only by the text that it was made from. A second call
    // restores the first state, which is why the old English line is expected again further down.
    const auto exchangeLines = [this] {
        for (const char* table : {"Slides/401", "Slides/401.en"}) {
            auto slides = Json::Read<Json::Value>(ReadFile(content.ListPath(table))).value();
            // A copy, taken before the first slide is overwritten.
            const auto first = slides[0]["text"];
            slides.EditItems()[0].Set("text", slides[1]["text"]);
            slides.EditItems()[1].Set("text", first);
            WriteFile(content.ListPath(table), Json::Write(slides));
        }
    };
    exchangeLines();
    // If this went out alone, both slides would show the English line of the other.
    build("ru");
    auto said = Publish();
    EXPECT_TRUE(said.contains("Серия 1 остаётся как была") && said.contains("«Собрать серию 1 (en)»"))
        << said.toStdString();
    build("en");
    EXPECT_EQ(Publish(), "");
    EXPECT_NE(Line(ChapterId, "en"), english);

    exchangeLines();
    // The same the other way round: now the English half is ahead, and the Russian job is the one
    // named.
    build("en");
    said = Publish();
    EXPECT_TRUE(said.contains("«Собрать серию 1 (ru)»")) << said.toStdString();
    build("ru");
    EXPECT_EQ(Publish(), "");
    EXPECT_EQ(Line(ChapterId, "en"), english);

    Say(ChapterId, "Исправлено"); // each can still be corrected alone
    // A corrected line isn't a moved one. The new text was no other slide's line before, so the
    // English made earlier is let through beside it.
    build("ru");
    EXPECT_EQ(Publish(), "");
    EXPECT_EQ(Line(ChapterId, "ru"), "Исправлено");
    Translate(ChapterId, "Corrected");
    build("en");
    EXPECT_EQ(Publish(), "");
    EXPECT_EQ(Line(ChapterId, "en"), "Corrected");
}

// The lines of a slide that has moved stand under another's id.
TEST_F(PublishingTest, AChapterComesWithItsTranslationsOrStaysAsItWas)
{
    const auto build = [this] { Finish(Settled(Builder().Build(Story(StoryId), {}))); };
    const auto read = [this] { return Line(ChapterId, "ru") + '/' + Line(ChapterId, "en"); };
    build();
    const auto before = read();
    for (const char* table : {"Slides/401", "Slides/401.en"}) {
        auto slides = Json::Read<Json::Value>(ReadFile(content.ListPath(table))).value();
        // The first slide takes the second's line in both languages, so a language that came alone
        // would show in read().
        slides.EditItems()[0].Set("text", slides[1]["text"]);
        WriteFile(content.ListPath(table), Json::Write(slides));
    }
    // The first fault breaks the English half, the second the chapter's music, which has no
    // language. Both end a build of which a part may already be done.
    for (const char* lost : {"Slides/401?locale=en", "tram.mp3"}) {
        server.Fail({.path = lost, .status = 404, .times = 0});
        build();
        EXPECT_EQ(read(), before) << lost;
        server.EndFaults();
        // The fault is over, but nothing is built again. What the failed build had made mustn't go
        // out now as if it were whole.
        Publish();
        EXPECT_EQ(read(), before) << "also with the next publication, without " << lost;
    }
    build();
    // The languages are compared one by one, as the joined text would differ even if one had
    // stayed behind. The section from 0 to 0 is the part before the slash, the one from 1 the
    // rest.
    EXPECT_NE(Line(ChapterId, "ru"), before.section('/', 0, 0));
    EXPECT_NE(Line(ChapterId, "en"), before.section('/', 1));
}

TEST_F(PublishingTest, WhatChaptersShareComesWithItsTranslationsOrStaysAsItWas)
{
    const auto build = [this] { Finish(Settled(Builder().Build(Story(StoryId), {}))); };
    const auto read = [this] {
        BundledGame player(*this);
        EXPECT_TRUE(player.Open(ChapterId));
        const auto coat = player.Bundles().GetCostumesDto(StoryId)->front();
        // The name from the costume itself beside the one from the English texts, so a new
        // original next to an old translation would be seen.
        return coat.name + '/' + player.Bundles().GetText("costumes_localized", coat.id, "en");
    };
    build();
    const auto before = read();
    content.Change("Costumes/4", [](auto& costume) { costume.Set("name", "Cape"); });
    // Both tables say Cape, but the English one can't be fetched, so the Russian one has to wait
    // with it.
    server.Fail({.path = "Costumes/4?locale=en", .status = 404, .times = 0});
    build();
    EXPECT_EQ(read(), before);
    server.EndFaults();

    // A language that players never had holds nothing back.
    auto& translations = tool->Get<BuilderSettings>().Translations;
    // Spanish stands first in the list, ahead of the languages that players have, and its failure
    // still mustn't stop those.
    translations.insert(translations.begin(), "es");
    server.Fail({.path = "Costumes/4?locale=es", .status = 404, .times = 0});
    build();
    EXPECT_EQ(read(), "Cape/Cape");
}

// The thing's picture is missing, so what the chapters share stays as it was.
TEST_F(PublishingTest, AChapterWaitsForTheThingsThatItsSlidesName)
{
    const auto build = [this] { Finish(Settled(Builder().Build(Story(StoryId), {}))); };
    // Lists thing 1 and the given one, and lets slide 401002 offer these and 77, which is in no
    // list. The choices lead to 401003, so the slide's own successors are dropped. With thing 3
    // the choices get the ids 91, 93 and 167.
    const auto offer = [this](int thing, const char* icon) {
        const auto things = Json::Value::Array(
            {Json::Value::Object({{"id", 1}, {"name", "Ключ"}, {"sprite", "/img/icon/item_key.webp"}}),
                Json::Value::Object({{"id", thing}, {"name", "Письмо"}, {"sprite", icon}})});
        WriteFile(content.ListPath("Items/4"), Json::Write(things));
        content.Change("Slides/401", [=](auto& slide) {
            if (slide["id"].Int() != 401002)
                return;
            auto choices = Json::Value::Array();
            for (const int item : {1, thing, 77}) // the last one is the writer's mistake
                choices.Add(Json::Value::Object({{"id", 90 + item}, {"item_id", item}, {"slide", 401003}}));
            slide.Set("items_choices", choices).Set("childs", Json::Value::Array());
        });
    };
    const auto offered = [this] {
        BundledGame player(*this);
        EXPECT_TRUE(player.Open(ChapterId));
        std::vector<int> things;
        for (const auto& choice : player.Bundles().GetSlidesDto(StoryId)->at(1).items_choices)
            things.push_back(choice.item_id);
        return things;
    };
    build();
    offer(3, "/img/icon/none.webp"); // the story's first
    build();
    // Thing 3 can't be taken in without its picture, and no things are published yet. A chapter
    // with these choices would offer what players don't have, so it stays as it was, without
    // choices.
    EXPECT_THAT(offered(), IsEmpty());
    offer(2, "/img/icon/item_letter.webp");
    build();
    // 77 doesn't hold the chapter back: it waits for things that are listed but not yet published,
    // and this one isn't listed at all.
    EXPECT_THAT(offered(), ElementsAre(1, 2, 77));
    // Now things are published, but 3 isn't among them, so the chapter with 1 and 2 remains. Once
    // the picture is there, the thing and the chapter can change together.
    offer(3, "/img/icon/none.webp");
    build();
    EXPECT_THAT(offered(), ElementsAre(1, 2, 77));
    offer(3, "/img/icon/item_letter.webp");
    build();
    EXPECT_THAT(offered(), ElementsAre(1, 3, 77));
}

TEST_F(PublishingTest, AChapterIsFoundByItsIdWhateverItsPlace)
{
    BuildCommon();
    BuildChapter(ChapterId);
    EXPECT_EQ(Publish(), "");
    // The place is the same as before, but it is another chapter. It mustn't be taken for the
    // published 401, which leaves the list.
    EnterAnew(ChapterId, 402, 1);
    Say(402, "Заново");
    BuildChapter(402);
    EXPECT_EQ(Publish(), "");
    EXPECT_THAT(PublishedChapters(), ElementsAre(402));
    EXPECT_EQ(Line(402, "ru"), "Заново");

    // Another comes first, and only that is built.
    content.Change("Chapters/4", [](auto& record) { record.Set("order", 2); });
    auto chapters = Json::Read<Json::Value>(ReadFile(content.ListPath("Chapters/4"))).value();
    auto first = chapters[0];
    // The lists under 401 are still there, as EnterAnew only copied them, so the new first chapter
    // has something to be built from.
    first.Set("id", 401), first.Set("order", 1);
    WriteFile(content.ListPath("Chapters/4"), Json::Write(Json::Value::Array({first, chapters[0]})));
    Say(401, "Пролог");
    BuildChapter(401);
    EXPECT_EQ(Publish(), "");
    EXPECT_EQ(Line(401, "ru"), "Пролог");
    // Chapter 402 was built while it was first and is now second. Had it been looked up by its
    // place, the new 401 would have been taken for it.
    EXPECT_EQ(Line(402, "ru"), "Заново");
}

TEST_F(PublishingTest, ReadersSeeWhatTheSwitchesWrite)
{
    // Gives slide 401002 a line and a single choice that leads to 401003.
    const auto setChoice = [&](const QString& text, const QString& line) {
        content.Change("Slides/401", [&](auto& slide) {
            if (slide["id"].Int() != 401002)
                return;
            slide.Set("text", line);
            slide.Set(
                "choices", Json::Value::Array({Json::Value::Object({{"id", 7}, {"text", text}, {"slide", 401003}})}));
        });
    };
    const auto read = [&] {
        BundledGame player(*this);
        EXPECT_TRUE(player.Open(ChapterId));
        const auto slide = player.Bundles().GetSlidesDto(StoryId)->at(1);
        // In published slides this field names the table of texts, not the line itself, which is
        // found there by the slide's id. An empty field means that the slide has no line.
        const auto line = slide.text.isEmpty() ? "" : player.Bundles().GetText(slide.text, slide.id, "ru");
        return slide.choices.front().text + '/' + line;
    };
    setChoice("Да", "");
    BuildCommon();
    BuildChapter(ChapterId);
    EXPECT_EQ(Publish(), "");
    EXPECT_EQ(read(), "Да/");
    setChoice("Нет", "Новая строка");
    // The slide had no line so far. Although the list of slides isn't made anew, its entry has to
    // learn that there is one now, or the new text would be stored and never shown.
    BuildChapter(ChapterId, {.IsSlides = false});
    EXPECT_EQ(Publish(), "");
    EXPECT_EQ(read(), "Нет/Новая строка");
    setChoice("Может быть", "Ещё одна");
    // Now the list is made again but not the lines and choices. These have to come from the
    // version before rather than be left out or taken from the new content.
    BuildChapter(ChapterId, {.IsReplicaText = false, .IsChoices = false});
    EXPECT_EQ(Publish(), "");
    EXPECT_EQ(read(), "Нет/Новая строка");
}

TEST_F(PublishingTest, LinesOfOtherSlidesWaitForTheListOfSlides)
{
    BuildCommon();
    BuildChapter(ChapterId);
    EXPECT_EQ(Publish(), "");
    const auto line = Line(ChapterId, "ru");
    auto slides = Json::Read<Json::Value>(ReadFile(content.ListPath("Slides/401"))).value();
    // A copy of the third slide under an id that the list of slides built before doesn't have.
    slides.Add(Json::Value(slides[2]).Set("id", 401004));
    WriteFile(content.ListPath("Slides/401"), Json::Write(slides));
    EXPECT_THROW(BuildChapter(ChapterId, {.IsSlides = false}), std::runtime_error) << "nobody would reach the new one";
    EnterSlidesAnew();
    // Now none of the ids is known: 401001 to 401004 have become 401501 to 401504.
    EXPECT_THROW(BuildChapter(ChapterId, {.IsSlides = false}), std::runtime_error);
    // The failed builds must have left nothing that this publication would pick up.
    Finish(Settled(Builder().Publish(Story(StoryId).Story, {})));
    EXPECT_EQ(Line(ChapterId, "ru"), line);
}

TEST_F(PublishingTest, WhatAStoryNoLongerHasIsntTakenOver)
{
    auto& films = tool->Get<BuilderSettings>().VideoClips;
    // A reference to the tool's own setting, so clearing it later is what the second build sees
    // and also what read() goes by.
    films = {{.StoryId = StoryId, .SlideId = 401001, .BundleName = "film", .Folder = "TLT/TLT_Common/films"}};
    const auto read = [&] {
        // Versions lie in numbered folders. The first build makes 1 and the second 2, so once the
        // films are cleared, 2 is the one to look at.
        const auto path =
            folder.filePath(QString("lamplight/AssetBundles/Prod/TLT/TLT_Common/%1/common_texts_tlt_common/")
                    .arg(films.empty() ? 2 : 1));
        return ReadFile(path + "video_clips_config.json");
    };
    BuildCommon();
    EXPECT_TRUE(read().contains("film"));
    films.clear();
    BuildCommon();
    // The file is written without entries: the film of version 1 isn't carried over into version
    // 2.
    EXPECT_EQ(read(), "{}");
}

TEST_F(PublishingTest, ContentIsTriedBeforeItsPlayersGetItAndUnfinishedContentNeverIs)
{
    WorkWith(AdminPanelDeploy::Test, BundlesDeploy::Test);
    // Under Test the chapter becomes 402, so a published list shows whose content it was made
    // from.
    EnterAnew(ChapterId, 402, 1);
    BuildCommon();
    BuildChapter(402);
    EXPECT_EQ(Publish(), "");
    EXPECT_THAT(PublishedChapters("Test"), ElementsAre(402));
    WorkWith(AdminPanelDeploy::Test, BundlesDeploy::Prod);
    // Content of the Test deployment is refused for the players' catalogue, and the message says
    // which one to choose.
    EXPECT_TRUE(Publish().contains("выберите каталог «Test»"));

    WorkWith(AdminPanelDeploy::Prod, BundlesDeploy::Test);
    BuildCommon();
    BuildChapter(ChapterId);
    EXPECT_EQ(Publish(), "");
    // The same catalogue now holds the content of Prod: 402 is gone from it, and nothing has
    // reached the players' one yet.
    EXPECT_THAT(PublishedChapters("Test"), ElementsAre(ChapterId));
    EXPECT_THAT(PublishedChapters(), IsEmpty());
    WorkWith(AdminPanelDeploy::Prod, BundlesDeploy::Prod);
    // Nothing is built in between, so what was tried is what players get.
    EXPECT_EQ(Publish(), "");
    EXPECT_THAT(PublishedChapters(), ElementsAre(ChapterId));
    const auto line = Line(ChapterId, "ru");
    EXPECT_NE(line, "");

    // Somebody else tries a new version of a chapter, and has made nothing else.
    QDir(folder.filePath("lamplight/AssetBundles")).removeRecursively();
    WorkWith(AdminPanelDeploy::Prod, BundlesDeploy::Test);
    Say(ChapterId, "Проба");
    // With the built files gone, the shared part exists only as published earlier. The chapter can
    // go out beside that, and the players' catalogue keeps the old line.
    BuildChapter(ChapterId);
    EXPECT_EQ(Publish(), "");
    EXPECT_EQ(Line(ChapterId, "ru"), line);
    EXPECT_EQ(Line(ChapterId, "ru", BundlesDeploy::Test), "Проба");
}

// Whoever can write to the content network can write anything into its lists.
TEST_F(PublishingTest, WhatAPublishedListNamesIsNeverLookedForInTheToolsFolders)
{
    const auto file = [&](const QString& path) { return folder.filePath("lamplight/" + path); };
    const auto build = [&] {
        BuildCommon();
        BuildChapter(ChapterId);
        return Publish();
    };
    EXPECT_EQ(build(), "");
    const auto path = file("bundles/Prod/Android/TLT/StoryBundlesManifest.json");
    const auto clean = ReadFile(path);
    // A folder of another story that was never published. It is really there, so the entry can't
    // be dropped merely because nothing is found.
    QDir().mkpath(file("AssetBundles/Prod/NEW/NEW_1/1/plans"));
    WriteFile(file("AssetBundles/Prod/NEW/NEW_1/1/plans/plans.json"), "{}");
    auto list = Json::Read<StoryBundlesManifest>(clean).value();
    const auto add = [&](const QString& name, const QString& url) {
        // A copy of a bundle that is properly listed, so the new entry differs from it only in
        // name and url.
        auto& bundle = list.CommonBundles.emplace_back(list.CommonBundles.front());
        bundle.BundleName = name;
        bundle.Url = url;
    };
    add("plans", "NEW/NEW_1/1/plans.bundle");
    add("nowhere", "TLT/TLT_Common/1/nowhere.bundle");
    for (auto& bundle : list.ChapterBundles.front().AssetBundles) {
        bundle.Url = "NEW/NEW_1/1/plans.bundle";
        // The largest number that fits, 4294967295. One more would wrap round to 0, so counting on
        // from it gives no newer version.
        bundle.LastVersion = bundle.FolderVersion = std::numeric_limits<uint32_t>::max();
    }
    WriteFile(path, Json::Write(list));

    Say(ChapterId, "Заново");
    EXPECT_EQ(build(), "");
    // The list gave the chapter's bundles a foreign url, so the new line can only come from what
    // was built for the story.
    EXPECT_EQ(Line(ChapterId, "ru"), "Заново");
    EXPECT_FALSE(QDir(file("bundles/Prod/Android/NEW")).exists());
    // The entries must be in neither list: not in the tool's own, and not in the published one,
    // which this publication has written anew.
    for (const char* trace : {"NEW", "nowhere"}) {
        EXPECT_FALSE(ReadFile(file("AssetBundles/Prod/TLT/StoryBundlesManifest.json")).contains(trace)) << trace;
        EXPECT_FALSE(ReadFile(path).contains(trace)) << trace;
    }

    // Puts back the list of the first publication, which knows less than the tool has made since.
    // The next version still has to reach readers.
    WriteFile(path, clean);
    Say(ChapterId, "Ещё раз");
    EXPECT_EQ(build(), "");
    EXPECT_EQ(Line(ChapterId, "ru"), "Ещё раз");
}

// They had taken over what the content network's lists named.
TEST_F(PublishingTest, OfAListFromBeforeCountsWhatIsTheStorysAndIsThere)
{
    BuildCommon();
    BuildChapter(ChapterId);
    const auto path = folder.filePath("lamplight/AssetBundles/Prod/TLT/StoryBundlesManifest.json");
    // Kept as bytes, because the published list is expected to be exactly this one.
    const auto own = ReadFile(path);
    auto list = Json::Read<StoryBundlesManifest>(own).value();
    QDir().mkpath(folder.filePath("lamplight/AssetBundles/Prod/NEW/NEW_1/1/plans"));
    // Another story's folder, the same folder reached by a step up from the story's own, and a
    // place that is the story's but has nothing in it. The second begins with TLT/, so looking at
    // the beginning of the url isn't enough.
    for (const char* url : {"NEW/NEW_1/1/plans.bundle", "TLT/../NEW/NEW_1/1/plans.bundle", "TLT/TLT_1/7/none.bundle"}) {
        auto& bundle = list.CommonBundles.emplace_back(list.CommonBundles.front());
        bundle.BundleName = bundle.Url = url;
    }
    WriteFile(path, Json::Write(list));
    EXPECT_EQ(Publish(), "");
    EXPECT_EQ(ReadFile(folder.filePath("lamplight/bundles/Prod/Android/TLT/StoryBundlesManifest.json")), own);
}

TEST_F(PublishingTest, AllHasWhatPlayersSeeAndIsReadyForWhatComesOut)
{
    content.Change("Stories", [](auto& story) { story.Set("enabled", story["id"].Int() == StoryId); });
    auto chapters = Json::Read<Json::Value>(ReadFile(content.ListPath("Chapters/4"))).value();
    auto unfinished = chapters[0]; // it has no slides yet
    unfinished.Set("id", 402), unfinished.Set("order", 2), unfinished.Set("enabled", false);
    chapters.Add(unfinished);
    WriteFile(content.ListPath("Chapters/4"), Json::Write(chapters));
    // Empty lists can be read and hold nothing that would have to be made, so what is unfinished
    // is the chapter without slides.
    for (const char* list : {"Emotions/402", "Bodies/402", "WardrobeEntities", "WardrobeEntities.en",
             "PackWardrobeEntities", "PackWardrobeEntities.en", "PosterCarousel"})
        WriteFile(content.ListPath(list), "[]");
    EXPECT_NO_THROW(Finish(BuildAll(*tool)));
    EXPECT_THAT(PublishedChapters(), ElementsAre(ChapterId));
    // With slides the chapter is whole and gets published beside the other, though still hidden.
    // The log says what brings it out.
    QFile::copy(content.ListPath("Slides/401"), content.ListPath("Slides/402"));
    QString said;
    const auto listening = tool->Get<JobLog>().Written.Subscribe([&](const JobLog::Line& line) { said += line.Text; });
    EXPECT_NO_THROW(Finish(BuildAll(*tool)));
    EXPECT_THAT(PublishedChapters(), ElementsAre(ChapterId, 402));
    EXPECT_TRUE(said.contains("Скрыты серии: 2. Чтобы серия вышла, поставьте ей \"enabled\": true"));
    WriteFile(content.ListPath("Chapters/4"), ""); // somebody is just writing it
    // An empty file mustn't be read as a story without chapters, which would take both from the
    // players. The run fails and the published list stays.
    EXPECT_THROW(Finish(BuildAll(*tool)), std::runtime_error);
    EXPECT_THAT(PublishedChapters(), ElementsAre(ChapterId, 402));
}

TEST_F(PublishingTest, WhatAHiddenChapterLacksIsToldAndKeepsNothingFromPlayers)
{
    AddHiddenChapter("/img/bg/none.webp");
    // The emotion has an id and nothing more, so it is told by its row. With the pictures, the
    // film and the slides that lack too, none of this concerns chapter 401, which has to come out
    // regardless.
    WriteFile(content.ListPath("Emotions/402"), R"([{"id": "calm"}])");
    WriteFile(content.ListPath("Items/4"), R"([{"id": 1, "name": "Билет", "sprite": "/img/icon/none.webp"}])");
    tool->Get<BuilderSettings>().VideoClips = {{.StoryId = StoryId,
        .SlideId = 402001,
        .BundleName = "film",
        .Folder = "TLT/films",
        .Film = "video/none.webm"}};
    QString said;
    const auto listening =
        tool->Get<JobLog>().Written.Subscribe([&](const JobLog::Line& line) { said += line.Text + '\n'; });
    EXPECT_NO_THROW(Finish(Builder().Build(Story(StoryId), {})));
    EXPECT_THAT(PublishedChapters(), ElementsAre(ChapterId)) << said.toStdString();
    for (const char* told : {"img/bg/none.webp (серия 2, background): нужно только скрытым сериям",
             "img/icon/none.webp (вещь 1): нужно только скрытым сериям", "(слайд 402001): нужно только скрытым сериям",
             "Emotions/402, строка 1", "Скрыты и ещё не готовы серии: 2"})
        EXPECT_TRUE(said.contains(told)) << told << "\n" << said.toStdString();

    // Nothing of what lacked has been supplied. The chapter merely isn't hidden any more, and that
    // alone turns what was told into a failure.
    content.Change("Chapters/4", [](auto& chapter) { chapter.Set("enabled", true); });
    EXPECT_THROW(BuildCommon(), std::runtime_error) << "players see it now";
}

TEST_F(PublishingTest, AHiddenChapterWaitsForItsTitlePictureAndItsFilm)
{
    AddHiddenChapter("");
    auto slides = Json::Read<Json::Value>(ReadFile(content.ListPath("Slides/401"))).value();
    // One slide is enough. It is numbered 402001, as the film's SlideId names it, and has no
    // successors, since those aren't in the list.
    slides.EditItems().resize(1);
    slides.EditItems()[0].Set("id", 402001).Set("childs", Json::Value::Array());
    WriteFile(content.ListPath("Slides/402"), Json::Write(slides));
    const auto isOut = [this](const char* titlePicture, const char* film) {
        content.Change("Chapters/4", [=](auto& chapter) {
            if (chapter["id"].Int() == 402)
                chapter.Set("background", titlePicture);
        });
        tool->Get<BuilderSettings>().VideoClips = {
            {.StoryId = StoryId, .SlideId = 402001, .BundleName = "film", .Folder = "TLT/films", .Film = film}};
        // Not settled, so a failure would end the test: a hidden chapter that has to wait is no
        // error.
        Finish(Builder().Build(Story(StoryId), {}));
        return std::ranges::count(PublishedChapters(), 402) > 0;
    };
    // First the picture lacks while the film is there, then the other way round, so either alone
    // is enough to hold the chapter back.
    EXPECT_FALSE(isOut("/img/bg/none.webp", "video/ballroom.webm"));
    EXPECT_FALSE(isOut("/img/bg/tram_night.webp", "video/none.webm"));
    EXPECT_TRUE(isOut("/img/bg/tram_night.webp", "video/ballroom.webm"));
}

// A costume that it offers, and that an outfit contains, has no picture yet.
TEST_F(PublishingTest, AHiddenChapterWaitsForItsClothesAndPlayersWaitForNothing)
{
    AddHiddenChapter("/img/bg/tram_night.webp");
    QFile::copy(content.ListPath("Slides/401"), content.ListPath("Slides/402"));
    content.Change("Slides/402", [](auto& slide) {
        // The costume is named by its id, which has to agree with the costume and the outfit added
        // below.
        slide.Set("wardrobe_on", true).Set("show_in_wardrobe", "clothes").Set("costumes", Json::Value::Array({41399}));
    });
    // Appends a changed copy of the first record, so that what isn't named stays as in a complete
    // one.
    const auto add = [this](const char* list, const std::function<void(Json::Value&)>& describe) {
        auto records = Json::Read<Json::Value>(ReadFile(content.ListPath(list))).value();
        auto added = records[0];
        describe(added);
        records.Add(added);
        WriteFile(content.ListPath(list), Json::Write(records));
    };
    add("Costumes/4", [](auto& costume) { costume.Set("id", 41399).Set("main", false).Set("price", 12); });
    // An outfit of the hidden chapter with that costume as a part, so one picture is needed by way
    // of both the slides and the outfit.
    add("WardrobeEntities", [](auto& outfit) {
        outfit.Set("id", 99).Set("story", 4).Set("chapter", 402);
        outfit.Edit("costume").Set("outfit_id", 41399);
    });
    const auto draw = [this](const char* picture) {
        content.Change("Costumes/4", [=](auto& costume) {
            if (costume["id"].Int() == 41399)
                for (auto& one : costume.Edit("sprites").EditItems())
                    one.Set("sprite", picture);
        });
    };
    // An article whose picture is never there. The chapter doesn't wait for it: 402 comes out
    // below while this stays as it is.
    const auto locked = Json::Value::Object({{"id", 4001}, {"category", 1}, {"title", "!"}, {"image", "/none.webp"}});
    WriteFile(content.ListPath("GlossaryArticles/4"), Json::Write(Json::Value::Array({locked})));
    const auto build = [this] { Finish(Settled(Builder().Build(Story(StoryId), {}))); };

    draw("/img/person/none.webp");
    build();
    EXPECT_THAT(PublishedChapters(), ElementsAre(ChapterId));
    draw("/img/icon/heart.webp");
    build();
    EXPECT_THAT(PublishedChapters(), ElementsAre(ChapterId, 402));

    draw("/img/person/none.webp");
    // The sale has the outfit's id, 99. That puts it before players in the shop whatever becomes
    // of the chapter, so the lacking picture is now an error.
    add("ShopWardrobeEntities", [](auto& sale) { sale.Set("id", 99); });
    EXPECT_THROW(BuildCommon(), std::runtime_error) << "players can buy it";
}

TEST_F(PublishingTest, AFigureOfAHiddenChapterIsOfferedOnceItIsWhole)
{
    const auto figures = [this] {
        Finish(Builder().DownloadCommonFiles(Story(1), {}, {}, {}));
        // Counts through the lists of each version made so far, so the 1 expected at the end also
        // says that the version before is without the figure.
        QByteArray favorites; // of each version
        for (QDirIterator files(folder.filePath("lamplight/AssetBundles"), {"wardrobe_favorites_config.json"},
                 QDir::Files, QDirIterator::Subdirectories);
            files.hasNext();)
            favorites += ReadFile(files.next());
        return favorites.count("\"id\":12199");
    };
    const auto add = [this](const char* picture) {
        content.Change("Bodies/104", [=](auto& body) {
            // Renumbers the main body of character 12 and leaves it a single picture. The second
            // call finds it again, as neither of the fields asked for has changed.
            if (body["character"].Int() == 12 && body["main"].Bool())
                body.Set("id", 12199).Set("sprite", picture).Set("sprites", Json::Value::Array());
        });
    };
    add("/img/person/none.webp");
    EXPECT_EQ(figures(), 0);
    add("/img/icon/heart.webp");
    EXPECT_EQ(figures(), 1);
}

// It may come out at any moment.
TEST_F(PublishingTest, AHiddenChapterKeepsItsTitlePictureUntilThereIsANewerOne)
{
    AddHiddenChapter("/img/bg/canal_night.webp");
    // Makes the shared part with or without hidden chapters, publishes it and asks a new player
    // for the title picture of 402. That chapter itself is never built here, so the picture can
    // come only from the shared part.
    const auto isShown = [this](bool areHiddenMade) {
        Finish(Builder().DownloadCommonFiles(Story(StoryId), {.IncludeHiddenChapters = areHiddenMade}, {}, {}));
        EXPECT_EQ(Publish(), "");
        BundledGame player(*this);
        return player.Open(ChapterId) && !Finish(player.Bundles().GetPreviewBackgroundSprite(402)).isNull();
    };
    BuildChapter(ChapterId);
    // Four states in turn: not made yet, made, not asked for but kept, and asked for with a
    // picture that can't be had, where the old one stays.
    EXPECT_FALSE(isShown(false));
    EXPECT_TRUE(isShown(true));
    EXPECT_TRUE(isShown(false));
    content.Change("Chapters/4", [](auto& chapter) {
        if (!chapter["enabled"].Bool())
            chapter.Set("background", "/img/bg/none.webp");
    });
    EXPECT_TRUE(isShown(true));
}

TEST_F(PublishingTest, WhetherChaptersHaveTheirTitlePicturesIsKnown)
{
    const auto enable = [this](bool isEnabled) {
        content.Change("Chapters/4", [=](auto& chapter) { chapter.Set("enabled", isEnabled); });
        return Story(StoryId);
    };
    // The story as it is while hidden; out below is taken after enabling. Each answer is asked
    // with the chapters as they were then.
    const auto hidden = enable(false);
    Finish(Builder().DownloadCommonFiles(hidden, {}, {}, {}));
    // A hidden chapter doesn't need its title picture for a yes. Once it is enabled, the same
    // files no longer suffice.
    EXPECT_TRUE(Finish(Builder().HaveTitlePictures(hidden.Story, hidden.Chapters, {})));
    const auto out = enable(true);
    EXPECT_FALSE(Finish(Builder().HaveTitlePictures(out.Story, out.Chapters, {})));
    Finish(Builder().DownloadCommonFiles(out, {}, {}, {}));
    EXPECT_TRUE(Finish(Builder().HaveTitlePictures(out.Story, out.Chapters, {})));

    // Another machine has published them, and now their list is lost.
    BuildChapter(ChapterId);
    EXPECT_EQ(Publish(), "");
    ASSERT_TRUE(QDir(folder.filePath("lamplight/AssetBundles")).removeRecursively());
    server.Fail({.path = "preview_configs", .status = 404, .times = 0});
    // Neither the tool's files nor the published list can tell now. The answer is no rather than a
    // failure, and the pictures can be made again, as the last step does while that list still
    // can't be fetched.
    EXPECT_FALSE(Finish(Builder().HaveTitlePictures(out.Story, out.Chapters, {})));
    std::stop_source calledOff;
    const auto asking = Builder().HaveTitlePictures(out.Story, out.Chapters, calledOff.get_token());
    calledOff.request_stop();
    // Being called off isn't an answer. A plain no would say that the pictures aren't there.
    EXPECT_THROW(Finish(asking), Cancelled);
    EXPECT_NO_THROW(Finish(Builder().DownloadCommonFiles(out, {}, {}, {})));
}

TEST_F(PublishingTest, ANewThingWithoutItsTranslationIsTold)
{
    for (const char* locale : {"ru", "en"})
        BuildCommon(locale), BuildChapter(ChapterId, {.Locale = locale});
    QString said;
    const auto listening =
        tool->Get<JobLog>().Written.Subscribe([&](const JobLog::Line& line) { said += line.Text + '\n'; });
    EXPECT_EQ(Publish(), "");
    EXPECT_FALSE(said.contains("Перевод общего"));
    for (const char* list : {"Costumes/4", "Costumes/4.en"}) {
        auto costumes = Json::Read<Json::Value>(ReadFile(content.ListPath(list))).value();
        // The English list has the new costume too, but under its Russian name, so it is listed
        // there and still not translated.
        costumes.Add(Json::Value(costumes[0]).Set("id", 41390).Set("name", "Плащ"));
        WriteFile(content.ListPath(list), Json::Write(costumes));
    }
    BuildCommon();
    EXPECT_EQ(Publish(), "");
    // English was last made before the costume was added, so that job is offered as a help.
    EXPECT_TRUE(
        said.contains("Costumes/4 (en): нет перевода, и игроки увидят по-русски «Плащ». Поможет «Перевод общего (en)»"))
        << said.toStdString();
    said.clear();
    BuildCommon("en");
    EXPECT_FALSE(said.contains("Всё на месте"));
    const auto isOnlyMissing = [&] {
        tool->Get<JobLog>().BeginRun();
        said.clear();
        EXPECT_EQ(Publish(), "");
        // The line break right after the name is the point: it shows that no help is offered. The
        // English job has met the Russian name already, and running it again would change nothing.
        return said.contains("игроки увидят по-русски «Плащ»\n");
    };
    EXPECT_TRUE(isOnlyMissing()) << "the tool can't help: " << said.toStdString();
    // Makes the Russian shared part newer than the English one for a reason that has nothing to do
    // with the costume.
    content.Change("Characters/4", [](auto& person) { person.Set("name", person["name"].Text() + '!'); });
    BuildCommon();
    EXPECT_TRUE(isOnlyMissing()) << "nor when something else was changed since: " << said.toStdString();

    // Without the whole table the server gives the original. What was translated stays.
    QFile::remove(content.ListPath("Costumes/4.en"));
    WriteFile(content.ListPath("Items/4"), R"([{"id": 1, "name": "Билет", "sprite": "/img/icon/heart.webp"}])");
    BuildCommon();
    said.clear();
    BuildCommon("en");
    EXPECT_EQ(Publish(), "");
    for (const char* told : {"Costumes/4 (en): перевод пропал, и игроки видят прежний",
             "Items/4 (en): нет перевода, и игроки увидят по-русски «Билет»"})
        EXPECT_TRUE(said.contains(told)) << told;
    BundledGame player(*this);
    ASSERT_TRUE(player.Open(ChapterId));
    // The thing never had a translation, so there is none to keep, unlike with the costumes.
    EXPECT_EQ(player.Bundles().GetText("items_localized", 1, "en"), TextTables::NoLocalization);
}

TEST_F(PublishingTest, MusicAndEffectsAreMadeApart)
{
    // The slides name the same effect, and one request is still expected: a file is fetched once
    // for a build however many slides use it.
    content.Change("Slides/401", [](auto& slide) { slide.Set("sound", "/audio/sound/bell.mp3"); });
    BuildCommon();
    const auto fetch = [&](const DownloadParam& param) {
        // Counted beforehand, so that the difference is what this build alone asked for.
        const int music = server.CountRequests("tram.mp3"), effects = server.CountRequests("bell.mp3");
        BuildChapter(ChapterId, param);
        EXPECT_EQ(Publish(), "");
        return std::pair(server.CountRequests("tram.mp3") - music, server.CountRequests("bell.mp3") - effects);
    };
    EXPECT_EQ(fetch({}), std::pair(1, 1));
    // IsSound leaves out the effects and not the music, which has a switch of its own.
    EXPECT_EQ(fetch({.IsSound = false}), std::pair(1, 0));
    EXPECT_EQ(fetch({.IsMusic = false}), std::pair(0, 1));
    BundledGame player(*this);
    ASSERT_TRUE(player.Open(ChapterId));
    player.AwaitRest();
    const auto slide = player.Bundles().GetSlidesDto(StoryId)->front();
    // The last build made no music and the one before it no effects. Both can be played only if a
    // build takes over what it leaves out.
    for (const auto& sound : {slide.music, slide.sound})
        EXPECT_TRUE(Finish(player.Bundles().GetAudioClip(sound))) << sound.toStdString();
}

TEST_F(PublishingTest, AHiddenChapterOfWhichOnlyTheLastVersionIsWholeIsntReady)
{
    AddHiddenChapter("");
    QFile::copy(content.ListPath("Slides/401"), content.ListPath("Slides/402"));
    QString said;
    const auto listening =
        tool->Get<JobLog>().Written.Subscribe([&](const JobLog::Line& line) { said += line.Text + '\n'; });
    const auto isReady = [&](const std::function<void()>& publish) {
        said.clear();
        publish();
        // Exactly one of the two messages has to be there, as two bools are unequal just then.
        EXPECT_NE(said.contains("Скрыты серии: 2."), said.contains("Скрыты и ещё не готовы серии: 2"))
            << said.toStdString();
        return said.contains("Скрыты серии: 2.");
    };
    const auto build = [this] { Finish(Builder().Build(Story(StoryId), {})); };
    const auto publish = [this] { Finish(Builder().Publish(Story(StoryId).Story, {})); };
    // Both contents get a whole version, because the last check needs one under Test that nothing
    // done to Prod has touched.
    WorkWith(AdminPanelDeploy::Test, BundlesDeploy::Test);
    EXPECT_TRUE(isReady(build));
    WorkWith(AdminPanelDeploy::Prod, BundlesDeploy::Prod);
    EXPECT_TRUE(isReady(build));

    const auto story = Story(StoryId);
    std::stop_source calledOff;
    // Breaks off the making of chapter 402. The version finished before it is whole and still has
    // to count.
    const auto making = Builder().DownloadChapterFiles(story.Story, story.Chapters[1], {}, {}, calledOff.get_token());
    calledOff.request_stop();
    EXPECT_THROW(Finish(making), Cancelled);
    EXPECT_TRUE(isReady(publish)) << "though a job was broken off";

    content.Change("Slides/402", [](auto& slide) { slide.Set("background", "/img/bg/none.webp"); });
    EXPECT_FALSE(isReady(build));
    // Whole versions exist from before, but the last build found a picture lacking. Publishing on
    // its own mustn't call the chapter ready on the strength of an older one.
    EXPECT_FALSE(isReady(publish));
    WorkWith(AdminPanelDeploy::Test, BundlesDeploy::Test);
    EXPECT_TRUE(isReady(publish)) << "other content";
}

TEST_F(PublishingTest, TheMenuOffersOnlyWhatOpensAndOutfitsAreWhole)
{
    // Makes a catalogue of one entry: the other items are dropped, so the result speaks of this id
    // alone. It is true if nothing was left out and the publication didn't fail.
    const auto build = [&](ICatalogueSource& source, int id) {
        auto items = Finish(source.GetItems({}));
        std::erase_if(items, [&](const auto& item) { return item.Id() != id; });
        auto& builder = tool->Get<CatalogueBuilder>();
        const auto leftOut = Finish(builder.Build(source.Group(), items, {}));
        const auto publishing = builder.Publish(source.Group(), {});
        Finish(Settled(publishing));
        return leftOut.isEmpty() && !publishing.IsFailed();
    };
    auto& cards = tool->Get<MenuAssetsDownloader>();
    // Nothing of the story is published yet, so its card would open nothing.
    EXPECT_FALSE(build(cards, StoryId));
    BuildCommon();
    BuildChapter(ChapterId);
    EXPECT_EQ(Publish(), "");
    EXPECT_TRUE(build(cards, StoryId));
    // Puts a changed copy with the id 402 before the other records of story 4, so it is the first
    // to be met. The copy is made before the insertion, which may move the records.
    const auto addFirst = [&](const char* list, const std::function<void(Json::Value&)>& change) {
        auto all = Json::Read<Json::Value>(ReadFile(content.ListPath(list))).value();
        auto& records = all.Edit("4").EditItems();
        auto added = records[0];
        change(added.Set("id", 402));
        records.insert(records.begin(), added);
        WriteFile(content.ListPath(list), Json::Write(all));
    };
    // The hidden chapter names season 402, whose banner doesn't exist. If the card took it into
    // account, it would be left out.
    addFirst("ChaptersAll", [](auto& chapter) { chapter.Set("enabled", false).Set("season_id", 402); });
    addFirst("SeasonsAll", [](auto& season) { season.Set("banner", "/img/story/4/none.webp"); });
    EXPECT_TRUE(build(cards, StoryId)) << "players see nothing of a hidden chapter";

    auto& outfits = tool->Get<OutfitsAssetsDownloader>();
    EXPECT_TRUE(build(outfits, 1));
    for (const char* part : {"body_files", "face_files"}) {
        // Starts as null, so the first exchange takes the part out of outfit 1 and the second puts
        // it back. The other part is therefore tried on an outfit that is otherwise whole.
        Json::Value whole;
        const auto exchange = [&](auto& outfit) {
            if (outfit["id"].Int() == 1)
                std::swap(outfit.Edit(part), whole);
        };
        content.Change("WardrobeEntities", exchange);
        EXPECT_FALSE(build(outfits, 1)) << part;
        content.Change("WardrobeEntities", exchange);
    }
}

} // namespace
