/*
 * Plays whole games against the fake server to check the mailbox: which letters are there, what is
 * remembered on the device and how much is asked of the server. A test lets the server fail, lag
 * or change its letters, acts through the screen or directly on the mail service, and then
 * compares the letters, the requests counted or the cards in the list. Restarts separate what the
 * device has kept from what was merely in memory. Letters are told apart by id, and the order in
 * which they lie is part of what is checked.
 */
#include "economy/ICurrencyService.h"
#include "features/mail/MailService.h"
#include "features/mail/MessageElementWidget.h"
#include "platform/ContentBudget.h"
#include "platform/ScreenBudget.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"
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
    // Those that can be read, as they lie in the mailbox; what was read in brackets.
    std::string Letters()
    {
        QStringList all;
        for (const auto& letter : Get<MailService>().Letters())
            if (letter.Message)
                all << QString(letter.HasRead ? "(%1)" : "%1").arg(letter.Id);
        return all.join(' ').toStdString();
    }
    int Asked(const QString& path) { return game->Server().CountRequests(path); }
};

TEST_F(MailTest, WhatWasDoneStaysDoneAlsoWhenTheServerWasGone)
{
    for (const QString fault : {"500", "hangup", "silence"}) {
        SCOPED_TRACE(fault.toStdString());
        // The last round has left letters read and deleted, so each fault needs a fresh start.
        BeginAnew();
        ASSERT_TRUE(Play(ComeIn + "wait 9"));
        EXPECT_EQ(Letters(), "4 3 (2) (1)");

        ASSERT_TRUE(Play("server fault user/mail/set_read " + fault + " times 0\nserver fault user/mail/delete " +
                         fault + " times 0\n"));
        // The server takes neither of these, so after the kill it still lists letter 2 and has 4
        // as unread. Only what the device has written down can correct that.
        Get<MailService>().MarkLetterAsRead(4);
        Get<MailService>().DeleteLetter(2);
        ASSERT_TRUE(Play("wait 40"));
        game->Kill();
        ASSERT_TRUE(Play(InMenu + "wait 12")); // letters wait for whatever else is asked
        EXPECT_EQ(Letters(), "3 (4) (1)");

        ASSERT_TRUE(Play("server faults off\nrestart\n" + InMenu + "wait 9"));
        // With the faults gone, the first restart delivers the deletion. The count must not grow
        // at the second one, or it would be sent forever.
        const int told = Asked("user/mail/delete");
        ASSERT_TRUE(Play("restart\n" + InMenu + "wait 9"));
        EXPECT_EQ(Letters(), "3 (4) (1)");
        EXPECT_EQ(Asked("user/mail/delete"), told) << "the server knows by now";
    }
}

TEST_F(MailTest, PlayersOfOneDeviceHaveLettersOfTheirOwn)
{
    const auto comeInAsVera = "tap vk\nfollow Log in as Vera\n" + InMenu + "wait 9\n";
    // Vera's deletion of letter 1 fails and stays pending while somebody else comes in on the same
    // device.
    ASSERT_TRUE(Play(comeInAsVera + "server fault user/mail/delete hangup times 0"));
    Get<MailService>().DeleteLetter(1);
    ASSERT_TRUE(Play("server faults off\ntap settings\ntap logOut\ntap google\n" + InMenu + "wait 9"));
    EXPECT_EQ(Letters(), "4 3 (2) (1)");
    // The one request is Vera's failed attempt. Sending it again now would delete the letter of
    // the player who is there.
    EXPECT_EQ(Asked("user/mail/delete"), 1) << "nobody else's letters are deleted";
    Get<MailService>().DeleteLetter(4);
    ASSERT_TRUE(Play("wait 1\ntap settings\ntap logOut\n" + comeInAsVera));
    // The other player has deleted letter 4, but Vera still has hers. What is gone is letter 1, as
    // she wanted.
    EXPECT_EQ(Letters(), "4 3 (2)");
}

