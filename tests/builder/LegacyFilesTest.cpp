#include "tests/builder/BuilderFixture.h"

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
    std::set<QString> files;
    for (QDirIterator all(output, QDir::Files, QDirIterator::Subdirectories); all.hasNext();)
        files.insert(("assets" + all.next().mid(output.size())).toLower());
    const auto configs = output + "/MainMenu/1/configs/";
    const auto seasons = Json::Read<std::vector<SeasonDto>>(ReadFile(configs + "seasons_config.json")).value();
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

} // namespace
