/*
 * Takes stories from a local content server through download, build and publish, then opens the
 * bundles with the game's own loading code and compares them with the server's files. A full pass
 * goes in a fixed order: the story's common files, its chapters, then Publish, which makes what
 * Reader opens. The other tests disturb a step with refused requests, a full disk, a second copy
 * of the tool or spoiled lists, and look at the error and at what is left in the folder.
 */
#include "tests/builder/BuilderFixture.h"

#include "builder/BuilderSettings.h"
#include "builder/common/Attempts.h"
#include "content/AsyncResourceLoaderService.h"
#include "platform/Files.h"
#include "platform/Images.h"
#include "platform/Sound.h"
#include "story/model/SlideDto.h"
#include "tests/support/FullDisk.h"

using namespace Code;
using namespace testing;

namespace {

const QString Content = SOURCE_FOLDER "/devserver/content/";

std::vector<SlideDto> SlidesOf(int chapter, const QString& language)
{
    // The language goes right behind the number: 104 with "" is 104.json, with ".en" it is
    // 104.en.json.
    const auto path = Content + QString("api/Data/Slides/%1%2.json").arg(chapter).arg(language);
    return Json::Read<std::vector<SlideDto>>(ReadFile(path)).value();
}

struct Reader : BundledGame
{
    using BundledGame::BundledGame;

