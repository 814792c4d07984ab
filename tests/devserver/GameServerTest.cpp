/*
 * Runs a GameServer inside the test process and talks to it the way the game, a browser or a bare
 * socket would, then checks the answers and what the server remembers. Device carries the token
 * from the login to the requests after it, so a test logs in before it touches a player's data.
 * Control gives the server commands that set balances, subscriptions, delays and faults, and the
 * next requests show their effect. Tests that use Device create the FrameLoop first, and several
 * move its clock instead of waiting. Story, Choice and Chapter are the request bodies they share;
 * the content tests need no server and use ContentFiles directly.
 */
#include "devserver/GameServer.h"
#include "devserver/ContentFiles.h"
#include "platform/Files.h"
#include "platform/Json.h"
#include "save/ChapterPlace.h"
#include "save/StorySaveRecords.h"
#include "save/UserGameData.h"
#include "tests/support/Await.h"
#include "tests/support/FakeOpener.h"

#include <QDir>
#include <QJsonDocument>
#include <QProcess>
#include <QTcpSocket>
#include <QTemporaryDir>

#include <gmock/gmock.h>

#include <unistd.h>

using namespace Code;
using namespace testing;

namespace {

// The result of the parse is dereferenced unchecked, so the body has to be JSON. Answers that may
// be plain text, such as "the token has expired", are compared through Body instead.
Json::Value ReadJson(const HttpAnswer& answer)
{
    return *Json::Read<Json::Value>(answer.Body);
}

// Holds the server by reference, so the server has to outlive it. The id is what makes it the same
// player again: a new Device with the default id finds the saves of an earlier one after it has
// logged in.
class Device
{
public:
    explicit Device(const GameServer& server, const QString& id = "device") : _server(server), _id(id) {}

    HttpAnswer Get(const QString& path) { return Ask("GET", path, {}); }
    HttpAnswer Post(const QString& path, const QByteArray& body) { return Ask("POST", path, body); }
    // A second call replaces the token, which is how a test recovers from an expired one. The id
    // is pasted into the JSON unescaped, so it must not contain quotes or backslashes.
    void LogIn()
    {
        _token = ReadJson(Post("apiv4/auth/login", R"({"deviceID":")" + _id.toUtf8() + "\"}"))["token"].Text();
    }

private:
    // The server's address ends with a slash, so paths are given without a leading one.
    HttpAnswer Ask(const QByteArray& method, const QString& path, const QByteArray& body)
    {
        // The 60 seconds matter to the fault tests: a fault that "lasts 90" outlives them and ends
        // as a ConnectionError, while plain "slow" and "late" still deliver their answer.
        HttpRequest request{.Url = _server.Url() + path, .Method = method, .Body = body, .Timeout = 60s};
        // Without a login the header is left out altogether, which is how the stranger below gets
        // its 403.
        if (!_token.isEmpty())
            request.Headers["Authorization"] = "Bearer " + _token.toUtf8();
        return Await(Send(request), _server);
    }

    const GameServer& _server;
    QString _id, _token;
};

// A choice that costs donuts. Its neighbours 1010521 and 1010734 in the same chapter don't, and
// the server refuses to sell them.
const QByteArray Choice = R"({"type":1,"id":1010522,"chapter_id":101})";
// The gameData is JSON inside a JSON text, hence the escaped quotes. The server has to give this
// back byte for byte, so spacing and the order of the fields count. One test also replaces the
// exact piece "storyId":1 in it.
const QByteArray Story =
    R"({"storyId":1,"saveSlot":1,"activeSlot":1,"progress":1,"gameData":"{\"heroName\":\"Vera\"}","done":false})";

// Story 1 and slot 1 are fixed. Slide ids begin with their chapter: Chapter(101, 1, 101003) is
// chapter 101, first in order, left at slide 3.
QByteArray Chapter(int id, int order, int slide)
{
    return QString(R"({"storyID":1,"chapterID":%1,"chapterNumber":%2,"progress":1,"saveSlot":1,)"
                   R"("gameData":"{\"RelationProgress\":{},\"LastSlideId\":%3}","done":false,"dontReset":true})")
        .arg(id)
        .arg(order)
        .arg(slide)
        .toUtf8();
}

} // namespace

// The second server shares nothing with the first but the players' folder, so whatever it still
// knows has been read from there.
TEST(GameServerTest, AnEveningOfAGuestSurvivesARestart)
{
    FrameLoop loop;
    const QTemporaryDir players;
    {
        // The inner scope destroys this server before the next one opens the same folder;
        // otherwise two would work on the same files.
        GameServer server({.players = players.path()});
        Device device(server);
        device.LogIn();
        EXPECT_EQ(ReadJson(device.Get("apiv4/account/get"))["amountDonut"].Int(), 100);
        EXPECT_EQ(ReadJson(device.Get("admin/Data/Stories?locale=en"))[0]["name"].Text(), "The Lamplighter");
        EXPECT_EQ(ReadJson(device.Get("admin/Data/Slides/101?locale=ru"))[0]["id"].Int(), 101001);
        EXPECT_TRUE(device.Get("admin/img/bg/canal_night.webp").Body.startsWith("RIFF"));
        // A save that doesn't exist is answered with null and not with an error.
        EXPECT_EQ(device.Get("apiv4/user/load_story/1/1").Body, "null");
        EXPECT_TRUE(ReadJson(device.Get("apiv4/user/get"))["gameData"].IsText());

        EXPECT_EQ(device.Post("apiv4/user/save_story", Story).Code, 200);
        // Chapter 102 is saved before 101 on purpose, so that the order of saving differs from the
        // order of the numbers. The checks after the restart depend on it.
        EXPECT_EQ(device.Post("apiv4/user/save_chapter/", Chapter(102, 2, 102007)).Code, 200);
        EXPECT_EQ(device.Post("apiv4/user/save_chapter/", Chapter(101, 1, 101003)).Code, 200);
    }
    GameServer server({.players = players.path()});
    Device device(server);
    device.LogIn();
    EXPECT_EQ(device.Get("apiv4/user/load_story/1/1").Body, Story);
    // The chapter to go on with is the one saved last, 101, though 102 has the higher number.
    EXPECT_EQ(ReadJson(device.Get("apiv4/user/load_chapter/1/1"))["chapterID"].Int(), 101);
    const auto progress = ReadJson(device.Get("apiv4/user/stories_progress_all_slots"))["slots"]["1"]["stories"]["1"];
    ASSERT_EQ(progress["chapters"].Count(), 2);
    // The chapters are listed in the order of their first save, so 102 comes first here. Sorted by
    // number, this would be 101003.
    EXPECT_EQ(progress["chapters"].Members()[0].second["slideID"].Int(), 102007);
    EXPECT_EQ(progress["slotsCount"].Int(), 1);
}

