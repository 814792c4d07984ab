#include <QDirIterator>
#include <QRegularExpression>

#include <gtest/gtest.h>

namespace Code {

TEST(FloorsTest, TheTwoLowestRoomsIncludeNothingAboveThem)
{
    static const QRegularExpression include("#include \"([a-z]+)/");
    const std::map<QString, QStringList> allowed{{"platform", {"platform"}}, {"core", {"platform", "core"}}};
    int seen = 0;
    for (const auto& [room, below] : allowed)
        for (QDirIterator files(SOURCE_FOLDER "/" + room, {"*.h", "*.cpp"}, QDir::Files, QDirIterator::Subdirectories);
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
    EXPECT_GT(seen, 100);
}

} // namespace Code