TEST_F(MailTest, WhatCouldntBeReadDoesntKeepTheOthersAway)
{
    ASSERT_TRUE(Play("server fault GameMail/3 badjson times 0\n" + ComeIn + "wait 15"));
    EXPECT_EQ(Letters(), "4 (2) (1)");
    // Nobody touches anything here: the letter that couldn't be read is tried again by itself.
    ASSERT_TRUE(Play("server faults off\nwait 60"));
    EXPECT_EQ(Letters(), "4 3 (2) (1)");
    // Now the list itself can't be read, and the letters have to come from the device.
    ASSERT_TRUE(Play("server fault user/mail/get badjson times 0\nrestart\n" + InMenu + "wait 1"));
    EXPECT_EQ(Letters(), "4 3 (2) (1)") << "as the device knew them";
}

TEST_F(MailTest, WhatALetterBringsIsCountedWhenTheMailboxTellsOfIt)
{
    const QString playOn = "wait 40\ntap Профиль\ntap Истории\n"; // who is there hasn't just come back
    ASSERT_TRUE(Play(ComeIn + "wait 9\n" + playOn + playOn));
    // Copied into an int, so that it keeps the count from before the letter, which brings two.
    const int cups = Get<ICurrencyService>().softCurrencyProperty();
    ASSERT_TRUE(Play("server letter 4\ntap Почта\nwait 2"));
    EXPECT_EQ(Get<ICurrencyService>().softCurrencyProperty(), cups + 2);
}

TEST_F(MailTest, LettersOfTheNightAreThereInTheMorning)
{
    // There is no restart: a short absence has to be enough for the mailbox to be read anew.
    ASSERT_TRUE(Play(ComeIn + "wait 9\nsleep 30000\nserver letters 5\naway 1\nwait 9"));
    EXPECT_EQ(Get<MailService>().Letters().size(), 5);
}

TEST_F(MailTest, AnEmptyMailboxIsToldOnlyByTheServer)
{
    ASSERT_TRUE(Play("server fault GameMail silence times 0\n" + ComeIn +
                     "tap Почта\nsee Письма ещё в пути. Они появятся сами, как только дойдут."));
    // The mailbox stays open and nothing is tapped, so the letters have to appear in the page by
    // themselves.
    ASSERT_TRUE(Play("server faults off\nwait 60\nsee Кофе за наш сбой"));

    // The same where there is no list, or one of which nothing can be read.
    for (const QString fault : {"null", "404", "types"}) {
        SCOPED_TRACE(fault.toStdString());
        BeginAnew();
        ASSERT_TRUE(
            Play("server fault mail/get " + fault + " times 0\n" + ComeIn + "tap Почта\nsee Письма ещё в пути. " +
                 "Они появятся сами, как только дойдут.\nserver faults off\nwait 20\nsee Кофе за наш сбой"));
    }
}

// What a letter says hardly ever changes.
TEST_F(MailTest, WhatTheDeviceHasIsntAskedForAgain)
{
    ASSERT_TRUE(Play(ComeIn + "wait 9\nlanguage en\nwait 9\nserver letter 1"));
    // Counted when both languages have been on the screen once. Neither the switches nor the
    // restart below may add a request for a letter.
    const int asked = Asked("GameMail");
    ASSERT_TRUE(Play("language ru\nwait 9\nlanguage en\nrestart\n" + InMenu + "wait 9"));
    EXPECT_EQ(Asked("GameMail"), asked);
    EXPECT_EQ(Letters(), "1 4 3 (2)");

    // A damaged copy is none.
    ASSERT_TRUE(Play("damage letter_en_3\nrestart\n" + InMenu + "wait 9"));
    EXPECT_EQ(Asked("GameMail"), asked + 2) << "with its original";
    EXPECT_EQ(Letters(), "1 4 3 (2)");

    // The mail calls are silent, so what is shown can only come from the device.
    ASSERT_TRUE(Play("server fault mail silence times 0\nrestart\n" + InMenu + "tap Mail\nsee Welcome"));
}

