#include "features/mail/MailService.h"
#include "features/mail/MessageElementWidget.h"
#include "platform/ContentBudget.h"
#include "platform/ScreenBudget.h"
#include "tests/builder/BuilderFixture.h"
#include "tests/platform/Tap.h"
#include "tests/support/FindItem.h"
#include "tests/support/GameTest.h"
#include "tests/support/OpenedPage.h"

#include <QDesktopServices>
#include <QTemporaryDir>

#include <filesystem>

using namespace testing;

namespace Code {

struct MailTest : GameTest
{
    // As they lie in the mailbox; those that were read in brackets.
    std::string Letters()
    {
        QStringList all;
        for (const auto& letter : Get<MailService>().Letters())
            all << QString(letter.HasRead ? "(%1)" : "%1").arg(letter.Id);
        return all.join(' ').toStdString();
    }
    int Asked(const QString& path) { return game->Server().CountRequests(path); }
};

TEST_F(MailTest, WhatWasDoneStaysDoneAlsoWhenTheServerWasGone)
{
    for (const QString fault : {"500", "hangup", "silence"}) {
        SCOPED_TRACE(fault.toStdString());
        BeginAnew();
        ASSERT_TRUE(Play(ComeIn + "wait 1"));
        EXPECT_EQ(Letters(), "4 3 (2) (1)");

        ASSERT_TRUE(Play("server fault user/mail/set_read " + fault + " times 0\nserver fault user/mail/delete " +
                         fault + " times 0\n"));
        Get<MailService>().MarkLetterAsRead(4);
        Get<MailService>().DeleteLetter(2);
        ASSERT_TRUE(Play("wait 40"));
        game->Kill();
        ASSERT_TRUE(Play(InMenu + "wait 12")); // letters wait for whatever else is asked
        EXPECT_EQ(Letters(), "3 (4) (1)");

        ASSERT_TRUE(Play("server faults off\nrestart\n" + InMenu + "wait 1"));
        const int told = Asked("user/mail/delete");
        ASSERT_TRUE(Play("restart\n" + InMenu + "wait 1"));
        EXPECT_EQ(Letters(), "3 (4) (1)");
        EXPECT_EQ(Asked("user/mail/delete"), told) << "the server knows by now";
    }
}

TEST_F(MailTest, PlayersOfOneDeviceHaveLettersOfTheirOwn)
{
    const auto comeInAsVera = "tap vk\nfollow Log in as Vera\n" + InMenu + "wait 1\n";
    ASSERT_TRUE(Play(comeInAsVera + "server fault user/mail/delete hangup times 0"));
    Get<MailService>().DeleteLetter(1);
    ASSERT_TRUE(Play("server faults off\ntap settings\ntap logOut\ntap google\n" + InMenu + "wait 1"));
    EXPECT_EQ(Letters(), "4 3 (2) (1)");
    EXPECT_EQ(Asked("user/mail/delete"), 1) << "nobody else's letters are deleted";
    Get<MailService>().DeleteLetter(4);
    ASSERT_TRUE(Play("wait 1\ntap settings\ntap logOut\n" + comeInAsVera));
    EXPECT_EQ(Letters(), "4 3 (2)");
}

TEST_F(MailTest, WhatCouldntBeReadDoesntKeepTheOthersAway)
{
    const auto openMenuAgain = [this] {
        Wait(Get<IScenes>().Load("Scenes/MainMenuScene"));
        ASSERT_TRUE(Play(InMenu + "wait 1"));
    };
    ASSERT_TRUE(Play("server fault GameMail/3 badjson\n" + ComeIn + "wait 1"));
    EXPECT_EQ(Letters(), "4 (2) (1)");

    // What failed for a moment is there with the next menu.
    ASSERT_TRUE(Play("server fault GameMail/3 silence\nrestart\n" + InMenu + "wait 20"));
    EXPECT_EQ(Letters(), "4 (2) (1)");
    openMenuAgain();
    EXPECT_EQ(Letters(), "4 3 (2) (1)");
    ASSERT_TRUE(Play("server fault user/mail/get badjson times 0\nrestart\n" + InMenu + "wait 1"));
    EXPECT_EQ(Letters(), "");
    ASSERT_TRUE(Play("server faults off"));
    openMenuAgain();
    EXPECT_EQ(Letters(), "4 3 (2) (1)");
}

TEST_F(MailTest, AnEmptyMailboxIsToldOnlyByTheServer)
{
    ASSERT_TRUE(Play("server fault GameMail silence times 0\n" + ComeIn +
                     "tap Почта\nsee Письма ещё в пути. Они появятся сами, как только дойдут."));
    ASSERT_TRUE(Play("server faults off\nwait 60\nsee Кофе за наш сбой"));
}

TEST_F(MailTest, ALetterStaysOpenWhenTheOthersCome)
{
    ASSERT_TRUE(Play("server fault GameMail/4 silence\n" + ComeIn + "wait 20\nserver fault GameMail/4 late lasts 5"));
    Wait(Get<IScenes>().Load("Scenes/MainMenuScene"));
    ASSERT_TRUE(Play(InMenu + "tap Почта\ntap Новая серия «Фонарщицы»\nsee collapse"));
    EXPECT_EQ(Letters(), "(3) (2) (1)");
    ASSERT_TRUE(Play("wait 10"));
    EXPECT_EQ(Letters(), "4 (3) (2) (1)");
    EXPECT_TRUE(Play("tap collapse\nsee Кофе за наш сбой"));
}

TEST_F(MailTest, LettersFollowTheLanguage)
{
    ASSERT_TRUE(Play(ComeIn + "wait 1\nserver fault GameMail late lasts 4\nlanguage tr\nlanguage en\nwait 6\n"));
    EXPECT_EQ(Letters(), "4 3 (2) (1)");
    EXPECT_TRUE(Play("tap Mail\nsee Welcome"));
}

TEST_F(MailTest, WhatIsntTranslatedYetStandsThereInTheOriginal)
{
    const OwnContent content;
    const std::pair<int, const char*> drafts[] = {{1, R"({"id": 1, "subject": "", "body": "Begin with her."})"},
        {2, R"({"id": 2, "subject": null, "body": null})"}, {3, R"({"id": 3, "subject": "News", "body": "Read on."})"},
        {4, "{}"}};
    for (const auto& [id, draft] : drafts)
        WriteFile(content.ListPath(QString("GameMail/%1.en").arg(id)), draft);
    qputenv("LAMPLIGHT_CONTENT", content.Path().toUtf8());
    BeginAnew();
    qunsetenv("LAMPLIGHT_CONTENT");
    ASSERT_TRUE(Play(ComeIn + "language en\nwait 6\n"));
    const auto find = [this](quint32 id) {
        const auto& letters = Get<MailService>().Letters();
        const auto letter = std::ranges::find(letters, id, &LetterModel::Id);
        return letter == letters.end() ? LetterModel() : *letter;
    };
    EXPECT_EQ(find(1).Title, "Добро пожаловать");
    EXPECT_EQ(find(1).Text, "Begin with her.");
    EXPECT_FALSE(find(2).Text.isEmpty());
    EXPECT_EQ(find(3).Text, "Read on.");
    EXPECT_FALSE(find(3).Picture.isEmpty());
    EXPECT_EQ(find(4).Title, "Кофе за наш сбой");

    WriteFile(content.ListPath("GameMail/3"), "{}"); // the translation is whole
    ASSERT_TRUE(Play("restart\n" + InMenu + "wait 6\n"));
    EXPECT_EQ(find(3).Text, "Read on.");
}

TEST_F(MailTest, OfMoreThanThereIsRoomForTheOldestStayAway)
{
    const QString longest(ContentBudget::Letter, u'ы');
    const std::tuple<QString, int, size_t> cases[] = {
        {longest, 140, ScreenBudget::Mailbox / longest.size()}, {"A short one", 600, ScreenBudget::Letters}};
    for (const auto& [text, sent, expected] : cases) {
        const OwnContent content;
        QString letters;
        for (int id = 101; id <= 100 + sent; ++id) {
            WriteFile(content.ListPath(QString("GameMail/%1").arg(id)),
                Json::Write(Json::Value::Object({{"id", id}, {"subject", "A letter"}, {"body", text}})));
            letters += QString("server letter %1\n").arg(id);
        }
        qputenv("LAMPLIGHT_CONTENT", content.Path().toUtf8());
        BeginAnew();
        qunsetenv("LAMPLIGHT_CONTENT");
        ASSERT_TRUE(Play(ComeIn + "wait 1\n" + letters + "restart\n" + InMenu + "wait 20"));
        const auto& kept = Get<MailService>().Letters();
        EXPECT_EQ(kept.size(), expected);
        EXPECT_FALSE(std::ranges::any_of(kept, &LetterModel::HasRead)) << "those were older";
    }
}

// The list that is being read still tells of it.
TEST_F(MailTest, ALetterDeletedWhileTheLanguageChangesStaysDeleted)
{
    ASSERT_TRUE(Play(ComeIn + "wait 1\ntap Почта\nserver fault GameMail late lasts 2\nlanguage en\nwait 1\n"));
    Get<MailService>().DeleteLetter(1);
    ASSERT_TRUE(Play("wait 10\n"));
    EXPECT_EQ(Letters(), "4 3 (2)");
}

TEST_F(MailTest, ALinkOpensWebPagesAndNothingElse)
{
    ASSERT_TRUE(Play(ComeIn + "wait 1\ntap Почта\ntap Новая серия «Фонарщицы»\nsee collapse\nwait 1"));
    OpenedPage page;
    for (const auto* scheme : {"https", "file", "smb"})
        QDesktopServices::setUrlHandler(scheme, &page, "Open");
    auto& window = game->Running().Window();
    auto* const body = FindItem(*window.contentItem(), "body");
    ASSERT_TRUE(body);
    const QUrl ball("https://lamplight.example/ball");
    QPointF link;
    for (double y = 0; y < body->height() && page.Address.isEmpty(); y += 20)
        Tap(window, link = body->mapToScene({100, y}));
    EXPECT_EQ(page.Address, ball);

    ASSERT_TRUE(Play("tap collapse\ngone collapse\nwait 1"));
    page.Address.clear();
    Tap(window, link, 10'000);
    ASSERT_TRUE(Play("see collapse\nwait 0.1"));
    Tap(window, link, 10'200);
    EXPECT_TRUE(page.Address.isEmpty()) << "the second half of a double tap on what was there before";
    Tap(window, link, 12'000);
    EXPECT_EQ(page.Address, ball);

    MessageElementWidget letter;
    for (const QString address : {"file:///usr/bin/xterm", "smb://host/share", "javascript:alert(1)", "//host/x", ""}) {
        page.Address.clear();
        letter.openLink(address);
        EXPECT_TRUE(page.Address.isEmpty()) << address.toStdString();
    }
    for (const auto* scheme : {"https", "file", "smb"})
        QDesktopServices::unsetUrlHandler(scheme);
}

TEST_F(MailTest, UnreadLettersLieInFrontThenTheNewest)
{
    const auto sorted = [](std::vector<std::tuple<quint32, const char*, bool>> letters) {
        std::vector<LetterModel> models;
        for (const auto& [id, date, hasRead] : letters)
            models.push_back({.Id = id, .Date = MailService::GetUtcTime(date), .HasRead = hasRead});
        std::vector<quint32> ids;
        for (const auto& letter : MailService::SortReceivedEmails(models))
            ids.push_back(letter.Id);
        return ids;
    };
    EXPECT_THAT(sorted({{1, "2026-12-01", false}, {3, "2026-12-03T10:00:00Z", false}, {0, "", false},
                    {2, "2026-12-02 10:00:00", false}, {4, "2026-12-04", true}}),
        ElementsAre(3, 2, 1, 0, 4));
    EXPECT_THAT(
        sorted({{1, "12/24/26", true}, {2, "2026-12-03T01:00:00+03:00", true}, {3, "2026-12-02T23:00:00", true}}),
        ElementsAre(3, 2, 1))
        << "without a zone it is UTC";
}

} // namespace Code
