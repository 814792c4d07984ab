/*
 * Exercises the outfit shop tab and the preview screen as live QML items in a window, with the
 * shop's stock, purchases, subscriptions, sprites and localization played by fakes. The fixture
 * composes the application, binds the fakes and shows the UI; a test then fills the shop, opens
 * the tab or a preview, steps the frame loop and reads the properties of the items that exist.
 * Later changes are made to the same models and fakes, and the views learn of them when the test
 * raises an event such as OutfitsUpdated, so the data has to be changed before the event.
 */
#include "tests/ui/ScreenFixture.h"

#include "core/ServerAddresses.h"
#include "outfits/IOutfitPurchaseService.h"
#include "outfits/ui/OutfitItemView.h"
#include "outfits/ui/OutfitPictures.h"
#include "outfits/ui/PreviewScreen.h"
#include "outfits/ui/StoreOutfitController.h"
#include "platform/Preferences.h"
#include "platform/Scenes.h"
#include "start/Composition.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/StoriesModelsStorage.h"
#include "tests/support/Await.h"
#include "tests/support/FakeOutfits.h"
#include "tests/support/FakeSubscriptions.h"
#include "tests/support/FindItem.h"

#include <QQuickWindow>

using namespace testing;

namespace Code {

// Plays a service that always has enough stars and answers every purchase with isDone, so a test
// can choose between a purchase that goes through and one that doesn't.
struct FakePurchases : IOutfitPurchaseService
{
    std::vector<QString> asked;
    bool isDone = true;

    bool IsEnoughStars(int) const override { return true; }
    Task<bool> PurchaseOutfitAsync(OutfitEntry entry, SimpleLoadingScreen&) override
    {
        // Noted before the answer is given, so a purchase that fails is counted as asked for too.
        asked.push_back(entry.Model().EntityName);
        return Finished(isDone);
    }
};

struct OutfitViewsTest : ScreenFixture
{
    OutfitViewsTest()
    {
        // The fakes are bound after the application's own services and before the first Get, so
        // nothing resolved in this constructor was built without them.
        ComposeApplication(*app);
        app->Bind<Scenes>().As<IScenes>();
        app->BindValue(ServerAddresses());
        app->BindInstance(preferences);
        app->BindInstance<FakeLocalization, ILocalizationManager>(localization);
        app->BindInstance<FakeSprites, IAsyncSpriteCreateService>(sprites);
        app->BindInstance<FakeSubscriptions, ISubscriptionsService>(subscriptions);
        app->BindInstance<FakeOutfits, IOutfitContainerService>(outfits);
        app->BindInstance<FakePurchases, IOutfitPurchaseService>(purchases);
        // Sell is called with story 1 throughout, so the storage has to know a story with that id.
        const auto story = std::make_shared<StoryModel>();
        story->id = 1;
        app->Get<StoriesModelsStorage>().SetStoriesModels({story});
        window.resize(1080, 1920);
        ShowUI(*app, window);
    }
    ~OutfitViewsTest() override
    {
        // childItems returns a copy of the list, so a screen may leave the overlay while the loop
        // still runs.
        for (auto* element : app->Get<UICanvasOverlay>().childItems())
            if (auto* screen = qobject_cast<UIScreen*>(element))
                screen->Close();
        // Members are destroyed only after this body, so whatever closing a screen leaves to the
        // frame loop still finds the window and the fakes here.
        loop.Step();
    }