TEST_F(MailTest, AMailboxOfYearsAsksOnlyForWhatIsSeen)
{
    ASSERT_TRUE(Play(ComeIn + "server letters 300\nrestart\n" + InMenu + "wait 20\ntap Почта\nsee letter\nwait 20"));
    // A reference into the service's list, so the check after the scrolling sees the text that has
    // come in since.
    const auto& letters = Get<MailService>().Letters();
    ASSERT_EQ(letters.size(), 300u);
    EXPECT_EQ(letters.front().Id, 300u);
    // The newest lies in front with id 300. The letters near the top have their text, the
    // hundredth is so far known only by its place in the list.
    EXPECT_TRUE(letters[12].Message);
    EXPECT_FALSE(letters[100].Message);
    EXPECT_LT(Asked("GameMail"), 50);
    auto& list = *FindItem(*game->Running().Window().contentItem(), "letters");
    // Moves the list down by a hundred cards, which brings that letter into view and must be
    // enough to fetch it.
    list.setProperty("contentY", 100 * FindItem(list, "letter")->height());
    ASSERT_TRUE(Play("wait 5"));
    EXPECT_TRUE(letters[100].Message);
}

// Somebody has looked in, and goes on to a story.
TEST_F(MailTest, WhoHasLeftTheMailboxWaitsForNoLetter)
{
    ASSERT_TRUE(Play(ComeIn + "server letters 300\nserver fault GameMail silence times 0\nrestart\n" + InMenu +
                     "wait 9\ntap Почта\nwait 5\ntap Истории\nwait 2"));
    const auto before = game->Server().Requests().size();
    ASSERT_TRUE(Play("wait 120"));
    // A set of paths, because a silent server may be asked for the same letter repeatedly. What
    // counts is how many different letters are still wanted after the mailbox was left.
    std::set<QString> letters;
    for (const auto& request : game->Server().Requests() | std::views::drop(before))
        if (request.path.contains("GameMail"))
            letters.insert(request.path);
    EXPECT_LE(letters.size(), 8u);
}

// Newer ones come while the mailbox is open: who has only opened it sees them, who reads goes on reading.
TEST_F(MailTest, KnownLettersAreThereAtOnceAndNewerOnesAbove)
{
    for (const bool isReading : {false, true}) {
        SCOPED_TRACE(isReading);
        BeginAnew();
        // The device knows four letters, the server has forty, and its list comes five seconds
        // late.
        ASSERT_TRUE(Play(ComeIn + "wait 9\nserver letters 40\nserver fault mail/get late times 0 lasts 5\nrestart\n" +
                         InMenu + "tap Почта"));
        const auto opened = loop.RealTime();
        ASSERT_TRUE(Play("see Кофе за наш сбой"));
        // Less than the delay of the list, so what is seen so far comes from the device.
        EXPECT_LT(loop.RealTime() - opened, 1s);
        if (isReading)
            ASSERT_TRUE(Play("tap Кофе за наш сбой\nsee collapse\nwait 1"));
        auto& list = *FindItem(*game->Running().Window().contentItem(), "letters");
        const auto* const seen = FindItem(list, "letter");
        // Taken before the new letters arrive; both checks at the end compare with this place.
        const auto place = seen->mapToScene({0, 0});
        const auto count = [&] { return int(seen->parentItem()->childItems().size()); };
        ASSERT_EQ(count(), 4);
        ASSERT_TRUE(Play("wait 9"));
        EXPECT_EQ(count(), 40);
        // Who reads must find the same card where it was, with the newer ones above it. Who has
        // only opened the mailbox stays at the top, so the card that comes first now has to stand
        // there.
        const auto* const expected = isReading ? seen : FindItem(list, "letter");
        EXPECT_NEAR(expected->mapToScene({0, 0}).y(), place.y(), 1);
    }
}

