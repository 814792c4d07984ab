#pragma once

#include "characters/LookLists.h"
#include "core/ILocalizationManager.h"
#include "devserver/GameServer.h"
#include "economy/ICurrencyService.h"
#include "economy/IInGamePurchasesService.h"
#include "platform/Log.h"
#include "reader/StoryReading.h"
#include "save/INewChapters.h"
#include "save/IResetProgressService.h"
#include "save/ISlotsService.h"
#include "save/SaveLanes.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"
#include "story/log/StoryChronicleService.h"
#include "story/model/ChapterContents.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/IStatsCostumesService.h"
#include "story/model/ItemModel.h"
#include "story/screen/SlideTexts.h"
#include "tests/support/Await.h"
#include "tests/support/Studio.h"
#include "tests/support/StudioBundles.h"
#include "wardrobe/panels/WardrobeController.h"

#include <gmock/gmock.h>

namespace Code {

using Points = std::map<int, int>; // of the slides

// For plays that go alike from both.
inline const auto BothDeliveries = testing::Values(ContentDelivery::Server, ContentDelivery::Bundles);
inline const auto NameOfDelivery = [](const auto& one) {
    return one.param == ContentDelivery::Server ? "Files" : "Bundles";
};

// A reader of a story that the studio rewrites meanwhile, on one device or on two. With REWRITTEN_BUNDLES all of them
// get it as bundles.
struct RewrittenStoriesTest : testing::Test
{
    static constexpr int Coffee = 100, Donuts = 1000;

    struct Device
    {
        QTemporaryDir folder{};
        std::optional<StoryReading> game{};
        bool isAmid = false; // a chapter is open there
        bool isAtEnd = false;
    };

    FrameLoop loop;
    ContentDelivery delivery =
        qEnvironmentVariableIsSet("REWRITTEN_BUNDLES") ? ContentDelivery::Bundles : ContentDelivery::Server;
    std::optional<Studio> studio;
    std::optional<StudioBundles> bundles;
    Subscription written;
    std::optional<GameServer> server;
    std::array<Device, 2> devices;
    Device* device = &devices[0];

    RewrittenStoriesTest() { Log::SetPrinting(qEnvironmentVariableIsSet("LAMPLIGHT_LOG")); }
    ~RewrittenStoriesTest() override
    {
        End();
        Log::SetPrinting(true);
    }
    void Begin(std::vector<Studio::Chapter> chapters, bool areNumbersShared = false)
    {
        End();
        for (auto& one : devices)
            one = Device();
        device = &devices[0];
        studio.emplace(std::move(chapters), areNumbersShared);
        bundles.emplace();
        server.emplace(GameServer::Options{.content = studio->Folder(), .bundles = bundles->Folder()});
        if (delivery == ContentDelivery::Bundles) {
            written = studio->Written.Subscribe([this] { PublishBundles(); });
            PublishBundles();
        }
        Start();
        server->Control(QString("balance coffee %1").arg(Coffee));
        server->Control(QString("balance donuts %1").arg(Donuts));
    }
    void PublishBundles()
    {
        bundles->Add(studio->TakeChanged());
        if (const auto part = ChooseToPublish(bundles->Waiting()); !part.From.empty())
            Finish(bundles->Publish(Addresses(), part));
    }
    // Of all that was written and isn't published yet.
    virtual StudioBundles::Part ChooseToPublish(StudioBundles::Tables written) { return {std::move(written)}; }
    bool IsAllPublished() const { return delivery == ContentDelivery::Server || bundles->Waiting().empty(); }
    void End()
    {
        if (!server)
            return;
        for (auto& one : devices)
            Leave(one);
        server.reset();
    }
    // Once it has nothing more to say to the server.
    void Leave(Device& left)
    {
        if (!left.game)
            return;
        Pass(SaveLanes::TimeUntilSafe + 10s);
        left.game.reset();
        left.isAmid = left.isAtEnd = false;
        Pass(10s);
    }
    template <class T>
    T Finish(const Task<T>& task)
    {
        return Await(task, *server);
    }
    void Pass(Seconds time)
    {
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end; loop.Step(500ms))
            Settle(*server);
    }
    template <class T>
    T& Get()
    {
        return device->game->Services().Get<T>();
    }

