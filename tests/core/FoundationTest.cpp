/*
 * Covers four small foundations that don't depend on each other: settings overridden by a build's
 * own file, log lines that name class and player, progress put together from several parts, and
 * text tables read from XML. Where log lines matter, a test listens to Log for as long as its
 * local subscription lives and compares the lines word for word.
 */
#include "core/BundleXmlParser.h"
#include "core/CoreBindings.h"
#include "core/ParallelProgress.h"
#include "platform/Log.h"
#include "server/CustomDebugger.h"
#include "tests/support/FakeServer.h"

#include <gmock/gmock.h>

#include <QTemporaryFile>

using namespace Code;
using namespace testing;

namespace {

TEST(BuildSettingsTest, ABuildsOwnFileOverridesWhatShips)
{
    QTemporaryFile own;
    ASSERT_TRUE(own.open());
    own.write(R"({"ReleaseStoreName": "RuStore", "Server": {"Main": "https://game.test/"}})");
    // Closing writes out what is still buffered, so that the readers below find the whole text.
    // The file itself stays until the object goes.
    own.close();
    qputenv("LAMPLIGHT_SETTINGS", own.fileName().toUtf8());
    const auto settings = ReadAppSettings();
    const auto server = ReadServerAddresses();
    // The variable belongs to the whole process and would reach later tests. With it gone, the
    // last line of this test gets the shipped store again, which also shows that the settings are
    // read anew on each call.
    qunsetenv("LAMPLIGHT_SETTINGS");
    EXPECT_EQ(settings.ReleaseStoreName, StoreName::RuStore);
    EXPECT_FALSE(settings.EnablePushMessages); // as shipped
    EXPECT_EQ(server.Main, "https://game.test/");
    // Another program on this machine could listen at the local server's mirrors.
    EXPECT_THAT(server.Backend(), ElementsAre("https://game.test/"));
    // The file names no such address; it is derived from Main by adding "ftp/".
    EXPECT_THAT(server.Cdn, ElementsAre("https://game.test/ftp/"));
    EXPECT_EQ(ReadAppSettings().ReleaseStoreName, StoreName::GooglePlay);
}

TEST(CustomDebuggerTest, LinesNameTheirClassAndErrorsThePlayer)
{
    QStringList lines;
    const auto listening = Log::Listen([&](const Log::Line& line) { lines << line.text; });
    FakeAccount account;
    CustomDebugger debugger;
    debugger.Construct(account);
    debugger.Initialize();
    CustomDebugger::LogError("who was it?");
    account.UserId = "lev";
    // The reference has the type of the interface, yet the lines say CustomDebugger: the name
    // comes from the object itself and not from the declared type.
    const IInitializable& base = debugger;
    CustomDebugger::LogWarning(base, "odd");
    Log::SetFilter(LogLevel::Error);
    CustomDebugger::LogWarning(base, "not written");
    CustomDebugger::LogError(base, "broken");
    // The filter is shared by the whole program, so it has to be put back for the tests that
    // follow.
    Log::SetFilter(LogLevel::Info);
    EXPECT_THAT(lines, ElementsAre("uid: vera | message: who was it?", "[CustomDebugger] odd",
                           "uid: lev | message: [CustomDebugger] broken"));
}

TEST(ParallelProgressTest, TellsTheMeanAndNeverGoesBack)
{
    std::vector<float> told;
    // With three parts, 1 from the first makes 1/3. Its step back to 0.5 is not told. The 7 counts
    // as 1 and gives 2/3, the -1 tells nothing, and the last 1 completes the mean.
    const ParallelProgress parts([&](float value) { told.push_back(value); }, 3);
    parts[0](1);
    parts[0](0.5);
    parts[1](7);
    parts[2](-1);
    parts[2](1);
    EXPECT_THAT(told, ElementsAre(FloatEq(1 / 3.f), FloatEq(2 / 3.f), 1));
    EXPECT_THROW(parts[3], std::out_of_range);
}

TEST(BundleXmlParserTest, ReadsTextsByTheirKeys)
{
    QStringList warnings;
    const auto listening = Log::Listen([&](const Log::Line& line) { warnings << line.text; });
    const auto texts = BundleXmlParser::Parse(R"(<?xml version="1.0"?><XmlList><resources>
        <root><Key>1</Key><Value>Да &amp; нет</Value></root>
        <root><Value></Value><Key>empty</Key></root>
        <root><Key>half</Key></root>
        <root><Key>1</Key><Value>other</Value></root>
        <root><Key>1</Key><Value>Да &amp; нет</Value></root></resources></XmlList>)",
        "replicas_ru");
    // Key and value may come in either order, and an empty value is a text, while a missing one
    // drops the entry. Two entries repeat key 1: the first text stays, and one warning is told for
    // both.
    EXPECT_EQ(texts, BundleXmlParser::Texts({{"1", "Да & нет"}, {"empty", ""}}));
    EXPECT_EQ(warnings, QStringList({"[BundleXmlParser] Incomplete entry in 'replicas_ru': Key='half', Value=''",
                            "[BundleXmlParser] Key dup '1' in 'replicas_ru'"}));

    // 400 characters full of quotes, wrapped in CDATA, have to come back whole and unchanged.
    const auto quotes = QByteArray("'a' ").repeated(100);
    EXPECT_EQ(
        BundleXmlParser::Parse("<root><Key>1</Key><Value><![CDATA[" + quotes + "]]></Value></root>", "table")["1"],
        QString::fromUtf8(quotes));

    // Empty input, an element left open and a document type with an entity are refused with an
    // exception instead of giving an empty or partial table.
    for (const auto* broken : {"", "<root><Key>1</Key>", "<!DOCTYPE a [<!ENTITY b 'c'>]><root/>"})
        EXPECT_THROW(BundleXmlParser::Parse(broken, "table"), std::runtime_error) << broken;
}

} // namespace
