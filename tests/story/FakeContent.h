/*
 * Sets up the content services of the game, from the stories' JSON to the models of chapters and
 * slides, on fake requests, media and slots. A test gives answers with Serve, calls a service and
 * passes its task to Wait, which runs frames until the task is done. Answers come a frame late, so
 * the services have to cope with data that isn't there yet. Errors from the log are gathered for
 * the test to look at.
 */
#pragma once

#include "characters/ILayerModelsResolvingService.h"
#include "content/FileDelivery.h"
#include "content/IAsyncAudioClipsCreateService.h"
#include "content/ILoadImageFromWeb.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Sound.h"
#include "platform/WaitUntilIdle.h"
#include "server/INetworkService.h"
#include "server/INetworkWarningManager.h"
#include "story/model/ChaptersModelService.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/SeasonsModelService.h"
#include "story/model/SlidesModelService.h"
#include "story/model/StoriesDtoService.h"
#include "story/model/StoriesModelService.h"
#include "story/model/StoriesModelsStorage.h"
#include "tests/story/FakeSlots.h"
#include "tests/support/FakeServer.h"
#include "tests/ui/FakeLocalization.h"

#include <gmock/gmock.h>

namespace Code::inline StoryTests {

// Pictures are "local" + their address; sounds that are called "lost" can't be had.
struct FakeMedia : ILoadImageFromWeb, IAsyncAudioClipsCreateService, ILayerModelsResolvingService
{
    QString PathOf(const QString& url) override { return url.isEmpty() ? QString() : "local" + url; }
    Task<std::shared_ptr<const Clip>> CreateAudioClipFromUrlAsync(
        QString url, AssetsGroups, std::stop_token, Progress) override
    {
        // Thrown from the call itself and not through the returned task, as this is no coroutine.
        if (url == "lost")
            throw std::runtime_error("404");
        auto clip = std::make_shared<Clip>();
        // The name is the address, so a test can tell which sound it got.
        clip->name = url;
        return Finished(std::shared_ptr<const Clip>(clip));
    }
    Task<> ClearAudioClipsInStorage() override { return Finished(); }
    Task<> ClearOnlyGroupsInStorage(std::vector<AssetsGroups>) override { return Finished(); }
    Task<std::vector<SlideGroupModel>> BuildModelsAsync(
        const std::vector<SlideNodeDto>& nodes, ContentDelivery, bool, std::stop_token) override
    {
        // Building the groups also fills this flat list, which is dropped here.
        std::vector<SlideLayerModelPtr> layers;
        return Finished(SlideNodesDtoExtensions::BuildFromNodes(nodes, layers));
    }
};

struct FakeNetwork : INetworkService, INetworkWarningManager
{
    bool isOnline = true;
    std::vector<bool> warnings;

    bool IsOnlineMode() const override { return isOnline; }
    void ToggleState(bool isVisible) override { warnings.push_back(isVisible); }
    bool ShowRequestErrorWidget(const QString&, int, int) override { return false; }
    Task<> CreateErrorPopup() override { return Finished(); }
    Task<> CreateUserBannedPopup() override { return Finished(); }
};

// No answer is there at once.
struct NextFrameRequests : FakeRequests
{
    Task<RequestResponse> SendWebRequest(RequestData request) override
    {
        // The answer is fixed before the frame passes; only its delivery waits.
        const auto answer = FakeRequests::SendWebRequest(std::move(request));
        co_await NextFrame();
        co_return answer.Result();
    }
};

// The real content services on what the fake server answers.
struct ContentTest : testing::Test
{
    FrameLoop loop;
    AppSettingsConfig settings;
    FakeLocalization localization;
    NextFrameRequests requests;
    FakeAddresses addresses;
    FakeMedia media;
    FakeNetwork network;
    FakeSlots slotsService;
    FileDeliveryAssetBundles bundles;
    FileDeliveryMenuBundles menuBundles;

    StoriesDtoService storiesDto;
    StoriesModelService storiesModels;
    StoriesModelsStorage stories;
    SeasonsModelService seasons;
    ChaptersModelService chaptersModels;
    ChaptersModelsStorage chapters;
    SlidesModelService slidesModels;

    std::vector<std::string> errors;
    // Stands after errors, so that listening ends before the list is destroyed: members go in
    // reverse order.
    Subscription logging = Log::Listen([this](const Log::Line& line) {
        if (line.level == LogLevel::Error)
            errors.push_back(line.text.toStdString());
    });

    ContentTest()
    {
        localization.ChangeLocale({"ru", {}});
        // An address without an answer of its own gives valid JSON with nothing in it, not a
        // failed request.
        requests.Otherwise = {200, "null"};
        // Each service is constructed after the ones it is given, so the order can't be changed
        // freely.
        storiesDto.Construct(addresses, requests);
        storiesModels.Construct(storiesDto, menuBundles, media, media);
        stories.Construct(settings, storiesModels, localization, network, network);
        seasons.Construct(storiesDto, menuBundles);
        chaptersModels.Construct(storiesDto, seasons);
        chapters.Construct(chaptersModels, localization, settings, slotsService);
        slidesModels.Construct(storiesDto, media, media, bundles, stories, media);
    }
    // Replaces whatever was served for the address before with this single answer.
    void Serve(const QString& address, const QByteArray& answer) { requests.Answers[address] = {{200, answer}}; }
    // Worker threads read the JSON, so the steps wait for them.
    template <class T>
    auto Wait(const Task<T>& task)
    {
        // There is no limit: a task that never ends hangs the test. Workers are waited for first,
        // so that the step can take up what they have finished.
        while (!task.IsDone()) {
            WaitUntilIdle();
            loop.Step();
        }
        return task.Result();
    }
};

} // namespace Code::inline StoryTests