    // Puts an outfit on sale and returns the very model that the shop holds, so a test can change
    // it afterwards. Id and Order start out equal, which lines the cards up by id unless a test
    // sets another Order.
    std::shared_ptr<CharacterOutfitModel> Sell(int id, int storyId, bool isNew = false)
    {
        const auto outfit = std::make_shared<CharacterOutfitModel>();
        outfit->Id = outfit->Order = id;
        outfit->StoryId = storyId;
        outfit->Price = 40;
        outfit->IsShopEntity = outfit->IsVisibleInShop = true;
        outfit->IsVisibleInNew = isNew;
        outfit->EntityName = QString("outfit %1").arg(id);
        outfit->Images = {{"/body.webp", 100}};
        outfits.shop[storyId].StoryId = storyId;
        outfits.shop[storyId].Outfits.push_back(outfit);
        return outfit;
    }
    // Returns the Flickable and not the controller inside it. The content is as high as the tab,
    // so a test scrolls by setting contentY.
    QQuickItem& OpenTab()
    {
        return Make(
            R"(Flickable { width: 1080; height: 1920; contentHeight: tab.height; StoreOutfitController { id: tab } })");
    }
    // Collects the cards depth first, in the order of the child items, and doesn't look inside a
    // card for others. It finds the items that have been created, whether or not they can be seen.
    static std::vector<OutfitItemView*> Cards(const QQuickItem& within)
    {
        std::vector<OutfitItemView*> cards;
        for (auto* child : within.childItems())
            if (auto* card = qobject_cast<OutfitItemView*>(child))
                cards.push_back(card);
            else
                std::ranges::copy(Cards(*child), std::back_inserter(cards));
        return cards;
    }
    static QStringList NamesOf(const std::vector<OutfitItemView*>& cards)
    {
        QStringList names;
        for (const auto* card : cards)
            names << card->property("card").value<OutfitCard*>()->property("name").toString();
        return names;
    }

