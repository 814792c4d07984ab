#include "devserver/GameServer.h"
#include "devserver/ContentFiles.h"
#include "platform/Json.h"

#include <QTemporaryDir>

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

struct Response
{
    int status = 0;
    QByteArray text;
    QNetworkReply::NetworkError error = QNetworkReply::NoError;
    Json::Value Json() const { return *Json::Read<Json::Value>(text); }
};

// Qt repeats a request whose connection broke off, unless it can't read the body again.
class SentOnce : public QIODevice
{
public:
    explicit SentOnce(const QByteArray& body) : _body(body.toStdString()) { open(ReadOnly | Unbuffered); }
    qint64 size() const override { return _body.size(); }
    bool reset() override { return false; }

private:
    qint64 readData(char* to, qint64 count) override { return _body.copy(to, count, pos()); }
    qint64 writeData(const char*, qint64) override { return -1; }
    const std::string _body;
};

// Talks to a server as the game does; time only passes while the server withholds something.
class Device
{
public:
    explicit Device(const GameServer& server, const QString& id = "device") : _server(server), _id(id) {}

    Response Get(const QString& path) { return Send("GET", path, {}); }
    Response Post(const QString& path, const QByteArray& body) { return Send("POST", path, body); }
    void LogIn()
    {
        _token = Post("apiv4/auth/login", R"({"deviceID":")" + _id.toUtf8() + "\"}").Json()["token"].Text();
    }

private:
    Response Send(const char* method, const QString& path, const QByteArray& body)
    {
        QNetworkRequest request(QUrl(_server.Url() + path));
        if (!_token.isEmpty())
            request.setRawHeader("Authorization", "Bearer " + _token.toUtf8());
        request.setHeader(QNetworkRequest::ContentTypeHeader, "application/json");
        SentOnce content(body);
        const std::unique_ptr<QNetworkReply> reply(_network.sendCustomRequest(request, method, &content));
        auto& loop = FrameLoop::Current();
        const auto patience = loop.RealTime() + 60s;
        while (!reply->isFinished() && loop.RealTime() < patience) {
            QCoreApplication::processEvents(_server.Withheld() ? QEventLoop::AllEvents : QEventLoop::WaitForMoreEvents);
            if (_server.Withheld())
                loop.Step();
        }
        if (reply->isFinished())
            return {
                reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(), reply->readAll(), reply->error()};
        reply->abort();
        while (_server.Withheld())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        return {0, {}, reply->error()};
    }

    const GameServer& _server;
    QString _id, _token;
    QNetworkAccessManager _network;
};

const QByteArray Choice = R"({"type":1,"id":1010522,"chapter_id":101})";
const QByteArray Story =
    R"({"storyId":1,"saveSlot":1,"activeSlot":1,"progress":1,"gameData":"{\"heroName\":\"Vera\"}","done":false})";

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

TEST(GameServerTest, AnEveningOfAGuestSurvivesARestart)
{
    FrameLoop loop;
    const QTemporaryDir players;
    {
        GameServer server({.players = players.path()});
        Device device(server);
        device.LogIn();
        EXPECT_EQ(device.Get("apiv4/account/get").Json()["amountDonut"].Int(), 100);
        EXPECT_EQ(device.Get("admin/Data/Stories?locale=en").Json()[0]["name"].Text(), "The Lamplighter");
        EXPECT_EQ(device.Get("admin/Data/Slides/101?locale=ru").Json()[0]["id"].Int(), 101001);
        EXPECT_TRUE(device.Get("admin/img/bg/canal_night.webp").text.startsWith("RIFF"));
        EXPECT_EQ(device.Get("apiv4/user/load_story/1/1").text, "null");

        EXPECT_EQ(device.Post("apiv4/user/save_story", Story).status, 200);
        EXPECT_EQ(device.Post("apiv4/user/save_chapter/", Chapter(102, 2, 102007)).status, 200);
        EXPECT_EQ(device.Post("apiv4/user/save_chapter/", Chapter(101, 1, 101003)).status, 200);
    }
    GameServer server({.players = players.path()});
    Device device(server);
    device.LogIn();
    EXPECT_EQ(device.Get("apiv4/user/load_story/1/1").text, Story);
    EXPECT_EQ(device.Get("apiv4/user/load_chapter/1/1").Json()["chapterID"].Int(), 101);
    const auto progress = device.Get("apiv4/user/stories_progress_all_slots").Json()["slots"]["1"]["stories"]["1"];
    ASSERT_EQ(progress["chapters"].Count(), 2);
    EXPECT_EQ(progress["chapters"].Members()[0].second["slideID"].Int(), 102007);
    EXPECT_EQ(progress["slotsCount"].Int(), 1);
}