// A refusal has to say which field or path was at fault, not just fail, so the rows check the
// status and a piece of the message.
TEST(GameServerTest, NamesWhatIsWrongWithARequest)
{
    FrameLoop loop;
    GameServer server;
    // The stranger never logs in and stands for a request without a token.
    Device device(server), stranger(server);
    device.LogIn();
    // Two rows need their numbers explained. 4294967297 is 2^32 + 1, which would pass as story 1
    // if it were cut to 32 bits. The inner text {"savedCostumes": is 17 bytes long, so "byte 17"
    // points to its end, where a value was expected. The last two rows are about the path and the
    // method, so their body is empty.
    const struct
    {
        const char* path;
        QByteArray body;
        int status;
        const char* named;
    } cases[] = {
        {"apiv4/auth/login", R"({"deviceId":"d"})", 400, "\"deviceID\" is missing"},
        {"apiv4/auth/login", R"({"deviceID":5})", 400, "\"deviceID\" has to be a text, but it is 5"},
        {"apiv4/auth/login", "deviceID=5", 400, "isn't JSON"},
        {"apiv4/user/save", R"({"gameData":"{\"savedCostumes\":"})", 400,
            "the text in \"gameData\" isn't JSON: byte 17"},
        {"apiv4/user/save", R"({"gameData":"5"})", 400, "\"gameData\" has to be the text of a JSON object"},
        {"apiv4/user/save_story", QByteArray(Story).replace("\"storyId\":1", "\"storyId\":4294967297"), 400,
            "\"storyId\" has to be a whole number"},
        {"apiv4/user/add_chapter_bonus", R"({"storyID":1,"saveSlot":1,"chapterID":201,"type":1})", 400,
            "chapter 201 belongs to story 2, not 1"},
        {"apiv4/account/decrease_new", R"({"type":1,"id":"1010522","chapter_id":101})", 400,
            "\"id\" has to be a whole number"},
        {"apiv4/account/decrease_new", R"({"type":1,"id":77,"chapter_id":101})", 400, "chapter 101 has no choices 77"},
        {"apiv4/account/decrease_new", R"({"type":1,"id":1010734,"chapter_id":101})", 400, "isn't paid with money"},
        {"apiv4/account/decrease_new", R"({"type":1,"id":1010521,"chapter_id":101})", 400, "isn't paid with money"},
        {"apiv4/user/nothing", "", 404, "unknown path"},
        {"apiv4/account/get", "", 405, "another method"},
    };
    for (const auto& [path, body, status, named] : cases) {
        const auto answer = device.Post(path, body);
        EXPECT_EQ(answer.Code, status) << path << body.toStdString();
        EXPECT_THAT(answer.Body.toStdString(), HasSubstr(named)) << path << body.toStdString();
    }
    // The order matters: first a request without a token, then one whose token has expired. The
    // two are told apart by the answer, and a new login is enough to go on.
    EXPECT_EQ(stranger.Get("apiv4/account/get").Code, 403);
    server.Control("expire");
    EXPECT_EQ(device.Get("apiv4/account/get").Body, "the token has expired");
    device.LogIn();
    EXPECT_EQ(device.Get("apiv4/account/get").Code, 200);
}

// Headers that browsers add tell where a request comes from. One without them counts as coming
// from a program and is answered; a foreign Host, Origin, Referer or Sec-Fetch-Site is enough for
// a 403.
TEST(GameServerTest, WebPagesOfOthersAreRefused)
{
    FrameLoop loop;
    GameServer server;
    const auto own = server.Url().chopped(1).toUtf8();
    // "Origin: null" is the literal text a browser sends for a sandboxed frame. "same-site" is
    // refused because ports don't count for a site: a page from another port of this machine is
    // still another origin.
    const struct
    {
        const char* sender;
        QMap<QByteArray, QByteArray> headers;
        int status;
    } cases[] = {
        {"a program", {}, 200},
        {"by name", {{"Host", "localhost:8080"}}, 200},
        {"its own page",
            {{"Host", own.mid(7)}, {"Origin", own}, {"Referer", own + "/shop/"}, {"Sec-Fetch-Site", "same-origin"}},
            200},
        {"an address that was typed", {{"Sec-Fetch-Site", "none"}}, 200},
        {"a script", {{"Origin", "https://evil.test"}}, 403},
        {"a frame", {{"Origin", "null"}}, 403},
        {"a picture", {{"Sec-Fetch-Site", "cross-site"}}, 403},
        {"a page of another server here", {{"Sec-Fetch-Site", "same-site"}}, 403},
        {"an old browser's picture", {{"Referer", "https://evil.test/"}}, 403},
        {"one whose name begins alike", {{"Referer", own + ".evil.test/"}}, 403},
        {"a name that leads to this machine", {{"Host", "evil.test:8080"}}, 403},
        {"its page", {{"Host", "evil.test:8080"}, {"Origin", "http://evil.test:8080"}}, 403},
        {"a name that looks like a number", {{"Host", "127.0.0.1.evil.test"}}, 403},
    };
    // The rules hold for the commands as well as for the plain game data, so the whole table is
    // run against both addresses.
    for (const auto& url : {server.ControlUrl(), server.Url() + "admin/Data/Stories?locale=en"})
        for (const auto& [sender, headers, status] : cases) {
            HttpRequest request{.Url = url, .Method = url.contains("control") ? "POST" : "GET", .Body = "help"};
            for (const auto& [name, value] : headers.asKeyValueRange())
                request.Headers[name] = value;
            EXPECT_EQ(Await(Send(request), server).Code, status) << sender;
        }
}

