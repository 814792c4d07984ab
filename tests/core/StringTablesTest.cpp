/*
 * Checks how texts are looked up in the language tables and whether the game's own tables and
 * templates fit together. The first test builds small tables in a temporary folder to show the
 * fallback, the second has a QML object follow a change of language. The last two read the game's
 * resources: each key needs a text with the same places in all four languages, and each key quoted
 * in a template needs a text. Those are the tests that fail when someone edits a text or a
 * template carelessly.
 */
#include "core/StringTables.h"

#include "platform/Log.h"

#include <gmock/gmock.h>

#include <QDir>
#include <QQmlComponent>
#include <QRegularExpression>
#include <QTemporaryDir>

using namespace Code;
using namespace testing;

namespace {

// The files live as long as the returned object, so the caller has to keep it while the tables
// read from it.
QTemporaryDir Folder(const std::map<QString, QString>& files)
{
    QTemporaryDir folder;
    for (const auto& [name, text] : files) {
        QFile file(folder.filePath(name));
        EXPECT_TRUE(file.open(QFile::WriteOnly));
        file.write(text.toUtf8());
    }
    return folder;
}

} // namespace

TEST(StringTablesTest, AMissingTextComesFromEnglishThenFromRussian)
{
    // The Spanish line is split at its first " = ", so the second one belongs to the text, and the
    // written \n becomes a line break.
    const auto folder = Folder({{"Interfaces.ru.txt", "Language = Русский\nHello = Привет\nBye = Пока\nStay = Стой"},
        {"Interfaces.en.txt", "Language = English\nHello = Hello\nBye = Bye\n"},
        {"Interfaces.es.txt", "Language = Español\nHello = Hola = 1\\n2\n"}});
    StringTables tables(folder.path());
    tables.Select("es");
    EXPECT_EQ(tables.find("Hello"), "Hola = 1\n2");
    // Spanish lacks Bye, so English gives it; Stay is missing there too and comes from Russian. A
    // key found nowhere gives a message with its name instead of an empty text.
    EXPECT_EQ(tables.find("Bye"), "Bye");
    EXPECT_EQ(tables.find("Stay"), "Стой");
    EXPECT_EQ(tables.find("Nothing"), "No translation found for 'Nothing' in Interfaces");
    EXPECT_THAT(
        tables.Locales(), ElementsAre(Locale{"en", "English"}, Locale{"es", "Español"}, Locale{"ru", "Русский"}));
}

TEST(StringTablesTest, TemplatesFollowTheLanguage)
{
    QQmlEngine engine;
    engine.addImportPath("qrc:/");
    QQmlComponent component(&engine);
    component.setData("import QtQml; import Game;"
                      "QtObject { property string said: Localisation.text('Button.Close');"
                      "           property string days: Localisation.text('Subscribe.DaysCount', 7) }",
        {});
    auto& tables = StringTables::Shared();
    tables.Select("ru");
    const std::unique_ptr<QObject> object(component.create());
    ASSERT_TRUE(object) << component.errorString().toStdString();
    EXPECT_EQ(object->property("said"), "Закрыть");
    EXPECT_EQ(object->property("days"), "7 дн.");
    tables.Select("tr");
    // The object isn't created again: the change of language alone has to make the binding ask
    // anew.
    EXPECT_EQ(object->property("said"), "Kapat");
    // The shared tables outlive this test, so the language is put back.
    tables.Select("ru");
}

// Whoever adds a text adds it in all languages, once, with the same places for values.
TEST(StringTablesTest, TheGamesTablesAgree)
{
    // Gathers the places as a set, so a translation may change their order or repeat one: "{0} of
    // {1}" agrees with "{1}: {0}".
    const auto places = [](const QString& text) {
        std::set<QString> found;
        for (auto matches = QRegularExpression(R"(\{\d\}|&&|\$\$)").globalMatch(text); matches.hasNext();)
            found.insert(matches.next().captured());
        return found;
    };
    std::map<QString, std::map<QString, QString>> texts;
    for (const auto* code : {"ru", "en", "es", "tr"}) {
        QFile file(QString(":/Game/Interfaces.%1.txt").arg(code));
        ASSERT_TRUE(file.open(QFile::ReadOnly));
        for (const auto& line : QString::fromUtf8(file.readAll()).split('\n', Qt::SkipEmptyParts)) {
            const auto key = line.section(" = ", 0, 0), text = line.section(" = ", 1);
            EXPECT_FALSE(text.isEmpty()) << code << ": " << line.toStdString();
            // emplace() leaves an existing text alone and returns false, which is how a key
            // written twice in one language is noticed.
            EXPECT_TRUE(texts[key].emplace(code, text).second) << code << " has two texts for " << key.toStdString();
        }
    }
    for (const auto& [key, languages] : texts)
        for (const auto* code : {"ru", "en", "es", "tr"}) {
            const auto text = languages.find(code);
            if (text == languages.end())
                ADD_FAILURE() << key.toStdString() << " is missing in " << code;
            else
                EXPECT_EQ(places(text->second), places(languages.begin()->second)) << code << " " << key.toStdString();
        }
}

TEST(StringTablesTest, WhatTemplatesSayIsThere)
{
    // The first pattern takes what stands between the brackets of a call, the second each text in
    // double quotes within it. A call that chooses between two keys gets both checked. The raw
    // strings need a delimiter of their own, as the second pattern contains a bracket followed by
    // a quote.
    const QRegularExpression said(R"_(Localisation\.text\(([^()]*))_"), quoted(R"_("([^"]+)")_");
    for (const auto& one : QDir(":/Game").entryInfoList({"*.qml"})) {
        QFile file(one.filePath());
        ASSERT_TRUE(file.open(QFile::ReadOnly));
        for (auto calls = said.globalMatch(file.readAll()); calls.hasNext();)
            for (auto keys = quoted.globalMatch(calls.next().captured(1)); keys.hasNext();) {
                const auto key = keys.next().captured(1);
                EXPECT_FALSE(StringTables::Shared().find(key).contains("No translation"))
                    << one.fileName().toStdString() << ": " << key.toStdString();
            }
    }
}