TEST(GameServerTest, NamesWhatIsWrongWithARequest)
{
    FrameLoop loop;
    GameServer server;
    Device device(server), stranger(server);
    device.LogIn();
    const struct
    {
        const char *path, *body;
        int status;
        const char* named;
    } cases[] = {
        {"apiv4/auth/login", R"({"deviceId":"d"})", 400, "\"deviceID\" is missing"},
        {"apiv4/auth/login", R"({"deviceID":5})", 400, "\"deviceID\" has to be a text, but it is 5"},
        {"apiv4/auth/login", "deviceID=5", 400, "isn't JSON"},
        {"apiv4/user/save", R"({"gameData":"{\"savedCostumes\":"})", 400,
            "\"gameData\" has to be the text of a JSON document"},
        {"apiv4/account/decrease_new", R"({"type":1,"id":"1010522","chapter_id":101})", 400,
            "\"id\" has to be a whole number"},
        {"apiv4/account/decrease_new", R"({"type":1,"id":77,"chapter_id":101})", 400, "chapter 101 has no choices 77"},
        {"apiv4/user/nothing", "", 404, "unknown path"},
        {"apiv4/account/get", "", 405, "another method"},
    };
    for (const auto& [path, body, status, named] : cases) {
        const auto answer = device.Post(path, body);
        EXPECT_EQ(answer.status, status) << path << body;
        EXPECT_THAT(answer.text.toStdString(), HasSubstr(named)) << path << body;
    }
    EXPECT_EQ(stranger.Get("apiv4/account/get").status, 403);
    server.Control("expire");
    EXPECT_EQ(device.Get("apiv4/account/get").text, "the token has expired");
    device.LogIn();
    EXPECT_EQ(device.Get("apiv4/account/get").status, 200);
}

TEST(GameServerTest, OnlyTheContentsOwnFilesAreGivenOut)
{
    const Devserver::ContentFiles content(SOURCE_FOLDER "/devserver/content");
    EXPECT_FALSE(content.Media("img/bg/canal_night.webp").body.isEmpty());
    EXPECT_THROW(content.Media("../check"), Devserver::Refusal);
    EXPECT_THROW(content.Record("../../check", "ru"), Devserver::Refusal);
}

TEST(GameServerTest, EachFaultGoesAwayWhenItIsUsedUp)
{
    FrameLoop loop;
    GameServer server;
    Device device(server);
    const auto good = device.Get("admin/Data/Stories").text;
    const struct
    {
        const char* fault;
        int status;
        QByteArray text;
        QNetworkReply::NetworkError error;
    } cases[] = {
        {"423", 423, "a fault was asked for", QNetworkReply::UnknownContentError},
        {"badjson", 200, "{\"broken\": [1, ", QNetworkReply::NoError},
        {"silence", 0, "", QNetworkReply::OperationCanceledError},
        {"slow", 200, good, QNetworkReply::NoError},
        {"late", 200, good, QNetworkReply::NoError},
        {"half", 200, good.first(good.size() / 2), QNetworkReply::RemoteHostClosedError},
        {"hangup", 0, "", QNetworkReply::ContentReSendError},
    };
    for (const auto& [fault, status, text, error] : cases) {
        server.Control(QString("fault Data/Stories %1").arg(fault));
        EXPECT_EQ(device.Get("").status, 200);
        const auto spoilt = device.Get("admin/Data/Stories");
        EXPECT_EQ(spoilt.status, status) << fault;
        EXPECT_EQ(spoilt.text, text) << fault;
        EXPECT_EQ(spoilt.error, error) << fault;
        EXPECT_EQ(device.Get("admin/Data/Stories").text, good) << fault;
    }
    server.Fail({.path = "Stories", .status = 500, .times = 2, .every = 2});
    for (const int status : {200, 500, 200, 500, 200, 200})
        EXPECT_EQ(device.Get("admin/Data/Stories").status, status);
}

TEST(GameServerTest, ServersSideBySideKnowNothingOfEachOther)
{
    FrameLoop loop;
    GameServer one, other;
    Device here(one), there(other);
    here.LogIn();
    there.LogIn();
    one.Control("balance donuts 7");
    EXPECT_EQ(here.Get("apiv4/account/get").Json()["amountDonut"].Int(), 7);
    EXPECT_EQ(there.Get("apiv4/account/get").Json()["amountDonut"].Int(), 100);

    one.Stop(0);
    EXPECT_EQ(here.Get("apiv4/account/get").error, QNetworkReply::ConnectionRefusedError);
    EXPECT_EQ(there.Get("apiv4/account/get").status, 200);
    one.Return(0);
    EXPECT_EQ(here.Get("apiv4/account/get").status, 200);
}

TEST(GameServerTest, WhatIsBoughtIsPaidOnce)
{
    FrameLoop loop;
    GameServer server;
    Device device(server);
    device.LogIn();
    const auto check = device.Post("apiv4/account/decrease_check", Choice).Json();
    const int price = check["price"].Int();
    ASSERT_GT(price, 0);
    EXPECT_TRUE(check["available"].Bool());

    server.Control("balance donuts 1");
    EXPECT_FALSE(device.Post("apiv4/account/decrease_check", Choice).Json()["available"].Bool());
    EXPECT_EQ(device.Post("apiv4/account/decrease_new", Choice).status, 402);

    server.Control("balance donuts 100");
    EXPECT_EQ(device.Post("apiv4/account/decrease_new", Choice).Json()["amountDonut"].Int(), 100 - price);
    EXPECT_EQ(device.Post("apiv4/account/decrease_new", Choice).status, 409);
    EXPECT_EQ(device.Get("apiv4/user/data/get_purchases").Json()["choices"]["1"][0].Int(), 1010522);
    EXPECT_EQ(device.Get("apiv4/account/get").Json()["amountDonut"].Int(), 100 - price);
}