    // The same pixels as the content server's file.
    void ExpectPicture(const QString& bundled, const QString& source)
    {
        // A failed ASSERT leaves only this method; the test that called it goes on with the next
        // picture.
        ASSERT_EQ(bundled.isEmpty(), source.isEmpty());
        if (source.isEmpty())
            return;
        const auto found = test.Finish(GetSprite(bundled));
        const auto expected = DecodeImage(ReadFile(Content + "media" + source));
        EXPECT_TRUE(found == expected) << source.toStdString() << " became " << bundled.toStdString();
    }
    void ExpectSound(const QString& bundled, const QString& source)
    {
        if (source.isEmpty())
            return;
        const auto found = test.Finish(Bundles().GetAudioClip(bundled));
        ASSERT_TRUE(found) << source.toStdString();
        // Only the length in frames is compared, not the samples.
        EXPECT_EQ(found->Frames(), OpenSound(ReadFile(Content + "media" + source), source)->Frames());
    }
    void ExpectNodes(const std::vector<SlideNodeDto>& bundled, const std::vector<SlideNodeDto>& source)
    {
        // Nodes are paired by position, so unequal lists must stop here, before the loop indexes
        // both.
        ASSERT_EQ(bundled.size(), source.size());
        for (size_t i = 0; i < source.size(); ++i) {
            // Images of the other layer types aren't compared, but their children are, whatever
            // the type of the parent.
            if (source[i].layer_type < 2)
                ExpectPicture(bundled[i].image, source[i].image);
            ExpectNodes(bundled[i].nodes, source[i].nodes);
        }
    }
};

struct StoryBuilderTest : BuilderFixture
{
    // BUILDER_CHAPTER=101 for another one.
    const int chapter =
        qEnvironmentVariableIntValue("BUILDER_CHAPTER") ? qEnvironmentVariableIntValue("BUILDER_CHAPTER") : 104;
};

TEST_F(StoryBuilderTest, TheGameFindsInBundlesWhatTheContentServerHas)
{
    // The hundreds are the story: 104 gives story 1, and BUILDER_CHAPTER=201 gives story 2. Unset,
    // zero or not a number means 104.
    const auto story = Story(chapter / 100);
    for (const char* locale : {"ru", "en"}) {
        // Both languages go into the same folder before the one Publish, and the checks below read
        // both, so the pass for "en" must leave the Russian lines in place.
        Finish(Builder().DownloadCommonFiles(story, {.IncludeHiddenChapters = true, .Locale = locale}, {}, {}));
        BuildChapter(story, chapter, {.Locale = locale});
    }
    Finish(Builder().Publish(story.Story, {}));

    Reader reader(*this);
    ASSERT_TRUE(reader.Open(chapter));
    reader.AwaitRest();
    EXPECT_FALSE(Finish(reader.Bundles().GetPreviewBackgroundSprite(chapter)).isNull());
    const auto slides = reader.Bundles().GetSlidesDto(story.Story->id);
    // Matched with the bundled slides by index, not by id, so all three lists need the same length
    // and order.
    const auto russian = SlidesOf(chapter, ""), english = SlidesOf(chapter, ".en");
    ASSERT_TRUE(slides);
    ASSERT_EQ(slides->size(), russian.size());
    for (size_t i = 0; i < slides->size(); ++i) {
        const auto& slide = (*slides)[i];
        const auto& source = russian[i];
        SCOPED_TRACE("slide " + std::to_string(source.id));
        if (!source.text.isEmpty()) {
            EXPECT_EQ(reader.Bundles().GetText("replicas", slide.id, "ru"), source.text);
            EXPECT_EQ(reader.Bundles().GetText("replicas", slide.id, "en"), english[i].text);
        }
        for (const auto& choice : english[i].choices)
            EXPECT_EQ(reader.Bundles().GetText("choices_new", choice.id, "en"), choice.text);
        reader.ExpectPicture(slide.background, source.background);
        reader.ExpectNodes(slide.background_node, source.background_node);
        reader.ExpectSound(slide.music, source.music);
        reader.ExpectSound(slide.music_secondary, source.music_secondary);
        reader.ExpectSound(slide.sound, source.sound);
        // Stops the test when only one side has a character, since both are dereferenced below.
        ASSERT_EQ(slide.character.has_value(), source.character.has_value());
        if (!source.character)
            continue;
        reader.ExpectPicture(slide.character->sprite, source.character->sprite);
        // Parts and their layers are paired by index as well; a part without options has nothing
        // to compare.
        for (size_t part = 0; part < source.character->bodyParts.size(); ++part)
            if (const auto& options = source.character->bodyParts[part].options)
                for (size_t layer = 0; layer < options->sprites.size(); ++layer)
                    reader.ExpectPicture(slide.character->bodyParts[part].options->sprites[layer].sprite,
                        options->sprites[layer].sprite);
    }
}

TEST_F(StoryBuilderTest, OneCorrectedLineLeavesTheRestAsItWas)
{
    const auto story = Story(1);
    Finish(Builder().DownloadCommonFiles(story, {}, {}, {}));
    BuildChapter(story, 104);
    Finish(Builder().Publish(story.Story, {}));

    // Kept unchanged beside the edited copy: the published story must show the old background and
    // the old second line, and only the first line anew.
    const auto before = SlidesOf(104, "");
    auto slides = before;
    slides[0].text = "Исправлено.";
    slides[0].background = "/img/bg/ballroom.webp"; // somebody paints on meanwhile
    WriteFile(content.ListPath("Slides/104"), Json::Write(slides));
    // The count includes the full build above, so only the difference belongs to the short one.
    const int requests = server.CountRequests("admin");
    // IsReplicaText isn't named here and stays on. That is why the new text arrives while the new
    // background, which is in the same list on the server, does not.
    const DownloadParam onlyLines{.IsBackgrounds = false,
        .IsIntegralChars = false,
        .IsSlicedChars = false,
        .IsPopUpText = false,
        .IsCharName = false,
        .IsChoices = false,
        .IsItemsChoices = false,
        .IsMusic = false,
        .IsSound = false,
        .IsSlides = false};
    BuildChapter(story, 104, onlyLines);
    EXPECT_EQ(server.CountRequests("admin") - requests, 5) << "stories, chapters, slides, faces, bodies: no picture";
    Finish(Builder().Publish(story.Story, {}));

    Reader reader(*this);
    ASSERT_TRUE(reader.Open(104));
    reader.AwaitRest();
    const auto published = reader.Bundles().GetSlidesDto(1);
    ASSERT_TRUE(published && published->size() == before.size());
    EXPECT_EQ(reader.Bundles().GetText("replicas", before[0].id, "ru"), "Исправлено.");
    EXPECT_EQ(reader.Bundles().GetText("replicas", before[1].id, "ru"), before[1].text);
    // The old picture, although the server's list already names the ballroom: with IsSlides off,
    // the published list of slides stays as it was.
    reader.ExpectPicture(published->front().background, before.front().background);

    // The list of slides alone would name a picture that is in no bundle.
    auto onlyList = onlyLines;
    onlyList.IsReplicaText = false;
    onlyList.IsSlides = true;
    // The message has to name the switch that helps, «Фоны» (backgrounds), because the ballroom
    // was never downloaded. «Реплики» (lines) is off as well but mustn't be suggested: the build
    // before this one already brought the lines up to date.
    EXPECT_THAT([&] { BuildChapter(story, 104, onlyList); },
        ThrowsMessage<std::runtime_error>(AllOf(HasSubstr("Поможет «Фоны»"), Not(HasSubstr("Реплики")))));
}

// Both work in the same folder.
TEST_F(StoryBuilderTest, TwoCopiesOfTheToolTakeNothingFromEachOther)
{
    for (const int chapter : {201, 202, 203})
        content.Shorten(chapter, 2);
    const auto story = Story(2);
    const auto second = Container::Create();
    Open(*second);
    auto& other = second->Get<StoryBuilder>();
    // The common files and a chapter are under way together, each in another copy of the tool;
    // neither is waited for until both have been asked for.
    const auto common = other.DownloadCommonFiles(story, {}, {}, {});
    const auto mine = Builder().DownloadChapterFiles(story.Story, story.Chapters[0], {}, {}, {});
    Finish(common), Finish(mine);
    const auto theirs = other.DownloadChapterFiles(story.Story, story.Chapters[1], {}, {}, {});
    // Asked for but not yet finished, so chapter 203 is taken when the other copy wants it a line
    // later. That copy gets an exception instead of waiting, while its own work on another chapter
    // goes on undisturbed.
    const auto sameTwice = Builder().DownloadChapterFiles(story.Story, story.Chapters[2], {}, {}, {});
    EXPECT_THROW(Finish(other.DownloadChapterFiles(story.Story, story.Chapters[2], {}, {}, {})), std::runtime_error);
    Finish(theirs);
    Finish(sameTwice);
    // Two publications of one story overlap as well.
    const auto published = Builder().Publish(story.Story, {});
    Finish(other.Publish(story.Story, {})), Finish(published);
    second->Dispose();

    // Two chapters were built by the first copy and one by the second. Three entries mean that
    // neither copy wrote its list over the other's.
    const auto list = Json::Read<StoryBundlesManifest>(
        ReadFile(folder.filePath("lamplight/bundles/Prod/Android/LFO/StoryBundlesManifest.json")));
    EXPECT_EQ(list.value().ChapterBundles.size(), 3U);
}

TEST_F(StoryBuilderTest, TwoStoriesWithOneFolderAreNotBuilt)
{
    // The two differ only in case, which is one folder on a file system that ignores case. Both
    // stories are refused, whichever is asked for first, and the error names the setting to
    // change.
    tool->Get<BuilderSettings>().Abbreviations = {{2, "LFO"}, {4, "lfo"}};
    for (const int id : {2, 4})
        EXPECT_THAT([&] { Finish(Builder().DownloadCommonFiles(Story(id), {}, {}, {})); },
            ThrowsMessage<std::runtime_error>(HasSubstr("Abbreviations")));
}

TEST_F(StoryBuilderTest, AJobThatMissesSomethingChangesNothing)
{
    const auto story = Story(1);
    // Each fault is ended before the next one begins, so every failure below has a single cause:
    // the slides, a list of the characters' parts, a common list, then the pictures.
    server.Fail({.path = "Slides/104", .status = 500, .times = 0});
    EXPECT_THROW(BuildChapter(story, 104), std::runtime_error);
    server.EndFaults();
    // A list that the server refuses isn't an empty one.
    server.Fail({.path = "Emotions", .status = 500, .times = 0});
    EXPECT_THROW(BuildChapter(story, 104), std::runtime_error);
    server.EndFaults();
    server.Fail({.path = "Hairstyles", .status = 500, .times = 0});
    EXPECT_THROW(Finish(Builder().DownloadCommonFiles(story, {}, {}, {})), std::runtime_error);
    server.EndFaults();
    server.Fail({.path = ".webp", .status = 404, .times = 0});
    EXPECT_THROW(BuildChapter(story, 104), std::runtime_error);
    // The failed builds left nothing that could be published, not even a list without the missing
    // chapter.
    EXPECT_THROW(Finish(Builder().Publish(story.Story, {})), std::runtime_error) << "there is no list";
    server.EndFaults();
    // The pictures were refused a moment ago, and the loader has a pause after a refusal. It has
    // to pass before the same files are asked for again; then the build succeeds in the folder
    // where the others failed.
    Finish(Delay(AsyncResourceLoaderService::PauseAfterRefusal));
    EXPECT_NO_THROW(BuildChapter(story, 104));
}

TEST_F(StoryBuilderTest, WhatStopsAJobIsToldInTheToolsLanguage)
{
    const auto story = Story(4);
    QString said;
    const auto listening =
        tool->Get<JobLog>().Written.Subscribe([&](const JobLog::Line& line) { said += line.Text + '\n'; });
    Attempts attempts(tool->Get<JobLog>());
    // Attempts doesn't let the failure out but writes it to the log, so the checks look for the
    // message in what was said. The text is never cleared, which does no harm as the two messages
    // differ.
    const auto build = [&] { Finish(attempts.Try("", Builder().DownloadCommonFiles(story, {}, {}, {}))); };

    server.Fail({.path = "Characters", .status = 500, .times = 0});
    build();
    EXPECT_TRUE(said.contains("Сервер не отвечает")) << said.toStdString();
    server.EndFaults();
    {
        // In a block of its own, so that the disk is full during this build only.
        const FullDisk fullDisk;
        build();
    }
    // "The disk is full"; the message looked for before it is "The server does not answer".
    EXPECT_TRUE(said.contains("диск полон")) << said.toStdString();
}

// Lists come from the content network, and stay on the tool's machine.
TEST_F(StoryBuilderTest, ABundleThatLeadsElsewhereIsLeftOut)
{
    content.Shorten(401, 2);
    const auto story = Story(4);
    Finish(Builder().DownloadCommonFiles(story, {}, {}, {}));
    BuildChapter(story, 401);
    QDir(folder.path()).mkpath("keys");
    // Lies beside "lamplight", outside all that the tool builds and publishes.
    WriteFile(folder.filePath("keys/key"), "private");
    const auto path = folder.filePath("lamplight/AssetBundles/Prod/TLT/StoryBundlesManifest.json");
    const auto good = ReadFile(path);
    auto list = Json::Read<StoryBundlesManifest>(good).value();
    auto& bundles = list.ChapterBundles.front().AssetBundles;
    // Ways to lead out: steps up at once, steps up behind an ordinary folder, an absolute path, a
    // bare suffix, nothing at all. Each entry is a copy of the good first one, so its name and
    // address are the only reason to drop it.
    for (const char* url : {"../../keys.bundle", "TL/../../../keys.bundle", "/tmp/keys.bundle", ".bundle", ""}) {
        bundles.push_back(bundles.front());
        bundles.back().BundleName = url;
        bundles.back().Url = url;
    }
    // Here the address stays good and only the name leads out, so the name has to be checked for
    // itself.
    bundles.push_back(bundles.front());
    bundles.back().BundleName = "../keys";
    WriteFile(path, Json::Write(list));
    const auto allPath = folder.filePath("lamplight/bundles/Prod/Android/AssetBundlesManifest.json");
    // Nothing is published yet, so the folder for the spoiled list has to be made first.
    QDir().mkpath(QFileInfo(allPath).path());
    // Counted from lamplight/bundles/Prod/Android, four steps up are the temporary folder, so this
    // address would reach keys/key.
    WriteFile(allPath, R"({"StoryManifestos":[{"StoryId":4,"Url":"../../../../keys/key"}]})");

    Finish(Builder().Publish(story.Story, {}));
    const auto all = Json::Read<AssetBundlesManifest>(ReadFile(allPath)).value();
    // The entry for story 4 is replaced, not joined by a second one.
    ASSERT_EQ(all.StoryManifestos.size(), 1U);
    EXPECT_EQ(all.StoryManifestos[0].Url, "TLT/StoryBundlesManifest.json");
    // Searches the tool's build folder and the published one alike.
    for (QDirIterator files(folder.filePath("lamplight"), QDir::Files, QDirIterator::Subdirectories); files.hasNext();)
        EXPECT_FALSE(files.next().endsWith("keys.bundle"));
    // Equal to the list as it was before the bad entries were added: they are gone and the good
    // ones are untouched.
    EXPECT_EQ(ReadFile(folder.filePath("lamplight/bundles/Prod/Android/TLT/StoryBundlesManifest.json")), good);
}

} // namespace