    ServerAddresses Addresses() const { return {server->Url(), {}, {}, {}, {server->ContentUrl()}}; }
    void Start()
    {
        Leave(*device);
        qputenv("XDG_DATA_HOME", device->folder.path().toUtf8());
        device->game.emplace(StoryReading::Options{.addresses = Addresses(),
            .preferences = device->folder.filePath("preferences.json"),
            .settings = {.ContentDelivery = delivery}});
        Finish(device->game->Enter());
    }
    // The same player goes on there.
    void TakeOtherDevice()
    {
        Preferences::FinishWriting();
        const auto login = device->folder.filePath("preferences.json");
        device = device == &devices[0] ? &devices[1] : &devices[0];
        if (device->game)
            return;
        QFile::copy(login, device->folder.filePath("preferences.json"));
        Start();
    }
    void ReadIn(const char* language) { Get<ILocalizationManager>().ChangeLocale({language, {}}); }
    // Back to the menu, and into the story again. False when it has nothing to read.
    bool Open()
    {
        Pass(5s); // all is saved
        Finish(Get<IInGamePurchasesService>().FetchPurchases());
        Finish(device->game->FetchCatalogue());
        Pass(1s); // outfits are read anew behind it
        for (const auto& story : device->game->GetStoriesWithChapters())
            if (story->id == Studio::Story)
                return Finish(device->game->Open(story));
        return false;
    }
    void BeginAnewFrom(int chapterId)
    {
        const StorySlot slot{Studio::Story, 1};
        Pass(5s);
        Finish(device->game->FetchCatalogue());
        Finish(Get<ISlotsService>().PrepareSlot(slot));
        Finish(Get<ISlotsService>().AddRelationProgressAsync({slot}, {}));
        for (const auto& chapter : Get<ChaptersModelsStorage>().GetReachedChapters(slot))
            if (chapter->ContentId() == chapterId)
                BeginAnewFrom(slot, chapter);
    }
    // The player was told before what would begin.
    void BeginAnewFrom(StorySlot slot, Shared<ChapterModel> chapter)
    {
        auto& resets = Get<IResetProgressService>();
        const auto told = Finish(resets.FindBeginning(slot, chapter));
        Finish(resets.ResetProgressToChapter(slot, chapter));
        const auto next =
            Finish(Get<ChapterContents>().FindPlace(
                       *Get<ChaptersModelsStorage>().GetStoryChapters(slot.StoryId), slot, &ReadingPlace::Next, {}))
                .Next;
        EXPECT_EQ(told ? told->ContentId() : 0, next ? next->ContentId() : 0);
    }
    // What is saved, as by a game that knows only the number that the chapter has in the story.
    void SaveAsOldGame(int order)
    {
        Pass(5s);
        auto& requests = Get<IRequestService>();
        const auto address = Get<IAppServerService>().GetBackendURL() + "user/";
        auto save =
            *Json::Read<Json::Value>(Finish(requests.SendRequest(RequestData::Get(address + "load_chapter/1/1"))));
        const auto data = Json::Read<Json::Value>(save["gameData"].Text())->Set("BegunAt", 0);
        save.Set("gameData", QString(Json::Write(data))).Set("chapterNumber", order);
        Finish(requests.SendRequest(RequestData::Post(address + "save_chapter/", Json::Write(save))));
    }
    int Slide() { return device->game->Chapter().Slide().id; }
    QString TextOf(const SlideModel& slide) { return Get<SlideTexts>().CreateReplicaModel(slide).Text; }
    // A tap, or the answer of that number. False at the chapter's end.
    bool Read(int answer = 0)
    {
        auto& chapter = device->game->Chapter();
        const auto slide = chapter.Slide();
        if (const auto choices = chapter.GetChoices(); !choices.empty())
            return Finish(chapter.Choose(choices[answer % choices.size()])).Result == PaymentResult::Owned;
        if (const auto things = GetThings(); !things.empty())
            return Finish(chapter.Choose(things[answer % things.size()])).Result == PaymentResult::Owned;
        if (Finish(device->game->OpenWardrobe()))
            Dress(answer);
        return Finish(chapter.GoOn());
    }
    // To be chosen from: those that are in the catalogue.
    std::vector<ItemChoiceModel> GetThings()
    {
        auto things = device->game->Chapter().Slide().items_choices;
        std::erase_if(
            things, [&](const auto& one) { return !FindById(ListOf(device->game->Story().ItemsModels), one.ItemId); });
        return things;
    }
    virtual void Dress(int answer)
    {
        auto& clothes = *device->game->Wardrobe().CurrentWardrobePanel();
        for (; answer > 0; --answer)
            clothes.GoToNextItem();
        Finish(clothes.Confirm());
    }
    int WornDress() // 0: nothing was ever put on
    {
        const auto worn = Get<ISlotsService>().GetSaveCostumes({Studio::Story, 1}, false);
        return worn ? worn->CurrentCostumeId : 0;
    }
    void ReadTo(int slide)
    {
        while (Slide() != slide)
            ASSERT_TRUE(Read());
    }
    Points Earned()
    {
        Points points;
        if (const auto* known =
                Get<IRelationController>().GetAllCharactersRelations(device->game->Story().currentChapterId))
            for (const auto& [slide, relation] : *known)
                if (relation.Points != 0)
                    points[slide] = relation.Points;
        return points;
    }
    std::pair<int, int> Spent()
    {
        Finish(Get<IAccountService>().UpdateAccount());
        auto& balances = Get<ICurrencyService>();
        return {Coffee - balances.softCurrencyProperty(), Donuts - balances.hardCurrencyProperty()};
    }
};

} // namespace Code
