/*
 * Reads the program's own sources and checks two rules about them. The first test walks the floors
 * from the bottom up and lets a file include only from its own floor or those below. The second
 * collects the names declared in unnamed namespaces and reports a name that two source files of
 * one folder share. Both end with a lower bound on what they found, as a wrong folder or pattern
 * would otherwise let them pass without looking at anything.
 */
#include <QDirIterator>
#include <QRegularExpression>

#include <gtest/gtest.h>

#include <map>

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
        // The floor is added before its rooms are read, which is what lets neighbours include each
        // other.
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

// The optimised build compiles neighbours together, so what one of them keeps to itself needs a name of its own.
TEST(FloorsTest, NeighboursHaveNoHiddenConstantsOrTypesOfOneName)
{
    // Takes the text between an opening "namespace {" and the nearest closing line with its
    // comment. The lazy match keeps two such blocks in one file apart.
    static const QRegularExpression hidden(R"(^namespace \{$(.*?)^\} // namespace$)",
        QRegularExpression::MultilineOption | QRegularExpression::DotMatchesEverythingOption);
    // Three forms are found: a type, a constant whose name starts with a capital, and a further
    // constant on the same line. "constexpr int First = 1, Second = 2;" gives First by the second
    // form and Second by the third.
    static const QRegularExpression named(
        R"(^(?:struct|class|enum class|enum) (\w+)|^(?:constexpr|const|static|thread_local) [^(\n]*?(?<!= )(?<!\.)\b([A-Z]\w+)(?:\[\w*\])?(?: =|\{|;)|(?<=, )([A-Z]\w+) = )",
        QRegularExpression::MultilineOption);
    std::map<QString, QString> known; // the file, by folder and name
    QStringList rooms{"devserver"};
    for (const auto& floor : floors)
        rooms += floor;
    for (const auto& room : rooms)
        for (QDirIterator files(SOURCE_FOLDER "/" + room, {"*.cpp"}, QDir::Files, QDirIterator::Subdirectories);
            files.hasNext();)
        {
            QFile file(files.next());
            ASSERT_TRUE(file.open(QIODevice::ReadOnly));
            const QString text = file.readAll();
            for (auto part = hidden.globalMatch(text); part.hasNext();)
                for (auto found = named.globalMatch(part.next().captured(1)); found.hasNext();) {
                    // The list of captured texts ends with the last group that matched, so its
                    // last entry is the name, whichever of the three forms was found.
                    const auto name = found.next().capturedTexts().last();
                    // The first file to use a name in a folder keeps it. The same name again in
                    // that file compares equal and passes; from another file of the folder it
                    // fails. Other folders have keys of their own.
                    const auto& first =
                        known.try_emplace(files.fileInfo().path() + ' ' + name, file.fileName()).first->second;
                    EXPECT_EQ(first.toStdString(), file.fileName().toStdString())
                        << "both have " << qUtf8Printable(name);
                }
        }
    EXPECT_GT(known.size(), 400u);
}

} // namespace Code
