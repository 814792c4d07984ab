/*
 * Keeps an older request for a bundle list open while a newer one for the same address finishes,
 * then checks that both end with the newer text. The first round delays the old answer, the second
 * withholds it altogether.
 */
#include "content/bundles/BundleDownloads.h"
#include "platform/Files.h"
#include "tests/content/ContentFixture.h"

using namespace Code;

TEST_F(ContentFixture, NoListTakesThePlaceOfOneThatWasAskedForLater)
{
    settings.ContentDelivery = ContentDelivery::Bundles;
    Restart();
    const auto publish = [&](const char* list) { WriteFile(published.filePath("List.json"), list); };
    const auto ask = [&] {
        return app->Get<BundleDownloads>().DownloadManifestJson(server.ContentUrl() + "AssetBundles/List.json", {});
    };
    publish("[1]");
    server.Fail({.path = "List.json", .kind = "late", .lasts = 3s});
    const auto late = ask();
    Finish(Delay(1s));
    // One of the three seconds has passed, so the first request is still open when the list
    // changes under it.
    publish("[2]");
    EXPECT_EQ(Finish(ask()), "[2]");
    EXPECT_EQ(Finish(late), "[2]");

    server.Fail({.path = "List.json", .kind = "silence"});
    const auto lost = ask();
    Finish(Delay(1s));
    publish("[3]");
    EXPECT_EQ(Finish(ask()), "[3]");
    server.Fail({.path = "List.json", .status = 404, .times = 0});
    EXPECT_EQ(Finish(lost), "[3]");
}
