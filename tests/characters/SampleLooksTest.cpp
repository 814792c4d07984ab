/*
 * Fetches the body and face models of one story from the local server, lays their pictures over
 * each other and looks at single points of the result. The base fixture runs the server and the
 * container; this one adds a request service that asks the server directly, and the character
 * bindings. Bodies go in before faces, so a point that is light in the first layer and dark in the
 * whole has been darkened by a later one.
 */
#include "characters/CharactersBindings.h"
#include "characters/ILookModelsService.h"
#include "content/IAsyncSpriteCreateService.h"
#include "platform/HttpRequest.h"
#include "platform/Images.h"
#include "story/model/Models.h"
#include "tests/content/ContentFixture.h"
#include "tests/support/FakeServer.h"

using namespace Code;
using namespace testing;

namespace {

// Straight to the server.
struct PlainRequests : IRequestService
{
    Task<RequestResponse> SendWebRequest(RequestData request) override
    {
        const auto answer = co_await Send({.Url = request.Url});
        co_return TakenIn(request, {{}, answer.Body, answer.Code, RequestProcessStatus::Completed});
    }
    // Throws at the call itself, not through a task, as this is no coroutine.
    Task<QString> SendRequest(RequestData) override { throw std::logic_error("content comes as bytes"); }
    Task<QByteArray> SendDataRequest(RequestData request) override
    {
        co_return (co_await SendWebRequest(std::move(request))).ResponseData;
    }
    int GetWaitingRequestOnQueue() const override { return 0; }
    int GetRunningRequestOnQueue() const override { return 0; }
};

struct SampleLooksTest : ContentFixture
{
    PlainRequests requests;
    SampleLooksTest()
    {
        // The base constructor has already made the container through Restart(). Calling Restart()
        // again would make a new one without these bindings.
        app->BindInstance<PlainRequests, IRequestService>(requests);
        BindCharacters(*app);
    }
};

TEST_F(SampleLooksTest, AFaceSitsOnItsBody)
{
    const StoryContent content{1, 101, ContentDelivery::Server, "ru"};
    const auto bodies = *Finish(app->Get<ILookModelsService>().GetBodiesModels(content, {}));
    const auto faces = *Finish(app->Get<ILookModelsService>().GetEmotionsModels(content, {}));
    std::vector<QImage> layers;
    for (const auto& images : {bodies.front()->images, faces.front()->images})
        for (const auto& image : images)
            layers.push_back(Finish(
                app->Get<IAsyncSpriteCreateService>().CreateSpriteFromPath(image.ImagePath, AssetsGroups::Story)));
    const auto hero = Finish(ComposeImages({900, 1600}, layers));
    const QPoint leftEye(425, 285);
    EXPECT_LT(hero.pixelColor(leftEye).lightness(), 60);
    EXPECT_GT(layers.front().pixelColor(leftEye).lightness(), 150) << "the body has none";
    EXPECT_EQ(hero.pixelColor(5, 5).alpha(), 0);
}

} // namespace
