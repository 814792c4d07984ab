/*
 * Runs the export for an older game and reads the written files back. One test joins paths from
 * the season config and the localized tables and looks for them among the files. The other exports
 * twice, with an altered list put in the published folder in between, and compares the log of the
 * second run with that difference.
 */
#include "tests/builder/BuilderFixture.h"

#include "builder/common/Workplace.h"
#include "builder/legacy/LegacyFiles.h"
#include "core/BundleXmlParser.h"
#include "story/model/SeasonModel.h"

using namespace Code;
using namespace testing;

namespace {

using LegacyFilesTest = BuilderFixture;

// It joins the season's folder with the file's name in its language.
TEST_F(LegacyFilesTest, AnOlderGameFindsTheTitlesOfSeasonsInEachLanguage)
{
    const auto output = folder.filePath("old");
    Finish(tool->Get<LegacyFiles>().DownloadMainMenuFiles(output, {}, {}));
    // Paths are kept in lower case with "assets" in place of the output folder, so
    // output/MainMenu/x.png is assets/mainmenu/x.png and letter case doesn't matter in the
    // comparison.
    std::set<QString> files;
    for (QDirIterator all(output, QDir::Files, QDirIterator::Subdirectories); all.hasNext();)
        files.insert(("assets" + all.next().mid(output.size())).toLower());
    const auto configs = output + "/MainMenu/1/configs/";
    const auto seasons = Json::Read<std::vector<SeasonDto>>(ReadFile(configs + "seasons_config.json")).value();
    // With no seasons the loops below would check nothing and still pass.
    EXPECT_FALSE(seasons.empty());
    for (const char* locale : {"ru", "en"}) {
        const QString table = QString("season_titles_") + locale;
        const auto names = BundleXmlParser::Parse(ReadFile(configs + table + ".xml"), table);
        for (const auto& season : seasons) {
            const auto name = names.value(QString("Season.Title.%1").arg(season.id));
            EXPECT_TRUE(files.contains((season.title_banner + name).toLower()))
                << season.title_banner.toStdString() << " + " << name.toStdString();
        }
    }
}

TEST_F(LegacyFilesTest, ALaterPublicationTellsWhatHasChanged)
{
    const auto list = folder.filePath("old/OutfitSetsMaifest.json");
    const auto write = [&] { Finish(tool->Get<LegacyFiles>().DownloadOutfitSetsFiles(folder.filePath("old"), {})); };
    write();
    auto known = Json::Read<OutfitSetsMaifest>(ReadFile(list)).value();
    // The first run's list, with version 1, becomes the published one, so the second run gives 2.
    // Its first entry stands there twice to draw the message about duplicates.
    known.AssetBundles.push_back(known.AssetBundles.front());
    const auto published = tool->Get<Workplace>().Published().Path() + "/OutfitSets";
    QDir().mkpath(published);
    WriteFile(published + "/OutfitSetsMaifest.json", Json::Write(known));
    QStringList told;
    const auto listening = tool->Get<JobLog>().Written.Subscribe([&](const JobLog::Line& line) { told << line.Text; });
    write();
    EXPECT_THAT(told,
        IsSupersetOf({QString("Обновлен бандл образа: outfit_sets_localized_texts. Старая версия: 1, новая версия: 2, "
                              "версия папки: 2."),
            QString("Есть дубликаты бандла outfit_sets_localized_texts!")}));
    EXPECT_TRUE(ReadFile(list).startsWith("{\n  \"IsProd\": true,\n")) << "for people to read";
}

} // namespace