TEST(GameServerTest, AChapterCostsACupWhichComesBackByTheClock)
{
    FrameLoop loop;
    GameServer server;
    Device device(server);
    device.LogIn();
    const auto coffee = [&] { return device.Get("apiv4/account/get").Json()["amountCoffee"].Int(); };
    const auto pause = [&] { return device.Get("apiv4/user/timer/check?timerType=4").Json()["nextAction"].Int(); };
    EXPECT_EQ(pause(), 0);
    device.Post("apiv4/user/save_chapter/", Chapter(101, 1, 101003));
    device.Post("apiv4/user/save_chapter/", Chapter(101, 1, 101004));
    EXPECT_EQ(coffee(), 4);
    EXPECT_NEAR(pause(), 60'000, 1'000);
    server.MoveClock(61s);
    EXPECT_EQ(coffee(), 5);
    EXPECT_EQ(pause(), 0);
}

TEST(GameServerTest, ASubscriptionBringsASlotAndAFreeOutfitUntilItEnds)
{
    FrameLoop loop;
    GameServer server;
    Device device(server);
    device.LogIn();
    device.Post("apiv4/user/save_story", Story);
    const auto countSlots = [&] {
        const auto progress = device.Get("apiv4/user/stories_progress_all_slots").Json();
        return progress["slots"]["1"]["stories"]["1"]["slotsCount"].Int();
    };
    const QByteArray outfit = R"({"type":6,"id":1,"chapter_id":101})";
    server.Control("premium 60");
    EXPECT_EQ(countSlots(), 2);
    EXPECT_EQ(device.Post("apiv4/account/decrease_new", outfit).Json()["amountStar"].Int(), 20);
    EXPECT_EQ(device.Get("apiv4/user/data/get_images").text, "[1]");
    EXPECT_FALSE(device.Get("apiv4/user/get_premium").Json()["free_image"].Bool(true));
    server.MoveClock(61s);
    EXPECT_EQ(countSlots(), 1);
    EXPECT_EQ(device.Get("apiv4/user/get_premium").Json()["premiums"].Count(), 0);

    EXPECT_EQ(device.Post("apiv4/user/buy_save_slot", R"({"storyId":1})").status, 200);
    EXPECT_EQ(countSlots(), 2);
}

TEST(GameServerTest, AnAccountChosenOnTheLoginPageIsTheSameOnEveryDevice)
{
    FrameLoop loop;
    GameServer server;
    Device phone(server, "phone"), tablet(server, "tablet");
    const auto poll = [](Device& device, const QByteArray& state) {
        return device.Post("apiv4/auth/login/vk", R"({"state":")" + state + R"(","DeviceID":"x"})").Json();
    };
    EXPECT_FALSE(poll(phone, "1a")["error"].IsNull());
    const QString page = phone.Get("apiv4/authorization/vk/auth?state=1a&proxy=false").text;
    const auto vera = QRegularExpression("href=\"(.*Vera)\"").match(page).captured(1).replace("&amp;", "&");
    phone.Get("apiv4/authorization/vk/" + vera);
    tablet.Get("apiv4/authorization/vk/done?state=2b&account=Vera");
    EXPECT_TRUE(poll(phone, "1a")["error"].IsNull());
    EXPECT_EQ(poll(phone, "1a")["userId"], poll(tablet, "2b")["userId"]);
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
            device.Post(QString("apiv4/user/") + path, body).text.toStdString(), HasSubstr(answer.toStdString()))
            << body.toStdString();
}

TEST(GameServerTest, TheHundredthTurnOfTheWheelBringsTheOutfit)
{
    FrameLoop loop;
    GameServer server;
    Device device(server);
    device.LogIn();
    server.Control("balance donuts 5000");
    const auto spin = [&] { return device.Post("apiv4/user/fortune/spin", R"({"count":5,"version":4})").Json(); };
    for (int i = 0; i < 19; ++i)
        EXPECT_EQ(spin()[4]["prize"]["sectorType"].Int(), 1);
    EXPECT_EQ(spin()[4]["prize"]["itemSectors"]["itemID"].Int(), 6);
    EXPECT_EQ(device.Get("apiv4/user/data/get_images").text, "[6]");
    server.Control("balance donuts 44");
    EXPECT_FALSE(device.Get("apiv4/user/fortune/check").Json()["available_five"].Bool());
    EXPECT_EQ(device.Post("apiv4/user/fortune/spin", R"({"count":5,"version":4})").status, 402);
    EXPECT_EQ(device.Get("apiv4/user/get_offers").Json()[0]["id"].Int(), 2);
}