    QQuickWindow window;
    Preferences preferences{""};
    FakeSubscriptions subscriptions;
    FakeOutfits outfits;
    FakePurchases purchases;
};

TEST_F(OutfitViewsTest, OnlyCardsNearTheViewExist)
{
    for (int id = 1; id <= 300; ++id)
        Sell(id, 1);
    auto& tab = OpenTab();
    StepFor(100ms);
    EXPECT_THAT(NamesOf(Cards(tab)), Contains("outfit 1"));
    EXPECT_LT(Cards(tab).size(), 30);

    // The lowest position the view can scroll to: the content's height less the 1920 that the view
    // itself shows.
    tab.setProperty("contentY", tab.property("contentHeight").toDouble() - 1920);
    StepFor(100ms);
    EXPECT_THAT(NamesOf(Cards(tab)), AllOf(Contains("outfit 300"), Not(Contains("outfit 1"))));
    EXPECT_LT(Cards(tab).size(), 30);
}

TEST_F(OutfitViewsTest, NewArrivalHasTwoCardsThatAgree)
{
    // Being new shows the outfit a second time, so one model stands behind two cards.
    const auto outfit = Sell(1, 1, true);
    auto& tab = OpenTab();
    StepFor(100ms);
    const auto cards = Cards(tab);
    ASSERT_EQ(cards.size(), 2);
    const auto both = [&](const char* property) {
        return cards[0]->property(property).toBool() && cards[1]->property(property).toBool();
    };
    subscriptions.info.IsAvailableFreeOutfit = true;
    subscriptions.LoadDataCompleted(false);
    EXPECT_TRUE(both("isFree"));

    outfit->EntityName = "another name";
    // Swapping the two collections makes everything that was on sale owned, in one step.
    std::swap(outfits.purchased, outfits.shop);
    outfits.OutfitsUpdated();
    EXPECT_TRUE(both("isOwned"));
    // Compares pointers: the cards must have been updated in place and not replaced by new ones.
    EXPECT_EQ(Cards(tab), cards);
    for (const auto* card : cards)
        EXPECT_TRUE(FindItem(*card, "name")->property("text") == "another name");
}

// While the tab is open other devices buy, and the studio changes its shop.
TEST_F(OutfitViewsTest, EachCardKeepsItsPlaceUntilTheTabIsOpenedAgain)
{
    std::vector<std::shared_ptr<CharacterOutfitModel>> all;
    for (int id = 1; id <= 5; ++id)
        all.push_back(Sell(id, 1));
    auto& flickable = OpenTab();
    StepFor(100ms);
    // Writes each card as the last digit of its name, with + for owned and - for gone. Owned is
    // tested first, so it wins where both hold. One digit is enough as long as ids stay below 10.
    const auto look = [&] {
        QStringList cards;
        for (auto* view : Cards(flickable)) {
            const auto* card = view->property("card").value<OutfitCard*>();
            cards << card->Name().right(1) + (card->property("isOwned").toBool()     ? "+"
                                                 : card->property("isGone").toBool() ? "-"
                                                                                     : "");
        }
        return cards.join(' ');
    };
    EXPECT_EQ(look(), "1 2 3 4 5");

    // Three changes arrive with a single event: outfit 1 is bought, 3 is withdrawn, and 6 appears
    // with Order 0, ahead of all others. The open tab marks 1 and 3 where they stand and doesn't
    // show 6 yet.
    std::erase(outfits.shop[1].Outfits, all[0]);
    outfits.purchased[1].Outfits.push_back(all[0]);
    all[2]->IsVisibleInShop = false;
    Sell(6, 1)->Order = 0;
    outfits.OutfitsUpdated();
    StepFor(100ms);
    EXPECT_EQ(look(), "1+ 2 3- 4 5");

    auto& tab = *FindItem<StoreOutfitController>(flickable);
    // Switching the tab off and on counts as opening it again. Only now do 1 and 3 drop out and 6
    // take the first place.
    tab.SetActive(false);
    tab.SetActive(true);
    StepFor(100ms);
    EXPECT_EQ(look(), "6 2 4 5");
}

TEST_F(OutfitViewsTest, SilentShopIsAskedAgain)
{
    Sell(1, 1);
    // Set before the tab opens, so that its first question already goes unanswered.
    outfits.isAnswered = false;
    auto& tab = OpenTab();
    auto* const tryAgain = FindItem<Button>(tab, "tryAgain");
    EXPECT_TRUE(tryAgain->isVisible());
    outfits.isAnswered = true;
    tryAgain->Click();
    StepFor(100ms);
    EXPECT_FALSE(tryAgain->isVisible());
    EXPECT_EQ(Cards(tab).size(), 1);
}

TEST_F(OutfitViewsTest, PreviewFollowsTheShopAndClosesWhenThereIsNothingMoreToBuy)
{
    Sell(1, 1);
    auto& tab = OpenTab();
    StepFor(100ms);
    FindItem<Button>(*Cards(tab).front(), "picture")->Click();
    // The preview opens in the overlay above the UI, so it isn't found among the tab's children.
    auto* const preview = FindItem<PreviewScreen>(app->Get<UICanvasOverlay>());
    ASSERT_TRUE(preview);
    EXPECT_EQ(preview->property("buttonType").toInt(), int(PreviewScreen::ButtonViewType::Purchase));
    subscriptions.info.IsAvailableFreeOutfit = true;
    subscriptions.LoadDataCompleted(false);
    EXPECT_EQ(preview->property("buttonType").toInt(), int(PreviewScreen::ButtonViewType::GetForFree));

    // Reads as null once the screen is destroyed, whereas the plain pointer would dangle after the
    // second purchase.
    const Ref<PreviewScreen> open = preview;
    // A purchase that fails leaves the preview open, so the same button can be pressed again; the
    // one that succeeds takes the last thing on sale and closes it.
    purchases.isDone = false;
    FindItem<Button>(*preview, "take")->Click();
    loop.Step();
    EXPECT_TRUE(open);
    purchases.isDone = true;
    FindItem<Button>(*preview, "take")->Click();
    loop.Step();
    EXPECT_FALSE(open);
    EXPECT_THAT(purchases.asked, ElementsAre("outfit 1", "outfit 1"));
}

TEST_F(OutfitViewsTest, PreviewShowsWhatThePackBringsNow)
{
    // The outfits aren't sold singly here, so the shop offers them only through the pack.
    for (int id = 1; id <= 3; ++id)
        Sell(id, 1)->IsShopEntity = false;
    const auto pack = std::make_shared<PackWardrobeEntityModel>();
    pack->EntityIds = {1, 2};
    pack->IsVisibleInShop = true;
    outfits.packs[1] = pack;
    auto& tab = OpenTab();
    StepFor(100ms);
    FindItem<Button>(*Cards(tab).front(), "picture")->Click();
    auto* const preview = FindItem<PreviewScreen>(app->Get<UICanvasOverlay>());
    ASSERT_TRUE(preview);
    preview->move(2);
    EXPECT_EQ(preview->property("outfitName"), "outfit 2");
    // The open preview keeps its place in the pack: where outfit 2 stood, outfit 3 has to appear
    // without another move.
    pack->EntityIds = {1, 3};
    outfits.OutfitsUpdated();
    EXPECT_EQ(preview->property("outfitName"), "outfit 3");
}

TEST_F(OutfitViewsTest, PreviewNamesASeasonAndAChapterOnlyWhereThereAreSome)
{
    const auto season = std::make_shared<ISeasonModel>();
    season->Order = 2;
    const struct
    {
        Shared<ISeasonModel> season;
        int number;
        const char *inRussian, *inTurkish;
    } cases[] = {
        {season, 3, "Вера, сезон 2, серия 3", "Вера, 2. sezon, 3. bölüm"},
        {season, 0, "Вера, сезон 2", "Вера, 2. sezon"},
        {nullptr, 3, "Вера, серия 3", "Вера, 3. bölüm"},
        {nullptr, 0, "Вера", "Вера"},
    };
    const auto outfit = Sell(1, 1);
    outfit->CharacterName = "Вера";
    outfit->ChapterId = 101;
    // Made once, before any chapter is stored, so its text has to follow both the storage and the
    // language.
    const auto& preview = app->Get<PreviewScreen::Factory>().Create({{outfit}});
    StepFor(100ms);
    for (const auto& [chaptersSeason, number, inRussian, inTurkish] : cases) {
        // The two orders differ on purpose: the texts expect 3, and a 5 would show that the wrong
        // one was used.
        const ChapterDto chapter{.id = 101, .order = 5, .order_in_season = number};
        app->Get<ChaptersModelsStorage>().FillWith(
            {{1, std::make_shared<Chapters>(Chapters{std::make_shared<ChapterModel>(chapter, chaptersSeason)})}},
            app->Get<StoriesModelsStorage>().StoriesModels(), {});
        localization.ChangeLocale({"ru", {}});
        EXPECT_EQ(preview.property("origin"), inRussian);
        localization.ChangeLocale({"tr", {}});
        EXPECT_EQ(preview.property("origin"), inTurkish);
    }
}

// Also of many.
TEST_F(OutfitViewsTest, WhoeverIsShownStandsInTheMiddle)
{
    OutfitEntry pack{{}, std::make_shared<PackWardrobeEntityModel>()}; // without a picture of its own
    for (int id = 1; id <= 5; ++id)
        pack.Outfits.push_back(Sell(id, 1));
    auto& preview = app->Get<PreviewScreen::Factory>().Create(pack);
    StepFor(100ms);
    for (int shown = 0; shown < 5; ++shown) {
        EXPECT_EQ(preview.property("outfitName"), QString("outfit %1").arg(shown + 1));
        // Looks for the card whose centre lies exactly at half the window's width, 1080 / 2 = 540,
        // and checks that it bears the name the preview tells.
        const auto isInTheMiddle = [&] {
            for (auto* person : Cards(preview))
                if (person->mapToScene(person->boundingRect().center()).x() == window.width() / 2.)
                    return NamesOf({person}).front() == preview.property("outfitName");
            return false;
        };
        while (!isInTheMiddle()) // it moves in real time
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        preview.move(1);
    }
}

// As the layers lie over each other, and as large as they are shown.
TEST_F(OutfitViewsTest, PictureIsMadeOfAllLayersThatThereAre)
{
    // The picture has to come out in exactly this Size, 30 by 40.
    const OutfitFrame frame{.Size = {30, 40}, .LowerBound = -0.5};
    auto& pictures = app->Get<OutfitPictures>();
    const auto drawing = pictures.Draw({{"/body.webp", 100}, {"", 300}}, frame, {});
    EXPECT_EQ(Await(drawing).size(), QSize(30, 40));
    EXPECT_TRUE(Await(pictures.Draw({{"", 100}}, frame, {})).isNull());
}

} // namespace Code
