#include <QDirIterator>
#include <QRegularExpression>

#include <gtest/gtest.h>

namespace Code {

// From the ground up. Neighbours on a floor may include each other.
const std::vector<QStringList> floors{
    {"platform"},
    {"core"},
    {"server", "ui", "content", "economy", "save", "characters", "story"},
    {"wardrobe", "outfits", "menu", "features"},
    {"start", "reader"},
    {"gallery", "builder"},
};

TEST(FloorsTest, NoRoomIncludesAnythingAboveIt)
{
    static const QRegularExpression include("#include \"([a-z]+)/");
    QStringList below;
    int seen = 0;
    for (const auto& floor : floors) {
        below += floor;
        for (const auto& room : floor)
            for (QDirIterator files(
                     SOURCE_FOLDER "/" + room, {"*.h", "*.cpp"}, QDir::Files, QDirIterator::Subdirectories);
                files.hasNext();)
            {
                QFile file(files.next());
                ASSERT_TRUE(file.open(QIODevice::ReadOnly));
                for (auto found = include.globalMatch(file.readAll()); found.hasNext(); ++seen) {
                    const auto line = found.next();
                    EXPECT_TRUE(below.contains(line.captured(1)))
                        << qUtf8Printable(file.fileName() + ": " + line.captured());
                }
            }
    }
    EXPECT_GT(seen, 1000);
}

} // namespace Code