// Written to a bare socket, since an HTTP client would set the lengths itself. The announced
// gigabyte is not sent, so an answer proves that the server has decided by the headers and hasn't
// waited for the body.
TEST(GameServerTest, RefusesByTheHeadersWhatMustNotComeOrIsTooLong)
{
    GameServer server;
    // The first row breaks two rules and expects 403, so the sender is checked before the length.
    // The last one puts two requests into one connection: the first names localhost and carries
    // the 4 bytes "help", the second names a foreign host, and what comes back has to begin with
    // 403 all the same.
    const struct
    {
        QByteArray headers;
        const char* answer;
    } cases[] = {
        {"Origin: https://evil.test\r\nContent-Length: 1000000000", "HTTP/1.1 403"},
        {"Content-Length: 1000000000", "HTTP/1.1 413"},
        {"Transfer-Encoding: chunked", "HTTP/1.1 411"},
        {"X: " + QByteArray(70'000, 'x'), "HTTP/1.1 431"},
        {"Content-Length: 4\r\n\r\nhelpPOST /control HTTP/1.1\r\nHost: evil.test", "HTTP/1.1 403"},
    };
    for (const auto& [headers, answer] : cases) {
        QTcpSocket visitor;
        visitor.connectToHost(QHostAddress::LocalHost, quint16(QUrl(server.ControlUrl()).port()));
        // The row's headers are placed between the Host line and the blank line that ends the
        // headers. Writing at once is fine: the socket buffers the bytes until it is connected.
        visitor.write("POST /control HTTP/1.1\r\nHost: localhost\r\n" + headers + "\r\n\r\n");
        // The server has to close the connection by itself after its refusal. What it sent before
        // that stays readable in the socket's buffer.
        EXPECT_TRUE(HappensSoon([&] { return visitor.state() == QTcpSocket::UnconnectedState; }))
            << "nothing more is read";
        EXPECT_THAT(visitor.readAll().toStdString(), StartsWith(answer));
    }
}

// Asks through a separate curl process, because the user a program runs as is what counts here.
TEST(GameServerTest, AnswersOnlyTheUserWhoHasStartedIt)
{
    GameServer server;
    // The words in "as" go before the command: with none, curl itself is started; with setpriv in
    // front, curl becomes its argument and runs under another user id.
    const auto ask = [&](QStringList as) {
        QProcess program;
        const auto command = as + QStringList{"curl", "-sd", "help", server.ControlUrl()};
        program.start(command.front(), command.mid(1));
        EXPECT_TRUE(HappensSoon([&] { return program.state() == QProcess::NotRunning; }));
        return program.readAllStandardOutput();
    };
    EXPECT_FALSE(ask({}).isEmpty());
    // Changing to another user takes root's rights, so this half is skipped for ordinary users.
    if (::geteuid() == 0)
        EXPECT_TRUE(ask({"setpriv", "--reuid=65534", "--regid=65534", "--clear-groups"}).isEmpty());
}

// Media are looked up in "media" and tables in "api/Data". One step up from the first and two from
// the second lead to the same place, the content folder itself, which isn't given out.
TEST(GameServerTest, OnlyTheContentsOwnFilesAreGivenOut)
{
    const Devserver::ContentFiles content(SOURCE_FOLDER "/devserver/content");
    EXPECT_FALSE(content.Media("img/bg/canal_night.webp").body.isEmpty());
    EXPECT_THROW(content.Media("../check"), Devserver::Refusal);
    EXPECT_THROW(content.Record("../../check", "ru"), Devserver::Refusal);
}

// An empty file is read as a JSON null and not reported as broken, so content can be switched off
// by emptying its file.
TEST(GameServerTest, AnEmptyFileOffersNothing)
{
    const QTemporaryDir place;
    QDir(place.path()).mkpath("api/Data");
    QDir(place.path()).mkpath("shop");
    WriteFile(place.filePath("api/Data/ActualWheelBox.json"), "");
    WriteFile(place.filePath("shop/data.json"), "");
    const Devserver::ContentFiles content(place.path());
    EXPECT_TRUE(content.Read("ActualWheelBox").IsNull());
    EXPECT_TRUE(content.Shop().IsNull());
}

// Neither the extension nor the language in a file's name depends on capitals. Without a file for
// the language, the one without a language is used, so "ru" gets 502.JSON here.
TEST(GameServerTest, ATableIsFoundWhateverItsCapitals)
{
    const QTemporaryDir place;
    QDir(place.path()).mkpath("api/Data/Slides");
    WriteFile(place.filePath("api/Data/Slides/502.JSON"), "[502]");
    WriteFile(place.filePath("api/Data/Slides/502.En.json"), "[5020]");
    const Devserver::ContentFiles content(place.path());
    EXPECT_EQ(content.Record("Slides/502", "ru").body, "[502]");
    EXPECT_EQ(content.Record("Slides/502", "en").body, "[5020]");
    // The beginning of a name must not match: 50 isn't 502. A missing table is an empty list, not
    // an error.
    EXPECT_EQ(content.Record("Slides/50", "ru").body, "[]");
}

// Whoever opens it in a browser would have its script command the server.
TEST(GameServerTest, AWritersPageIsNoneOfTheServersOwn)
{
    const QTemporaryDir place;
    QDir(place.path()).mkpath("media");
    // One page lies in the media folder, the other in the folder of the bundles, which is the
    // second argument below and here the same directory.
    for (const char* page : {"media/a.html", "b.html"})
        WriteFile(place.filePath(page), "<script>");
    const Devserver::ContentFiles content(place.path(), place.path());
    // "sandbox" without exceptions keeps a browser from running the page's scripts and gives the
    // page an origin of its own kind, sent as "null", which the server refuses elsewhere.
    // "nosniff" keeps the browser from taking another type for a page. The last path carries the
    // tag in its name, with no such file behind it.
    for (const auto& answer :
        {content.Media("a.html"), content.Delivery("a.html"), content.Delivery("AssetBundles/b.html"),
            content.Delivery("AssetBundles/Prod/<script>/AssetBundlesManifest.json")})
    {
        EXPECT_EQ(answer.headers.at("Content-Security-Policy"), "sandbox") << answer.body.toStdString();
        EXPECT_EQ(answer.headers.at("X-Content-Type-Options"), "nosniff") << answer.body.toStdString();
    }
}

// Others may write there, too.
TEST(GameServerTest, NoLinkLeadsOutOfWhatIsPublished)
{
    const QTemporaryDir place;
    QDir(place.path()).mkpath("real");
    WriteFile(place.filePath("real/a.bundle"), "published");
    WriteFile(place.filePath("key"), "private");
    // QFile::link takes the target first and then the link's name. The published folder may itself
    // be a link and is followed; the link inside it that points to "key" must not be.
    QFile::link(place.filePath("real"), place.filePath("bundles"));
    QFile::link(place.filePath("key"), place.filePath("real/key.bundle"));
    const Devserver::ContentFiles content(SOURCE_FOLDER "/devserver/content", place.filePath("bundles"));
    EXPECT_EQ(content.Delivery("AssetBundles/a.bundle").body, "published");
    EXPECT_THROW(content.Delivery("AssetBundles/key.bundle"), Devserver::Refusal);
}

// The device doesn't log in, so the right answer to this question is "false". Each row spoils one
// answer, and the next one has to be right again.
TEST(GameServerTest, EachFaultGoesAwayWhenItIsUsedUp)
{
    FrameLoop loop;
    GameServer server;
    Device device(server);
    const auto ask = [&] { return device.Post("apiv4/auth/check_deviceid", R"({"deviceID":"device"})"); };
    const struct
    {
        const char* fault;
        int code;
        QByteArray body;
        // Kept apart from the code because the two can disagree: with "half" the status 200 has
        // arrived and 2 of the 5 bytes of "false", and yet the connection has failed.
        HttpOutcome outcome;
    } cases[] = {
        {"423", 423, "a fault was asked for", HttpOutcome::ProtocolError},
        {"hotel", 302, "", HttpOutcome::ProtocolError},
        {"moved", 200, "false", HttpOutcome::Success},
        {"badjson", 200, "{\"broken\": [1, ", HttpOutcome::Success},
        {"silence", 0, "", HttpOutcome::ConnectionError},
        {"slow", 200, "false", HttpOutcome::Success},
        {"slow lasts 90", 0, "", HttpOutcome::ConnectionError},
        {"late", 200, "false", HttpOutcome::Success},
        {"untold", 200, "null", HttpOutcome::Success},
        {"late lasts 90", 0, "", HttpOutcome::ConnectionError},
        {"half", 200, "fa", HttpOutcome::ConnectionError},
        {"hangup", 0, "", HttpOutcome::ConnectionError},
        {"header", 0, "", HttpOutcome::ConnectionError},
        {"chunk", 0, "", HttpOutcome::ConnectionError},
    };
    for (const auto& [fault, code, body, outcome] : cases) {
        server.Control(QString("fault auth/check %1").arg(fault));
        // A request to a path the fault doesn't name passes and doesn't use it up.
        EXPECT_EQ(device.Get("").Code, 200);
        const auto spoilt = ask();
        EXPECT_EQ(spoilt.Code, code) << fault;
        EXPECT_EQ(spoilt.Body, body) << fault;
        EXPECT_EQ(spoilt.Outcome, outcome) << fault;
        EXPECT_EQ(ask().Body, "false") << fault;
    }
    // Every second matching request fails, twice in all. The requests 2 and 4 get 500; the sixth
    // would be next, but the fault is used up by then.
    server.Fail({.path = "check", .status = 500, .times = 2, .every = 2});
    for (const int code : {200, 500, 200, 500, 200, 200})
        EXPECT_EQ(ask().Code, code);
}

TEST(GameServerTest, AnAnswerCanBeWrongOnce)
{
    FrameLoop loop;
    GameServer server;
    Device device(server);
    device.LogIn();
    // Taken before the faults, both as the measure for the answers after them and to work out what
    // "cut" leaves, the first half of the bytes.
    const auto right = device.Get("apiv4/account/get").Body;
    // "types" keeps valid JSON but turns ids into lists and amounts into texts, so a reader meets
    // the wrong kind under a familiar name.
    const std::pair<const char*, QByteArray> cases[] = {
        {"{}", "{}"},
        {"[]", "[]"},
        {"null", "null"},
        {"nothing", ""},
        {"cut", right.first(right.size() / 2)},
        {"types", R"({"id":["other"],"userID":["other"],"amountCoffee":"other","amountDonut":"other",)"
                  R"("amountStar":"other","pockets":[{"Id":["other"],"AccountId":["other"],"Type":"other",)"
                  R"("AmountCoffee":"other","AmountDonut":"other","AmountStar":"other"}]})"},
    };
    for (const auto& [fault, wrong] : cases) {
        server.Control(QString("fault account/get ") + fault);
        EXPECT_EQ(device.Get("apiv4/account/get").Body, wrong);
        EXPECT_EQ(device.Get("apiv4/account/get").Body, right);
    }
    // Nobody has paid on somebody else's page.
    server.Control("fault decrease_new page");
    // The status is 200, so the code alone doesn't show that something else has answered. Unlike
    // "hangup", where the work is done and its answer lost, this fault keeps the purchase from
    // happening.
    const auto page = device.Post("apiv4/account/decrease_new", Choice);
    EXPECT_EQ(page.Code, 200);
    EXPECT_TRUE(page.Body.startsWith("<!DOCTYPE html>"));
    EXPECT_EQ(device.Get("apiv4/account/get").Body, right);
}

// Both run at the same time in one process, so state kept outside the GameServer object would show
// up here.
TEST(GameServerTest, ServersSideBySideKnowNothingOfEachOther)
{
    FrameLoop loop;
    GameServer one, other;
    Device here(one), there(other);
    here.LogIn();
    there.LogIn();
    one.Control("balance donuts 7");
    EXPECT_EQ(ReadJson(here.Get("apiv4/account/get"))["amountDonut"].Int(), 7);
    EXPECT_EQ(ReadJson(there.Get("apiv4/account/get"))["amountDonut"].Int(), 100);
    // A command that can't be carried out is thrown back at the caller, and the server still takes
    // the next one.
    EXPECT_THROW(one.Control("player 7"), std::runtime_error);
    EXPECT_EQ(one.Control("balance donuts 8"), "ok");

    one.Stop(0);
    EXPECT_EQ(here.Get("apiv4/account/get").Outcome, HttpOutcome::ConnectionError);
    EXPECT_EQ(there.Get("apiv4/account/get").Code, 200);
    // The token from before the pause is still good: the device isn't logged in again.
    one.Return(0);
    EXPECT_EQ(here.Get("apiv4/account/get").Code, 200);
}

// Asking for the price takes nothing; the purchase does, and a second one is refused with 409
// without touching the balance.
TEST(GameServerTest, WhatIsBoughtIsPaidOnce)
{
    FrameLoop loop;
    GameServer server;
    Device device(server);
    device.LogIn();
    const auto check = ReadJson(device.Post("apiv4/account/decrease_check", Choice));
    const int price = check["price"].Int();
    // A price of 0 would make the checks of the balance below pass without proving anything, so
    // the test stops here.
    ASSERT_GT(price, 0);
    EXPECT_TRUE(check["available"].Bool());

    server.Control("balance donuts 1");
    EXPECT_FALSE(ReadJson(device.Post("apiv4/account/decrease_check", Choice))["available"].Bool());
    EXPECT_EQ(device.Post("apiv4/account/decrease_new", Choice).Code, 402);

    // The purchase refused with 402 must not count as bought, or this one would get 409 instead of
    // the new balance.
    server.Control("balance donuts 100");
    EXPECT_EQ(ReadJson(device.Post("apiv4/account/decrease_new", Choice))["amountDonut"].Int(), 100 - price);
    EXPECT_EQ(device.Post("apiv4/account/decrease_new", Choice).Code, 409);
    EXPECT_EQ(ReadJson(device.Get("apiv4/user/data/get_purchases"))["choices"]["1"][0].Int(), 1010522);
    EXPECT_EQ(ReadJson(device.Get("apiv4/account/get"))["amountDonut"].Int(), 100 - price);
}

// The bonus is 3 + 10 = 13 donuts, so 100 become 113. The server credits it before the connection
// breaks, and the repeated request gets the same figures without being credited again.
TEST(GameServerTest, AChaptersBonusIsCreditedOnceAlsoWhenItsAnswerWasLost)
{
    FrameLoop loop;
    GameServer server;
    Device device(server);
    device.LogIn();
    const auto ask = [&] {
        return device.Post("apiv4/user/add_chapter_bonus", R"({"storyID":1,"saveSlot":1,"chapterID":101,"type":1})");
    };
    const auto donuts = [&] { return ReadJson(device.Get("apiv4/account/get"))["amountDonut"].Int(); };
    server.Control("fault add_chapter_bonus hangup");
    EXPECT_EQ(ask().Outcome, HttpOutcome::ConnectionError);
    EXPECT_EQ(donuts(), 113);
    EXPECT_EQ(ask().Body, R"({"donuts":3,"first_chapter_bonus":10,"season_donuts":0})");
    EXPECT_EQ(donuts(), 113);

    // Once the chapter has been saved after the bonus, the same question is answered with zeros.
    device.Post("apiv4/user/save_chapter/", Chapter(101, 1, 101087));
    EXPECT_EQ(ask().Body, R"({"donuts":0,"first_chapter_bonus":0,"season_donuts":0})");
    EXPECT_EQ(donuts(), 113);
}

TEST(GameServerTest, ADeletedProfileIsGoneAlsoWhenTheAnswerWasLost)
{
    FrameLoop loop;
    GameServer server;
    Device device(server);
    device.LogIn();
    device.Post("apiv4/user/save_story", Story);
    server.Control("fault user/delete hangup");
    // One call, but two requests: the GET is repeated after the broken connection, unlike the POST
    // in the test of the bonus. The repeat finds the profile already deleted and still has to
    // succeed.
    EXPECT_EQ(device.Get("apiv4/user/delete").Code, 200);
    EXPECT_EQ(server.CountRequests("user/delete"), 2);
    EXPECT_EQ(device.Get("apiv4/user/load_story/1/1").Body, "null");
    EXPECT_EQ(device.Post("apiv4/auth/check_deviceid", R"({"deviceID":"device"})").Body, "false");
}

// The half-written file can't be read as a player, but its name shows that 1001 was given out. The
// new player therefore gets a later id, and the bytes stay as they were.
TEST(GameServerTest, ADamagedPlayersFileIsNeverWrittenOver)
{
    FrameLoop loop;
    const QTemporaryDir players;
    QFile damaged(players.filePath("1001.json"));
    // Without the flush the text could still sit in this object's buffer, and the server would
    // find an empty file.
    ASSERT_TRUE(damaged.open(QFile::ReadWrite) && damaged.write("{\"userId\":") && damaged.flush());
    GameServer server({.players = players.path()});
    Device device(server);
    device.LogIn();
    EXPECT_GT(ReadJson(device.Get("apiv4/account/get"))["userID"].Int(), 1002) << "whoever had that may be deleted";
    EXPECT_TRUE(damaged.seek(0));
    EXPECT_EQ(damaged.readAll(), "{\"userId\":");
}

// With a lag of 2 seconds a save becomes visible 2 seconds after it was sent. Slide 3 is sent at 0
// s and slide 4 at 1 s, so the looks at 1 s, 2.1 s and 3.2 s find nothing, 3 and 4.
TEST(GameServerTest, ASaveIsToldWhenTheLagIsOver)
{
    FrameLoop loop;
    GameServer server;
    Device device(server);
    device.LogIn();
    server.Control("lag 2");
    // Gives the slide without its chapter, 101003 as 3, and 0 as long as nothing is visible. It
    // also checks that the progress and the chapter's own save appear together.
    const auto lastSlide = [&] {
        const auto progress = ReadJson(device.Get("apiv4/user/stories_progress_all_slots"));
        const auto slide = progress["slots"]["1"]["stories"]["1"]["chapters"]["101"]["slideID"];
        EXPECT_EQ(device.Get("apiv4/user/load_chapter/1/1").Body == "null", slide.IsNull());
        return slide.IsNull() ? 0 : slide.Int() - 101000;
    };
    device.Post("apiv4/user/save_chapter/", Chapter(101, 1, 101003));
    loop.MoveClock(1s);
    device.Post("apiv4/user/save_chapter/", Chapter(101, 1, 101004));
    for (const int slide : {0, 3, 4}) {
        EXPECT_EQ(lastSlide(), slide);
        loop.MoveClock(1.1s);
    }
}

// The first save of a chapter takes one cup of five, and saving the same chapter again takes none.
TEST(GameServerTest, AChapterCostsACupWhichComesBackByTheClock)
{
    FrameLoop loop;
    GameServer server;
    Device device(server);
    device.LogIn();
    const auto coffee = [&] { return ReadJson(device.Get("apiv4/account/get"))["amountCoffee"].Int(); };
    const auto pause = [&] { return ReadJson(device.Get("apiv4/user/timer/check?timerType=4"))["nextAction"].Int(); };
    EXPECT_EQ(pause(), 0);
    device.Post("apiv4/user/save_chapter/", Chapter(101, 1, 101003));
    device.Post("apiv4/user/save_chapter/", Chapter(101, 1, 101004));
    EXPECT_EQ(coffee(), 4);
    // The pause is told in milliseconds. The tolerance allows for the time that passes between the
    // save and the question.
    EXPECT_NEAR(pause(), 60'000, 1'000);
    FrameLoop::Current().MoveClock(61s);
    EXPECT_EQ(coffee(), 5);
    EXPECT_EQ(pause(), 0);
}

// The command counts in seconds, so 61 later the subscription is over. Its slot goes with it,
// while a bought slot adds one without a subscription.
TEST(GameServerTest, ASubscriptionBringsASlotAndAFreeOutfitUntilItEnds)
{
    FrameLoop loop;
    GameServer server;
    Device device(server);
    device.LogIn();
    // The slots are reported with a story's progress, so the story has to be saved before they can
    // be counted.
    device.Post("apiv4/user/save_story", Story);
    const auto countSlots = [&] {
        const auto progress = ReadJson(device.Get("apiv4/user/stories_progress_all_slots"));
        return progress["slots"]["1"]["stories"]["1"]["slotsCount"].Int();
    };
    const QByteArray outfit = R"({"type":6,"id":1,"chapter_id":101})";
    server.Control("premium 60");
    EXPECT_EQ(countSlots(), 2);
    EXPECT_EQ(ReadJson(device.Post("apiv4/account/decrease_new", outfit))["amountStar"].Int(), 20);
    EXPECT_EQ(device.Get("apiv4/user/data/get_images").Body, "[1]");
    // The default is true so that an answer without the field fails the test as well.
    EXPECT_FALSE(ReadJson(device.Get("apiv4/user/get_premium"))["free_image"].Bool(true));
    FrameLoop::Current().MoveClock(61s);
    EXPECT_EQ(countSlots(), 1);
    EXPECT_EQ(ReadJson(device.Get("apiv4/user/get_premium"))["premiums"].Count(), 0);

    EXPECT_EQ(device.Post("apiv4/user/buy_save_slot", R"({"storyId":1})").Code, 200);
    EXPECT_EQ(countSlots(), 2);
}

// The state ties a device's polling to a login page opened in a browser. Polling yields an error
// until an account is chosen for that state. Both devices send the same DeviceID, so it is the
// account that makes them one player.
TEST(GameServerTest, AnAccountChosenOnTheLoginPageIsTheSameOnEveryDevice)
{
    FrameLoop loop;
    GameServer server;
    Device phone(server, "phone"), tablet(server, "tablet");
    const auto poll = [](Device& device, const QByteArray& state) {
        return ReadJson(device.Post("apiv4/auth/login/vk", R"({"state":")" + state + R"(","DeviceID":"x"})"));
    };
    EXPECT_FALSE(poll(phone, "1a")["error"].IsNull());
    const QString page = phone.Get("apiv4/authorization/vk/auth?state=1a&proxy=false").Body;
    // The address stands in HTML, where & is written as &amp;, so that has to be undone before it
    // is requested.
    const auto vera = QRegularExpression("action=\"(.*Vera)\"").match(page).captured(1).replace("&amp;", "&");
    const QString ownLink = "apiv4/authorization/vk/done?state=2b&account=Vera";
    EXPECT_EQ(tablet.Get(ownLink).Code, 405) << "any page can have a browser follow a link";
    EXPECT_FALSE(poll(tablet, "2b")["error"].IsNull());
    phone.Post("apiv4/authorization/vk/" + vera, {});
    tablet.Post(ownLink, {});
    EXPECT_TRUE(poll(phone, "1a")["error"].IsNull());
    EXPECT_EQ(poll(phone, "1a")["userId"], poll(tablet, "2b")["userId"]);
}

// The command adds 11 saves to the one that was there, which makes 12, and leaves that one
// untouched.
TEST(GameServerTest, WhoHasPlayedForYearsHasSavesAsTheGameWritesThem)
{
    FrameLoop loop;
    GameServer server;
    Device device(server);
    device.LogIn();
    device.Post("apiv4/user/save_story", Story);
    const auto own = device.Get("apiv4/user/load_story/1/1").Body;
    EXPECT_THROW(server.Control("begun 1000"), std::runtime_error);
    server.Control("begun 11");
    EXPECT_EQ(device.Get("apiv4/user/load_story/1/1").Body, own) << "what was there stays";

    // The text is read into the game's own type and written again by the caller; a field that is
    // missing, unknown or misspelt makes the two differ. Comparing documents instead of bytes
    // ignores the order of the fields and the spacing.
    const auto expectWritten = [](const QString& text, const QByteArray& byGame) {
        EXPECT_EQ(QJsonDocument::fromJson(text.toUtf8()), QJsonDocument::fromJson(byGame)) << text.toStdString() << '\n'
                                                                                           << byGame.toStdString();
    };
    const auto all = ReadJson(device.Get("apiv4/user/get"))["gameData"].Text();
    expectWritten(all, Json::Write(*Json::Read<UserGameData>(all)));
    int saves = 0, finished = 0;
    const auto progress = ReadJson(device.Get("apiv4/user/stories_progress_all_slots"))["slots"];
    for (const auto& [slot, stories] : progress.Members())
        for (const auto& [story, inSlot] : stories["stories"].Members()) {
            // The test's own save is counted but not compared, because its handwritten gameData
            // doesn't have the form the game writes.
            if (++saves; slot == "1" && story == "1")
                continue;
            EXPECT_EQ(inSlot["slotsCount"].Int(), 4);
            const auto place = '/' + story + '/' + slot;
            const auto save = ReadJson(device.Get("apiv4/user/load_story" + place))["gameData"].Text();
            expectWritten(save, Json::Write(*Json::Read<StoryGameData>(save)));
            const auto chapter = ReadJson(device.Get("apiv4/user/load_chapter" + place));
            const auto data = chapter["gameData"].Text();
            expectWritten(data, Json::Write(*Json::Read<ChapterPlace>(data)));
            finished += chapter["done"].Bool();
        }
    EXPECT_EQ(saves, 12);
    EXPECT_GT(ReadJson(device.Get("apiv4/user/data/get_images")).Count(), 2);
    // Of the chapters in the 11 added saves some have to be finished and some not, so that both
    // kinds occur.
    EXPECT_THAT(finished, AllOf(Gt(2), Lt(9)));
}

// The first 10 characters of the date are the day, so 30 distinct ones mean one letter a day. Two
// distinct statuses show that the letters aren't all in the same state.
TEST(GameServerTest, LettersOfYearsComeOneADay)
{
    FrameLoop loop;
    GameServer server;
    Device device(server);
    device.LogIn();
    server.Control("letters 30");
    const auto mail = ReadJson(device.Get("apiv4/user/mail/get"));
    ASSERT_EQ(mail.Count(), 30);
    std::set<QString> days;
    std::set<int> read;
    for (const auto& letter : mail.Items()) {
        days.insert(letter["date"].Text().left(10));
        read.insert(letter["status"].Int());
        const int id = letter["mailID"].Int();
        EXPECT_EQ(ReadJson(device.Get(QString("admin/Data/GameMail/%1?locale=en").arg(id)))["id"].Int(), id);
    }
    EXPECT_EQ(days.size(), 30u);
    EXPECT_EQ(read.size(), 2u);
}

TEST(GameServerTest, APaymentWaitsUntilItIsPaidOnItsPage)
{
    FrameLoop loop;
    GameServer server;
    // An empty body means GET, otherwise POST. The Idempotence-Key is the same throughout, so the
    // repeated order below gets the first payment back instead of creating a second.
    const auto ask = [&](const QString& url, const QByteArray& body = {},
                         const QByteArray& key = "Basic c2hvcDprZXk=") {
        return Await(Send({.Url = url,
                         .Method = body.isEmpty() ? "GET" : "POST",
                         .Headers = {{"Authorization", key}, {"Idempotence-Key", "a"}},
                         .Body = body}),
            server);
    };
    const auto payments = server.Url() + "payments/";
    const QByteArray order = R"({"amount":{"value":149.0,"currency":"RUB"},"description":"Coffee"})";
    const auto payment = ReadJson(ask(payments, order));
    const auto address = payments + payment["id"].Text(), page = payment["confirmation"]["confirmation_url"].Text();
    EXPECT_EQ(ReadJson(ask(payments, order)), payment);
    EXPECT_EQ(ask(payments, order, "").Code, 401);
    EXPECT_EQ(ask(address, {}, "").Code, 401);
    EXPECT_EQ(ReadJson(ask(address))["status"].Text(), "pending");

    // The buyer's page is asked for without the shop's key, which a browser wouldn't have. Its
    // form address may be relative, so it is resolved against the page; "pressed" is there to make
    // the request a POST.
    const auto pay = QRegularExpression("action=\"(.*succeeded)\"").match(ask(page, {}, "").Body).captured(1);
    EXPECT_EQ(ask(QUrl(page).resolved(pay).toString(), "pressed", "").Code, 200);
    EXPECT_EQ(ReadJson(ask(address))["status"].Text(), "succeeded");
}

// The first visit adds one cup to the five. Subscribing later the same day brings one more, also
// once: 5, 6, 7.
TEST(GameServerTest, ADaysGiftsAreCreditedOnceAndSubscribersGetTheirsAlsoLater)
{
    FrameLoop loop;
    GameServer server;
    Device device(server);
    device.LogIn();
    // The visit itself credits the gift, so it has to come before the balance is read.
    const auto visit = [&] {
        const int day = ReadJson(device.Get("apiv4/user/everyday_reward"))["day"].Int();
        return std::pair(day, ReadJson(device.Get("apiv4/account/get"))["amountCoffee"].Int());
    };
    EXPECT_EQ(visit(), std::pair(1, 6));
    EXPECT_EQ(visit(), std::pair(1, 6));
    server.Control("premium 60");
    EXPECT_EQ(visit(), std::pair(1, 7));
    EXPECT_EQ(visit(), std::pair(1, 7));
    // Two days later the row of visits is broken and begins at day 1 again; one day after that it
    // goes on with day 2.
    FrameLoop::Current().MoveClock(48h);
    EXPECT_EQ(visit(), std::pair(1, 8)); // a day was missed
    FrameLoop::Current().MoveClock(24h);
    EXPECT_EQ(visit().first, 2);
}

TEST(GameServerTest, ReceiptsAndCodesAreGoodOnce)
{
    FrameLoop loop;
    GameServer server;
    Device device(server);
    device.LogIn();
    server.Control("code spring donuts 3");
    server.Control("code winter PROMO_EXPIRED");
    const auto receipt = [](const char* product) {
        return R"({"Payload":")" + QByteArray(product).toBase64() +
               R"(","Store":"None","IapVersion":"5.2.1","TransactionID":"t"})";
    };
    // The rows build on each other, so their order counts: 193 is 100 + 3 from the code + 90 from
    // the receipt. The receipts share one transaction id, and the refused ones before the good one
    // must not use it up.
    const struct
    {
        const char* path;
        QByteArray body, answer;
    } cases[] = {
        {"promo/use", R"({"code":"SPRING"})", R"({"coffee":0,"donuts":3,"stars":0})"},
        {"promo/use", R"({"code":"SPRING"})", "PROMO_ALREADY_USED"},
        {"promo/use", R"({"code":"WINTER"})", "PROMO_EXPIRED"},
        {"promo/use", R"({"code":"SUMMER"})", "PROMO_NOT_FOUND"},
        {"purchase/add", receipt("torn"), "action is not available"},
        {"purchase/add", receipt(R"({"productId":"gold"})"), "not data"},
        {"purchase/add", receipt(R"({"productId":"donuts_90"})"), R"("amountDonut":193)"},
        {"purchase/add", receipt(R"({"productId":"donuts_90"})"), "purchase already exists"},
    };
    for (const auto& [path, body, answer] : cases)
        EXPECT_THAT(
            device.Post(QString("apiv4/user/") + path, body).Body.toStdString(), HasSubstr(answer.toStdString()))
            << body.toStdString();
}

