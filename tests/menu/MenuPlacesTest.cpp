#include "economy/ISubscriptionsService.h"
#include "economy/ads/IRewardedAdView.h"
#include "economy/fortune_wheel/IFortuneService.h"
#include "economy/promotions/IGoldRushOffer.h"
#include "economy/promotions/IGoldRushService.h"
#include "economy/subscriptions/ISubscriptionsOffer.h"
#include "features/mail/IMailService.h"
#include "tests/support/GameTest.h"
#include "ui/screens/IMainMenuScreensManager.h"
#include "ui/screens/ScreenBinding.h"
#include "ui/screens/UIFactory.h"

#if __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>
#endif

using namespace testing;

namespace Code {

// Any of the screens to which the bars lead.
class StandInPlace : public IStoreScreen
{
    Q_OBJECT
    Q_PROPERTY(int screen MEMBER _screen CONSTANT)
    Q_PROPERTY(QString title READ Title CONSTANT)
public:
    struct Factory : UIFactory<StandInPlace, int>
    {
        bool IsSingle() const override { return false; }
    };

    void Construct(int screen)
    {
        _screen = screen;
        setProperty("name", screen);
    }
    void SelectTab(StoreButtonType tab) override { Tab = tab; }

    StoreButtonType Tab = StoreButtonType::None;

private:
    QString Title() const { return QMetaEnum::fromType<ScreenName>().valueToKey(_screen); }
    int _screen = 0;
};

// Everything that the menu can lead to.
struct Places : IStoreService,
                IFortuneService,
                IMailService,
                IRewardedAdView,
                ISubscriptionsService,
                ISubscriptionsOffer,
                IGoldRushService,
                IGoldRushOffer
{
    StandInPlace::Factory* factory = nullptr;
    Ref<StandInPlace> store, offer;
    Observable<bool> isSubscribed;
    bool isRush = false, hasLetters = false;
    int ads = 0, wheels = 0, offers = 0;

    StandInPlace& Make(ScreenName name) { return factory->Create(int(name)); }

    bool IsEnableStore() const override { return true; }
    IStoreScreen* TryGetStoreScreen(bool) override
    {
        if (!store)
            store = &Make(ScreenName::Store);
        return store.Get();
    }
    void ShowFortuneWidget() override { ++wheels; }
    UIWidget* FortuneWheelWidget() const override { return nullptr; }
    bool HasUnreadLetters() const override { return hasLetters; }
    void PlayAds() override
    {
        ++ads;
        OnFailedShowAd();
    }
    const Observable<bool>& SubscriptionStatus() const override { return isSubscribed; }
    UIWidget& Create() override { throw std::runtime_error("not today"); }
    bool IsGoldRushCanBeOpened() const override { return isRush; }
    Task<GoldRush> CheckGoldenRushStatusFromStory(std::stop_token) override { return Finished(GoldRush::Off); }
    Task<> CheckGoldenRushStatusAndCreateMessagePopup() override { return Finished(); }

    void BindIn(Container& application)
    {
        BindScreen<StandInPlace>(application);
        application.BindInstance<Places, IStoreService, IFortuneService, IMailService, IRewardedAdView,
            ISubscriptionsService, ISubscriptionsOffer, IGoldRushService, IGoldRushOffer>(*this);
        factory = &application.Get<StandInPlace::Factory>();
        for (const auto name : {ScreenName::Mail, ScreenName::Profile})
            application.BindValue(MainMenuPlace{name, [this, name]() -> UIScreen& { return Make(name); }});
    }
};

struct MenuPlacesTest : GameTest
{
    MenuPlacesTest()
    {
        qmlRegisterType<StandInPlace>("Tests", 1, 0, "StandInPlace");
        game->Bindings = [this](Container& application) { places.BindIn(application); };
        Play("restart\n" + ComeIn + "wait 1");
        _closings = Manager().CloseScreenEvent.Subscribe(
            [this](ScreenName name) { closed << QMetaEnum::fromType<ScreenName>().valueToKey(int(name)); });
    }
    ~MenuPlacesTest() override { game.reset(); }

    IMainMenuScreensManager& Manager() { return Get<IMainMenuScreensManager>(); }
    QStringList Tiles() { return Tiles(*game->Running().Window().contentItem()); }
    static QStringList Tiles(const QQuickItem& within)
    {
        QStringList tiles;
        for (const auto* item : within.childItems()) {
            if (item->objectName().startsWith("tile"))
                tiles << item->objectName().mid(4);
            tiles << Tiles(*item);
        }
        return tiles;
    }

    Places places;
    QStringList closed;

private:
    Subscription _closings;
};

TEST_F(MenuPlacesTest, EveryButtonOfTheBarsLeadsToItsPlace)
{
    struct Case
    {
        const char* steps;
        const char* closed;
        StoreButtonType tab;
    };
    using enum StoreButtonType;
    const Case cases[] = {
        {"tap Магазин\nsee Store", "", Donuts},
        {"tap coffee", "", Coffee}, // it stays open
        {"tap donuts", "", Donuts},
        {"tap Почта\nsee Mail\ngone Store", "Store", None},
        {"tap Профиль\nsee Profile\ngone Mail", "Mail", None},
        {"tap Истории\ngone Profile", "Profile", None},
        {"tap stars\ntap Где их взять\ngone popup", "", None},
        {"tap stars\ntap Подписка\nsee Store\ngone popup", "", Stars},
        {"tap Истории\ntap tileOutfits\nsee Store", "Store", Outfits},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.steps);
        closed.clear();
        ASSERT_TRUE(Play(one.steps));
        EXPECT_EQ(closed.join(' '), one.closed);
        EXPECT_EQ(places.store ? places.store->Tab : None, one.tab);
    }
    EXPECT_EQ(places.wheels, 1);
}

TEST_F(MenuPlacesTest, TilesFollowSubscriptionAndGoldRush)
{
    EXPECT_THAT(Tiles(), ElementsAre("Ad", "Subscription", "Outfits"));
    places.isSubscribed = true;
    EXPECT_THAT(Tiles(), ElementsAre("Ad", "Outfits"));
    places.isRush = true;
    places.OnStatusChanged();
    EXPECT_THAT(Tiles(), ElementsAre("Ad", "GoldRush", "Outfits"));
    places.isSubscribed = false;
    EXPECT_THAT(Tiles(), ElementsAre("Ad", "Subscription", "GoldRush"));

    // An advertisement that fails says so, and only once at a time.
    Play("tap tileAd\nsee Рекламы нет");
    places.OnFailedShowAd();
    Play("tap close\ngone Рекламы нет\nwait 1\ngone Рекламы нет");
    EXPECT_EQ(places.ads, 1);
}

#if __has_feature(address_sanitizer)
TEST_F(MenuPlacesTest, ManyOpeningsLeaveNothingBehind)
{
    const auto open = [this](int times) {
        for (int i = 0; i < times; ++i)
            for (const auto name : {ScreenName::Store, ScreenName::Mail, ScreenName::Profile}) {
                Manager().OpenScreen(name);
                loop.Step();
            }
        Manager().CloseAllScreens();
        Play("wait 1");
        qmlEngine(game->Running().Window().contentItem()->childItems().first());
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        return __sanitizer_get_current_allocated_bytes();
    };
    const auto before = open(20);
    EXPECT_LT(open(200), before + 300'000);
}
#endif

} // namespace Code

#include "MenuPlacesTest.moc"