// The device still knows it, but not what it says.
TEST_F(MailTest, ALetterThatIsGoneElsewhereLeavesNoEmptyCard)
{
    ASSERT_TRUE(Play(ComeIn + "wait 9"));
    const auto& addresses = Get<IAppServerService>();
    // Sent past the mail service, so this game doesn't learn of the deletion until it reads the
    // list again.
    Wait(Get<IRequestService>().SendWebRequest(
        RequestData::Post(addresses.GetBackendURL() + "user/mail/delete", MailSetRequestDto{{3}})));
    // The device's copy of the text is damaged as well. Until the late list arrives, letter 3 is
    // an id without a message, and afterwards it must have no card either.
    ASSERT_TRUE(Play("damage letter_ru_3\nserver fault mail late times 0 lasts 2\nrestart\n" + InMenu +
                     "tap Почта\nsee Кофе за наш сбой\nwait 9"));
    EXPECT_EQ(Letters(), "4 (2) (1)");
    const auto& list = *FindItem(*game->Running().Window().contentItem(), "letters");
    EXPECT_EQ(FindItem(list, "letter")->parentItem()->childItems().size(), 3);
}

TEST_F(MailTest, WhatWasDoneOnAnotherDeviceCountsHere)
{
    ASSERT_TRUE(Play(ComeIn + "wait 9"));
    const auto& addresses = Get<IAppServerService>();
    // These go past the mail service as well: the game has to find out from the list that 4 is
    // read and 1 is gone.
    for (const auto& [call, id] : {std::pair("set_read", 4), {"delete", 1}})
        Wait(Get<IRequestService>().SendWebRequest(
            RequestData::Post(addresses.GetBackendURL() + "user/mail/" + call, MailSetRequestDto{{quint32(id)}})));
    ASSERT_TRUE(Play("wait 60\ntap Почта\nwait 5"));
    EXPECT_EQ(Letters(), "3 (4) (2)");
    EXPECT_TRUE(Play("restart\n" + InMenu));
    // Looked at right after the restart, so the device must have kept what the list said.
    EXPECT_EQ(Letters(), "3 (4) (2)");
}

TEST_F(MailTest, ACorrectedLetterIsReadAsItIsNowAndAWithdrawnOneIsGone)
{
    const OwnContent content;
    // Needed only while BeginAnew starts the game over; it is unset at once so that the tests that
    // follow get the usual letters.
    qputenv("LAMPLIGHT_CONTENT", content.Path().toUtf8());
    BeginAnew();
    qunsetenv("LAMPLIGHT_CONTENT");
    ASSERT_TRUE(Play(ComeIn + "wait 9"));
    WriteFile(content.ListPath("GameMail/4"), R"({"id": 4, "subject": "Чай", "body": "Две чашки."})");
    QFile::remove(content.ListPath("GameMail/3"));
    QFile::remove(content.ListPath("GameMail/3.en"));
    // The first restart must show the corrected text in the open mailbox. The second checks that
    // letter 3 doesn't come back from what the device has kept.
    ASSERT_TRUE(Play("restart\n" + InMenu + "tap Почта\nsee Чай\nwait 9\nrestart\n" + InMenu + "wait 9"));
    EXPECT_EQ(Letters(), "4 (2) (1)");
}

TEST_F(MailTest, ALetterStaysOpenWhenTheOthersCome)
{
    // Letter 4 comes nine seconds late and lies above the one that is open. If its arrival closed
    // the open letter, there would be no collapse to tap.
    ASSERT_TRUE(Play("server fault GameMail/4 late times 0 lasts 9\n" + ComeIn +
                     "tap Почта\ntap Новая серия «Фонарщицы»\nsee collapse\nwait 12"));
    EXPECT_EQ(Letters(), "4 (3) (2) (1)");
    EXPECT_TRUE(Play("tap collapse\nsee Кофе за наш сбой"));
}

TEST_F(MailTest, LettersFollowTheLanguage)
{
    // The second language is chosen while the letters of the first are still on their way. Late
    // Turkish answers must neither replace the English ones nor double the letters.
    ASSERT_TRUE(Play(ComeIn + "wait 9\nserver fault GameMail late lasts 4\nlanguage tr\nlanguage en\nwait 6\n"));
    EXPECT_EQ(Letters(), "4 3 (2) (1)");
    EXPECT_TRUE(Play("tap Mail\nsee Welcome"));
}

