/*
 * Checks that PushNotification starts the messaging and posts tokens to the server where the
 * settings allow it, and that no token gets into the log. Each round builds the whole set anew,
 * runs through a failed fetch, a good one and a token that the service sends by itself, and
 * compares the requests asked.
 */
#include "server/PushNotification.h"

#include "platform/Log.h"
#include "platform/services/IPushMessaging.h"
#include "tests/support/FakeServer.h"

#include <gmock/gmock.h>

using namespace Code;

namespace {

struct Messaging : IPushMessaging
{
    void Start() override { isStarted = true; }
    Task<QString> GetToken() override
    {
        // As a coroutine this throws into the task's promise, not straight at the caller.
        if (token.isEmpty())
            throw std::runtime_error("no service");
        co_return token;
    }
    bool isStarted = false;
    QString token;
};

} // namespace

TEST(PushNotificationTest, TheServerGetsTheTokenAndTheLogDoesnt)
{
    QStringList log;
    const auto listening = Log::Listen([&](const Log::Line& line) { log << line.text; });
    for (const bool isEnabled : {true, false}) {
        Messaging messaging;
        FakeAddresses addresses;
        FakeRequests requests;
        AppSettingsConfig settings;
        settings.EnablePushMessages = isEnabled;
        PushNotification push;
        push.Construct(settings, messaging, addresses, requests);
        push.Initialize();
        EXPECT_EQ(messaging.isStarted, isEnabled);

        Forget(push.SendTokenAsync()); // the service fails, and is asked again the next time
        EXPECT_TRUE(requests.Asked.empty());
        messaging.token = "fetched";
        Forget(push.SendTokenAsync());
        messaging.TokenReceived("received");
        // Sending once more after the new token must add no third request.
        Forget(push.SendTokenAsync());
        const auto sent = [](const char* token) {
            return QString(R"(POST user/set_firebase {"token":"%1","os":"Linux"})").arg(token);
        };
        EXPECT_EQ(
            requests.Asked, isEnabled ? std::vector({sent("fetched"), sent("received")}) : std::vector<QString>());
    }
    // An empty log would let the next check pass without proving anything.
    EXPECT_FALSE(log.isEmpty());
    EXPECT_FALSE(log.join('\n').contains("fetched") || log.join('\n').contains("received"));
}
