/*
 * Runs the builder's checks on slide lists, settings and a manifest which the tests write
 * themselves, and compares what is told through JobLog or thrown. A test on ChecksTest writes its
 * files, edits BuilderSettings in place, starts a check and lets Finish drive it to its end. The
 * settings tests need no tool: they point LAMPLIGHT_SETTINGS at a temporary file and take the
 * variable back when they leave. The table of speakers holds input and expected verdicts side by
 * side, so a single run of three checks covers all its rows.
 */
#include "tests/builder/BuilderFixture.h"

#include "builder/BuilderSettings.h"
#include "builder/checks/BundleVersionChecker.h"
#include "builder/checks/Proofreader.h"
#include "builder/checks/TranslationChecks.h"
#include "platform/Files.h"
#include "story/model/SlideDto.h"

using namespace Code;
using namespace testing;

namespace {

struct ChecksTest : BuilderFixture
{
    BuilderSettings& Settings() { return tool->Get<BuilderSettings>(); }
    // Empties report while handing it over, so that several checks in one test each start with
    // nothing.
    QString ReportOf(const Task<>& check)
    {
        Finish(check);
        return std::exchange(report, {});
    }

    QString report;
    // Declared after report and so destroyed before it, since the callback writes into that
    // string.
    const Subscription lines =
        tool->Get<JobLog>().Written.Subscribe([this](const JobLog::Line& line) { report += line.Text + '\n'; });
};

// Who speaks on the slide, in Russian and in the translation, and which of the checks find fault with it.
struct Speaker
{
    QString Russian, Translation;
    // What CheckSpeakers, CheckSpeakerNames and TestSpeakers are expected to say about the row, in
    // this order.
    bool IsUntranslated, IsSuspicious, IsMissing;
};
// A row's place gives its slide id, counted from 1. Three dots on both sides pass each check,
// while four dots are suspicious. An empty translation of a Russian name isn't told as
// untranslated, but it is both suspicious and missing.
const std::vector<Speaker> Speakers{{"Анна", "Анна", true, true, false}, {"Анна", "Ana", false, false, false},
    {"...", "...", false, false, false}, {"....", "....", false, true, false}, {"Анна", "...", true, true, true},
    {{}, "...", true, true, true}, {"Анна", {}, false, true, true}, {{}, {}, false, false, false}};

TEST(BuilderSettingsTest, TellWhatIsMisspeltAndRefuseWhatDoesNotFit)
{
    QTemporaryFile file;
    ASSERT_TRUE(file.open());
    const auto read = [&](const char* settings) {
        WriteFile(file.fileName(), settings);
        return ReadBuilderSettings().Remarks.join('\n').toStdString();
    };
    // The reader takes no path, so the variable has to be set before the first call of read.
    qputenv("LAMPLIGHT_SETTINGS", file.fileName().toUtf8());
    // Runs also when an assertion leaves the test early. Otherwise later tests in the same process
    // would be sent to a temporary file that is gone.
    const auto end = qScopeGuard([] { qunsetenv("LAMPLIGHT_SETTINGS"); });
    EXPECT_EQ(read(R"({"Builder": {"Translations": ["es"]}})"), "");
    // An unknown field only gives a remark, with its path down to the array index, and reading
    // goes on. A value of the wrong type, as below, throws.
    EXPECT_THAT(read(R"({"Builder": {"Translatoins": ["es"], "VideoClips": [{"Flim": ""}]}})"),
        AllOf(HasSubstr("Translatoins: такого поля там нет. Может быть, это Translations?"),
            HasSubstr("VideoClips[0].Flim")));
    EXPECT_THAT([&] { read(R"({"Builder": {"VideoClips": [{"StoryId": "one"}]}})"); },
        ThrowsMessage<std::runtime_error>(HasSubstr("VideoClips[0].StoryId: здесь нужно целое число")));
}

TEST(BuilderSettingsTest, WithAMisspeltDeploymentTheToolDoesNothing)
{
    QTemporaryFile file;
    ASSERT_TRUE(file.open());
    // Before the variable points to the file the call has to pass, too. An exception here would
    // fail the test.
    RequireKnownDeployments();
    qputenv("LAMPLIGHT_SETTINGS", file.fileName().toUtf8());
    const auto end = qScopeGuard([] { qunsetenv("LAMPLIGHT_SETTINGS"); });
    const auto require = [&](const char* settings) {
        WriteFile(file.fileName(), settings);
        RequireKnownDeployments();
    };
    // A deployment may be given by its name or as a number: 0 is accepted here, while 2 is refused
    // below with the names that fit.
    EXPECT_NO_THROW(require(R"({"BundlesDeploy": "Test", "AdminPanelDeploy": 0, "ContentDelivery": "Server"})"));
    for (const auto& [settings, told] : std::map<const char*, const char*>{
             {R"({"BundlesDeploi": "Test"})", "BundlesDeploi: такого поля там нет. Может быть, это BundlesDeploy?"},
             {R"({"BundlesDeploy": "Tset"})", "BundlesDeploy: подходят Prod и Test"},
             {R"({"AdminPanelDeploy": 2})", "подходят Prod и Test"}})
        EXPECT_THAT([&] { require(settings); }, ThrowsMessage<std::runtime_error>(HasSubstr(told)));
}

TEST_F(ChecksTest, FindNamesThatWerentTranslated)
{
    std::vector<SlideDto> russian, translated;
    // One slide is filled twice: its copy with the Russian name goes into the first list, then the
    // same id with the translation goes into the second. The ids run from 1 to 8.
    for (int id = 1; const auto& speaker : Speakers) {
        SlideDto slide;
        slide.id = id++;
        slide.character.emplace();
        slide.speaker_name = slide.character->name = speaker.Russian;
        russian.push_back(slide);
        slide.speaker_name = slide.character->name = speaker.Translation;
        translated.push_back(slide);
    }
    // Slide 99 stands in the Russian list alone, and each of the three reports has to name it.
    russian.emplace_back().id = 99;
    WriteFile(content.ListPath("Slides/101"), Json::Write(russian));
    for (const char* locale : {"es", "en"})
        WriteFile(content.ListPath(QString("Slides/101.") + locale), Json::Write(translated));
    // Chapter 102 is left without its English list, and the report on missing names is expected to
    // tell of both chapters, 1 and 2.
    QFile::remove(content.ListPath("Slides/102.en"));
    Settings().SpeakerCheck = {.StoryId = 1, .ChaptersNumber = 2};
    Settings().SpeakerNameChapters = {101};
    Settings().EnglishSpeakerChecks = {{.StoryId = 1, .ChaptersNumber = 2}};

    auto& checks = tool->Get<TranslationChecks>();
    // The three are initialized from left to right, each check finishing before the next begins,
    // so their lines don't mix in report.
    const auto untranslated = ReportOf(checks.CheckSpeakers({})), suspicious = ReportOf(checks.CheckSpeakerNames({})),
               missing = ReportOf(checks.TestSpeakers({}));
    for (size_t i = 0; i < Speakers.size(); ++i) {
        SCOPED_TRACE(i + 1);
        const auto id = QString::number(i + 1);
        EXPECT_EQ(untranslated.contains("Слайд " + id + " |"), Speakers[i].IsUntranslated);
        EXPECT_EQ(suspicious.contains("Слайд " + id + " | speaker_name"), Speakers[i].IsSuspicious);
        EXPECT_EQ(suspicious.contains("Слайд " + id + " | character_name"), Speakers[i].IsSuspicious);
        EXPECT_EQ(missing.contains("слайд ru: " + id + " |"), Speakers[i].IsMissing);
    }
    // The text stops at the "e" on purpose: it fits es as well as en.
    for (const auto& told : {untranslated, suspicious, missing})
        EXPECT_TRUE(told.contains("Слайд 99 | нет на языке e"));
    EXPECT_TRUE(missing.contains("История 1: имён не хватает в сериях 1, 2"));
    EXPECT_TRUE(untranslated.contains("102 ещё не переведена на язык es"));
}

TEST_F(ChecksTest, EndWellOnlyWhereEachNameIsTranslated)
{
    Settings().SpeakerNameChapters = {101};
    SlideDto slide;
    slide.speaker_name = "Анна";
    WriteFile(content.ListPath("Slides/101"), Json::Write(std::vector{slide}));
    // Set after the Russian list was written, so only the translation has this text.
    slide.text = "Hola";
    std::vector<JobLog::Kind> told;
    const auto listening =
        tool->Get<JobLog>().Written.Subscribe([&](const JobLog::Line& line) { told.push_back(line.LineKind); });
    using enum JobLog::Kind;
    // With the name left as it was, the check ends in a Failure and no Done may follow. With "Ana"
    // it ends in Done. The exchange below empties told for the second round.
    for (const auto& [name, kinds] : {std::pair("Анна", std::vector{Step, Failure}), {"Ana", {Step, Step, Done}}}) {
        slide.speaker_name = name;
        WriteFile(content.ListPath("Slides/101.es"), Json::Write(std::vector{slide}));
        Finish(tool->Get<TranslationChecks>().CheckSpeakerNames({}));
        EXPECT_EQ(std::exchange(told, {}), kinds) << name;
    }
}

TEST_F(ChecksTest, ListTheVersionsInUse)
{
    const auto bundles = [](std::initializer_list<const char*> urls) {
        std::vector<AssetBundlesData> records;
        for (const char* url : urls)
            records.push_back({.Url = url});
        return records;
    };
    // Version 2 of TL_1 occurs in two bundles but is told once. film.bundle lies in no version
    // folder and doesn't appear in the expected report.
    const StoryBundlesManifest manifest{.CommonBundles = bundles({"TL/TL_Common/4/a.bundle", "TL/film.bundle"}),
        .ChapterBundles = {
            {.AssetBundles = bundles({"TL/TL_1/2/a.bundle", "TL/TL_1/2/b.bundle", "TL/TL_1/1/c.bundle"})}}};
    const auto path = folder.filePath("lamplight/bundles/Prod/Android/TL");
    QDir().mkpath(path);
    WriteFile(path + "/StoryBundlesManifest.json", Json::Write(manifest));
    Settings().VersionCheckStories = {1};
    EXPECT_EQ(ReportOf(tool->Get<BundleVersionChecker>().CheckVersion({})),
        "История TL [1]\nпапка TL_Common, версии: 4.\nпапка TL_1, версии: 2, 1.\n");
}

// What a worker brings afterwards finds nobody who is gone, which the sanitizer watches.
TEST_F(ChecksTest, ReadingCanBeBrokenOffAtAnyMoment)
{
    // Asks for the stop after 0 to 5 turns of the loop, so that it meets the reading at a
    // different point each time.
    for (int steps = 0; steps < 6; ++steps) {
        std::stop_source closing;
        const auto reading =
            tool->Get<Proofreader>().Read(StoryBundlesManifest{.StoryId = 4}, {}, {}, closing.get_token());
        for (int step = 0; step < steps; ++step)
            loop.Step();
        closing.request_stop();
        // The task has to end with the request itself, without another turn of the loop.
        EXPECT_TRUE(reading.IsDone());
        // Keeps the loop turning a little longer, so that results still on their way from workers
        // can arrive while the test is watching.
        Finish(Delay(0.1s));
    }
}

} // namespace