TEST_F(MailTest, WhatIsntTranslatedYetStandsThereInTheOriginal)
{
    const OwnContent content;
    // Four stages of a translation: one without a subject, one with nothing but nulls, one with
    // both texts, and an empty object.
    const std::pair<int, const char*> drafts[] = {{1, R"({"id": 1, "subject": "", "body": "Begin with her."})"},
        {2, R"({"id": 2, "subject": null, "body": null})"}, {3, R"({"id": 3, "subject": "News", "body": "Read on."})"},
        {4, "{}"}};
    for (const auto& [id, draft] : drafts)
        WriteFile(content.ListPath(QString("GameMail/%1.en").arg(id)), draft);
    qputenv("LAMPLIGHT_CONTENT", content.Path().toUtf8());
    BeginAnew();
    qunsetenv("LAMPLIGHT_CONTENT");
    ASSERT_TRUE(Play(ComeIn + "language en\nwait 6\n"));
    // A letter that is missing or has no text yet gives an empty message, so the checks fail
    // instead of reading through a null pointer.
    const auto find = [this](quint32 id) {
        const auto* const letter = Get<MailService>().Find(id);
        return letter ? letter->Message.value_or(MessageDto()) : MessageDto();
    };
    EXPECT_EQ(find(1).subject, "Добро пожаловать");
    // The gaps are filled field by field: the subject is the original's, the body the
    // translation's. Likewise letter 3 has no pictures in its draft and gets those of the
    // original.
    EXPECT_EQ(find(1).body, "Begin with her.");
    EXPECT_FALSE(find(2).body.isEmpty());
    EXPECT_EQ(find(3).body, "Read on.");
    EXPECT_FALSE(find(3).images.empty());
    EXPECT_EQ(find(4).subject, "Кофе за наш сбой");

    // Now it is the original that is empty, and a translation with its own subject and body must
    // still be shown.
    WriteFile(content.ListPath("GameMail/3"), "{}"); // the translation is whole
    ASSERT_TRUE(Play("restart\n" + InMenu + "wait 6\n"));
    EXPECT_EQ(find(3).body, "Read on.");
}

TEST_F(MailTest, OfMoreThanThereIsRoomForTheOldestStayAway)
{
    const OwnContent content;
    // The body alone is as long as the budget of one letter, so the number of texts that fit into
    // the mailbox is a plain division in the last check.
    WriteFile(content.ListPath("GameMail/1"),
        Json::Write(Json::Value::Object({{"subject", "A letter"}, {"body", QString(ContentBudget::Letter, u'ы')}})));
    for (const int id : {2, 3, 4})
        QFile::remove(content.ListPath(QString("GameMail/%1").arg(id)));
    qputenv("LAMPLIGHT_CONTENT", content.Path().toUtf8());
    BeginAnew();
    qunsetenv("LAMPLIGHT_CONTENT");
    ASSERT_TRUE(Play(ComeIn + "server letters 600\nrestart\n" + InMenu + "wait 9"));
    auto& mail = Get<MailService>();
    ASSERT_EQ(mail.Letters().size(), ScreenBudget::Letters);
    // The oldest has the lowest id. It isn't among those kept, and -1 says so.
    EXPECT_EQ(mail.GetLatterIndex(1), -1);

    for (int first = 0; first < 200; first += 20) {
        std::vector<quint32> ids;
        for (int i = first; i < first + 20; ++i)
            ids.push_back(mail.Letters()[i].Id);
        // Looks at 200 letters, twenty at a time, with two seconds each for their texts. What was
        // looked at earlier has to give up its text once the budget of the mailbox is used up.
        mail.LookAt(ids);
        ASSERT_TRUE(Play("wait 2"));
    }
    const auto isThere = [](const auto& letter) { return letter.Message.has_value(); };
    EXPECT_EQ(std::ranges::count_if(mail.Letters(), isThere), ScreenBudget::Mailbox / ContentBudget::Letter);
}

// The list that is being read still tells of it.
TEST_F(MailTest, ALetterDeletedWhileTheLanguageChangesStaysDeleted)
{
    ASSERT_TRUE(Play(ComeIn + "wait 9\ntap Почта\nserver fault GameMail late lasts 2\nlanguage en\nwait 1\n"));
    // A second after the change, with the letters due only after two: what arrives later must not
    // bring this one back.
    Get<MailService>().DeleteLetter(1);
    ASSERT_TRUE(Play("wait 10\n"));
    EXPECT_EQ(Letters(), "4 3 (2)");
}

