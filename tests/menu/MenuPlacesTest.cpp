#include "tests/support/GameTest.h" // first: moc fails at <coroutine> otherwise

#include "features/fortune_wheel/IFortuneService.h"
#include "features/mail/IMailService.h"
#include "ui/screens/IMainMenuScreensManager.h"
#include "ui/screens/ScreenBinding.h"
#include "ui/screens/UIFactory.h"

using namespace testing;

namespace Code {

// Any of the screens to which the bars lead.
class StandInPlace : public IStoreScreen
{
    Q_OBJECT
    Q_PROPERTY(int screen MEMBER _screen CONSTANT)
    Q_PROPERTY(QString title READ Title CONSTANT)
public:
    // Store, Mail and Profile are all made from this one class, so several instances must be
    // possible.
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
    // Gives the name of the enum's value, such as "Store", which is the text that the scripts look
    // for.
    QString Title() const { return QMetaEnum::fromType<ScreenName>().valueToKey(_screen); }
    int _screen = 0;
};

struct Places : IStoreService, IFortuneService, IMailService
{
    StandInPlace::Factory* factory = nullptr;
    Code::Ref<StandInPlace> store;
    int wheels = 0;

    StandInPlace& Make(ScreenName name) { return factory->Create(int(name)); }

    bool IsEnableStore() const override { return true; }
    // Makes the store when first asked and hands out the same one while it lives, so a chosen tab
    // stays until the store is closed.
    IStoreScreen* TryGetStoreScreen(bool) override
    {
        if (!store)
            store = &Make(ScreenName::Store);
        return store.Get();
    }
    void ShowFortuneWidget() override { ++wheels; }
    UIWidget* FortuneWheelWidget() const override { return nullptr; }
    bool HasUnreadLetters() const override { return false; }

    void BindIn(Container& application)
    {
        BindScreen<StandInPlace>(application);
        application.BindInstance<Places, IStoreService, IFortuneService, IMailService>(*this);
        factory = &application.Get<StandInPlace::Factory>();
        // The name is captured by value because the loop is long over when the menu calls this.
        for (const auto name : {ScreenName::Mail, ScreenName::Profile})
            application.BindValue(MainMenuPlace{name, [this, name]() -> UIScreen& { return Make(name); }});
    }
};

struct MenuPlacesTest : GameTest
{
    MenuPlacesTest()
    {
        qmlRegisterType<StandInPlace>("Tests", 1, 0, "StandInPlace");
        // Has to be set before the restart, which builds the application with it. The subscription
        // comes after the restart, as it needs the new application's screens manager.
        game->Bindings = [this](Container& application) { places.BindIn(application); };
        Play("restart\n" + ComeIn + "wait 1");
        _closings = Get<IMainMenuScreensManager>().CloseScreenEvent.Subscribe(
            [this](ScreenName name) { closed << QMetaEnum::fromType<ScreenName>().valueToKey(int(name)); });
    }
    // The game uses places, a member of this class that would be destroyed before the base class
    // lets the game go. Ending the game here keeps that order right.
    ~MenuPlacesTest() override { game.reset(); }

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
    // Each case goes on from where the last one ended. Mail, for instance, closes the store that
    // the first three cases left open.
    const Case cases[] = {
        {"tap Магазин\nsee Store", "", Donuts},
        {"tap coffee", "", Coffee}, // it stays open
        {"tap donuts", "", Donuts},
        {"tap Почта\nsee Mail\ngone Store", "Store", None},
        {"tap Профиль\nsee Profile\ngone Mail", "Mail", None},
        {"tap Истории\ngone Profile", "Profile", None},
        {"tap stars\ntap К колесу\ngone popup", "", None},
        {"tap stars\ntap Купить звёзды\nsee Store\ngone popup", "", Stars},
        {"tap Истории\ngone Store", "Store", None},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.steps);
        closed.clear();
        ASSERT_TRUE(Play(one.steps));
        EXPECT_EQ(closed.join(' '), one.closed);
        // Once the store is closed its reference is empty, which counts as None.
        EXPECT_EQ(places.store ? places.store->Tab : None, one.tab);
    }
    EXPECT_EQ(places.wheels, 1);
}

} // namespace Code

#include "MenuPlacesTest.moc"