TEST(GameServerTest, TheHundredthTurnOfTheWheelBringsTheOutfit)
{
    FrameLoop loop;
    GameServer server;
    Device device(server);
    device.LogIn();
    server.Control("balance donuts 5000");
    const auto spin = [&] { return ReadJson(device.Post("apiv4/user/fortune/spin", R"({"count":5,"version":4})")); };
    // 19 times 5 are 95 turns, and the fifth of each spin is still an ordinary prize. The
    // twentieth spin ends with turn 100, so the outfit has to be its last prize, at index 4.
    for (int i = 0; i < 19; ++i)
        EXPECT_EQ(spin()[4]["prize"]["sectorType"].Int(), 1);
    EXPECT_EQ(spin()[4]["prize"]["itemSectors"]["itemID"].Int(), 6);
    EXPECT_EQ(device.Get("apiv4/user/data/get_images").Body, "[6]");
    // 44 donuts don't pay for five turns, and the check has to say the same as the spin itself.
    server.Control("balance donuts 44");
    EXPECT_FALSE(ReadJson(device.Get("apiv4/user/fortune/check"))["available_five"].Bool());
    EXPECT_EQ(device.Post("apiv4/user/fortune/spin", R"({"count":5,"version":4})").Code, 402);
    EXPECT_EQ(ReadJson(device.Get("apiv4/user/get_offers"))[0]["id"].Int(), 2);
}