TEST_F(MailTest, ALinkOpensWebPagesAndNothingElse)
{
    ASSERT_TRUE(Play(ComeIn + "wait 9\ntap Почта\ntap Новая серия «Фонарщицы»\nsee collapse\nwait 1"));
    OpenedPage page;
    // The other schemes get the same handler, so that an address which is opened wrongly shows up
    // in the page instead of starting something on the desktop.
    for (const auto* scheme : {"https", "file", "smb"})
        QDesktopServices::setUrlHandler(scheme, &page, "Open");
    auto& window = game->Running().Window();
    auto* const body = FindItem(*window.contentItem(), "body");
    ASSERT_TRUE(body);
    const QUrl ball("https://lamplight.example/ball");
    QPointF link;
    // Where the link lies depends on the layout, so the body is tapped downwards every 20 units
    // until a page opens. The last point tapped is kept for the taps below.
    for (double y = 0; y < body->height() && page.Address.isEmpty(); y += 20)
        Tap(window, link = body->mapToScene({100, y}));
    EXPECT_EQ(page.Address, ball);

    ASSERT_TRUE(Play("tap collapse\ngone collapse\nwait 1"));
    page.Address.clear();
    // The last argument is the time of the tap in milliseconds. This one opens the letter; the
    // next, 200 ms later, hits the link that has just appeared there and must not count. Two
    // seconds after the first it is a tap of its own and opens the page.
    Tap(window, link, 10'000);
    ASSERT_TRUE(Play("see collapse\nwait 0.1"));
    Tap(window, link, 10'200);
    EXPECT_TRUE(page.Address.isEmpty()) << "the second half of a double tap on what was there before";
    Tap(window, link, 12'000);
    EXPECT_EQ(page.Address, ball);

    MessageElementWidget letter;
    // Only web addresses may leave the game. A local file, a share, a script, an address without a
    // scheme and an empty one open nothing.
    for (const QString address : {"file:///usr/bin/xterm", "smb://host/share", "javascript:alert(1)", "//host/x", ""}) {
        page.Address.clear();
        letter.openLink(address);
        EXPECT_TRUE(page.Address.isEmpty()) << address.toStdString();
    }
    // The handlers point to the local page and must not outlast it.
    for (const auto* scheme : {"https", "file", "smb"})
        QDesktopServices::unsetUrlHandler(scheme);
}

TEST_F(MailTest, UnreadLettersLieInFrontThenTheNewest)
{
    // Builds letters from id, date and whether they were read, and gives back the ids in sorted
    // order.
    const auto sorted = [](std::vector<std::tuple<quint32, const char*, bool>> letters) {
        std::vector<LetterModel> models;
        for (const auto& [id, date, hasRead] : letters)
            models.push_back({.Id = id, .Date = MailService::GetUtcTime(date), .HasRead = hasRead});
        std::vector<quint32> ids;
        for (const auto& letter : MailService::SortReceivedEmails(models))
            ids.push_back(letter.Id);
        return ids;
    };
    // Letter 4 is the newest but has been read, so it comes last. Letter 0 has no date and lies
    // behind the unread ones that have one. The dates come in three notations that must compare
    // with each other.
    EXPECT_THAT(sorted({{1, "2026-12-01", false}, {3, "2026-12-03T10:00:00Z", false}, {0, "", false},
                    {2, "2026-12-02 10:00:00", false}, {4, "2026-12-04", true}}),
        ElementsAre(3, 2, 1, 0, 4));
    // 01:00 at +03:00 is 22:00 UTC on the day before, so letter 2 is older than letter 3 of 23:00.
    // The date with slashes lies behind both, although read as 24 December it would be the newest.
    EXPECT_THAT(
        sorted({{1, "12/24/26", true}, {2, "2026-12-03T01:00:00+03:00", true}, {3, "2026-12-02T23:00:00", true}}),
        ElementsAre(3, 2, 1))
        << "without a zone it is UTC";
}

} // namespace Code
