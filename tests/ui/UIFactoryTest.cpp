/*
 * Checks the factories that put screens and widgets onto the three canvases: which canvas each
 * kind uses, what it closes there, and what happens when a template, an argument or a handler
 * fails. Create binds a factory at its first use, Open also names the screen, and Shown then lists
 * the names. Elements that are closed stay until the frame ends, so the checks of what is left
 * follow a loop.Step. Further tests follow a scene from its loading to its end and the canvases
 * through several window sizes.
 */
#include "ScreenFixture.h"

#include "platform/Log.h"
#include "platform/Scenes.h"
#include "platform/WaitUntilIdle.h"
#include "ui/screens/ScreenBinding.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIScreen.h"
#include "ui/screens/UIWidget.h"

using namespace testing;

namespace Code {

// Q_OBJECT in a source file needs the include of the .moc at the end.
class StandInScreen : public UIScreen
{
    Q_OBJECT
};
class StandInWidget : public UIWidget
{
    Q_OBJECT
public:
    // Receives its arguments from the container. The name keeps the two strings in the order in
    // which they came, and the canvas is kept for comparison.
    void Construct(const QString& first, const QString& second, UICanvas& canvas)
    {
        setObjectName(first + " " + second);
        Canvas = &canvas;
    }
    UICanvas* Canvas = nullptr;
};

// Turns a factory into one whose elements join those already there instead of replacing them. It
// is a type of its own, so it is bound beside the original.
template <class TFactory>
struct Over : TFactory
{
    bool IsSingle() const override { return false; }
};

struct UIFactoryTest : ScreenFixture
{
    UIFactoryTest()
    {
        qmlRegisterType<StandInScreen>("Tests", 1, 0, "StandInScreen");
        qmlRegisterType<StandInWidget>("Tests", 1, 0, "StandInWidget");
        // Serves StandInWidget when it is made without arguments. Strings passed to Create come
        // before it, as the widget named "a b" shows.
        app->BindValue<QString>("unused");
        BindScreenPrefab<StandInScreen>(*app);
        BindScreenPrefab<StandInWidget>(*app);
    }
    // Binds the factory the first time a test asks for it and finds it again later, so a test can
    // use the same factory repeatedly.
    template <class TFactory, class... Args>
    auto& Create(Args... args)
    {
        if (!app->Find<TFactory>())
            BindResourceScreenFactory<TFactory>(*app);
        return app->Get<TFactory>().Create(args...);
    }
    // Names the screen after it was made, since Shown leaves out the nameless.
    template <class TFactory, class... Args>
    UIScreen* Open(const QString& name, Args... args)
    {
        auto& screen = Create<TFactory>(args...);
        screen.setObjectName(name);
        return &screen;
    }

    UICanvas& menu = app->Get<UICanvas>();
    UICanvas& story = app->Get<UICanvasElement>();
    UICanvas& overlay = app->Get<UICanvasOverlay>();
};

TEST_F(UIFactoryTest, WhatAScreenLacksReachesWhoeverMakesIt)
{
    Behaviour::Link<StandInWidget>();
    // An empty container has no string to offer. The error has to name the missing type and pass
    // through the templates to the caller; the next line succeeds because app has a string bound.
    const auto create = [&] { app->Get<Templates>().Create<StandInWidget>("StandInWidget", *Container::Create()); };
    EXPECT_THAT(create, ThrowsMessage<std::logic_error>(HasSubstr("QString")));
    EXPECT_NO_THROW(Create<UIFactory<StandInWidget>>());
}

// Which of the screens that stood before are still there, for every kind of factory.
TEST_F(UIFactoryTest, EachFamilyHasItsCanvasAndClosesWhatItReplaces)
{
    using Screen = StandInScreen;
    // One way of opening a screen, and the names that should stand on each canvas after it.
    struct Case
    {
        const char* what;
        std::function<void()> open;
        QStringList menu, story, overlay;
    };
    // Before each case, one screen named after its canvas stands on all three. UIFactory then
    // replaces "menu" by "new" and leaves the others, UIElementClearFactory empties the story
    // canvas as well, and a factory that isn't single adds "new" behind what stands there.
    const Case cases[] = {
        {"UIFactory", [&] { Open<UIFactory<Screen>>("new"); }, {"new"}, {"story"}, {"overlay"}},
        {"UIFactory, not single", [&] { Open<Over<UIFactory<Screen>>>("new"); }, {"menu", "new"}, {"story"},
            {"overlay"}},
        {"UIElementClearFactory", [&] { Open<UIElementClearFactory<Screen, int>>("new", 1); }, {"new"}, {},
            {"overlay"}},
        {"UIElementFactory", [&] { Open<UIElementFactory<Screen>>("new"); }, {"menu"}, {"new"}, {"overlay"}},
        {"UIElementFactory, not single", [&] { Open<Over<UIElementFactory<Screen, int>>>("new", 1); }, {"menu"},
            {"story", "new"}, {"overlay"}},
        {"OverlayUIFactory", [&] { Open<OverlayUIFactory<Screen>>("new"); }, {"menu"}, {"story"}, {"new"}},
    };
    for (const auto& [what, open, menuAfter, storyAfter, overlayAfter] : cases) {
        SCOPED_TRACE(what);
        for (auto* canvas : {&menu, &story, &overlay}) {
            // Clear can spare the main screen if it has the type given. None of these screens is a
            // UIWidget, so everything goes and each case starts from empty canvases.
            canvas->Clear<UIWidget>();
            loop.Step();
        }
        Open<UIFactory<Screen>>("menu");
        Open<UIElementFactory<Screen>>("story");
        Open<OverlayUIFactory<Screen>>("overlay");
        open();
        loop.Step();
        EXPECT_EQ(Shown(menu), menuAfter);
        EXPECT_EQ(Shown(story), storyAfter);
        EXPECT_EQ(Shown(overlay), overlayAfter);
    }
}

TEST_F(UIFactoryTest, ElementsGetTheirArgumentsInOrderAndWhatTheyNeed)
{
    auto& widget = Create<UIFactory<StandInWidget, QString, QString>>("a", "b");
    EXPECT_EQ(widget.objectName(), "a b");
    EXPECT_EQ(widget.Canvas, &menu);
    // Clear closes screens and leaves widgets alone, even on the canvas that both share.
    menu.Clear<UIScreen>();
    loop.Step();
    EXPECT_EQ(Shown(menu), QStringList("a b")) << "widgets belong to whoever made them";
}

TEST_F(UIFactoryTest, AMissingTemplateIsNamedAndClosesNothing)
{
    Open<UIFactory<StandInScreen>>("menu");
    // A type of its own, so that it can be bound to a template name that doesn't exist without
    // touching the factory used above.
    struct Lost : UIFactory<StandInScreen>
    {
    };
    BindResourceFactory<Lost>(*app, "Nowhere");
    // The second attempt has to fail with the same words, so a failed load must not leave anything
    // half made behind.
    for (int attempt = 0; attempt < 2; ++attempt)
        EXPECT_THAT([&] { app->Get<Lost>().Create(); },
            ThrowsMessage<std::runtime_error>(AllOf(HasSubstr("StandInScreen"), HasSubstr("Nowhere"))));
    loop.Step();
    // The old screen is still there, so it may be closed only once the new one has been made.
    EXPECT_EQ(Shown(menu), QStringList("menu"));
}

TEST_F(UIFactoryTest, ClosingTakesAwayTheElementItselfAndNoOther)
{
    using Listed = Over<UIFactory<StandInScreen>>;
    auto* first = Open<Listed>("first");
    auto* second = Open<Listed>("second");
    second->Close();
    loop.Step();
    EXPECT_EQ(Shown(menu), QStringList("first"));
    // A Ref becomes empty when its element is deleted, so it can be asked after the element has
    // gone.
    Code::Ref<UIScreen> left = first;
    // The screen isn't a StandInWidget, so nothing spares it.
    menu.Clear<StandInWidget>();
    loop.Step();
    EXPECT_FALSE(left);
}

TEST_F(UIFactoryTest, AFailingHandlerCannotKeepAnElementOpen)
{
    Code::Ref<UIScreen> screen = Open<UIFactory<StandInScreen>>("menu");
    QStringList told;
    const auto logged = Log::Listen([&](const Log::Line& line) { told << line.text; });
    const auto failing = screen->OnCloseEvent.Subscribe([] { throw std::runtime_error("no"); });
    const auto hearing = screen->OnCloseElementEvent.Subscribe([&](UIElement& closed) { told << closed.objectName(); });
    // The logged line may have more around the exception's text, so the match asks just whether it
    // contains it.
    const auto hasFailed = ResultOf([](const QString& line) { return line.contains("no"); }, true);
    screen->Close();
    // The exception of the first handler ends up in the log, and the second event is still raised,
    // in this order.
    EXPECT_THAT(told, ElementsAre(hasFailed, QString("menu")));
    screen->Close();
    EXPECT_EQ(told.size(), 4) << "it is there until the frame ends, and tells again";
    loop.Step();
    EXPECT_FALSE(screen);
}

TEST_F(UIFactoryTest, TheMainMenuStaysWhenEverythingElseCloses)
{
    using Listed = Over<UIFactory<StandInScreen>>;
    int added = 0;
    const auto counting = menu.AddedScreenEvent.Subscribe([&](UIScreen&) { ++added; });
    Open<UIFactory<StandInScreen>>("menu");
    Open<Listed>("store");
    // Both screens have the type given, but the one from the single factory is the main one and is
    // spared, while "store" goes.
    menu.Clear<StandInScreen>();
    loop.Step();
    EXPECT_EQ(Shown(menu), QStringList("menu"));
    // Two screens were opened and one is told of: a screen that merely joins the others doesn't
    // raise the event.
    EXPECT_EQ(added, 1);
    Open<UIFactory<StandInScreen>>("next");
    loop.Step();
    EXPECT_EQ(Shown(menu), QStringList("next")) << "it is still the one that the next screen replaces";
}

// What a scene makes, and what it does while the scene ends.
class Painter : public IInitializable, public IDisposable
{
public:
    void Construct(UIFactory<StandInScreen>& screens, QStringList& diary)
    {
        _screens = &screens;
        _diary = &diary;
    }
    // Makes the screen before Paint starts, so that every note can tell whether the screen is
    // still there. Paint runs on without being awaited.
    void Initialize() override
    {
        _screen = &_screens->Create();
        _screen->setObjectName("of the scene");
        Forget(Paint());
    }
    void Dispose() override { Note("disposed of"); }

private:
    Task<> Paint()
    {
        // The guard runs when Paint finishes and also when the waiting coroutine is destroyed, so
        // "ends" is written either way. It uses this, so the painter must still exist then.
        const auto end = qScopeGuard([this] { Note("ends"); });
        co_await OnWorker([] {});
        Note("goes on");
    }
    // Adds a remark if the screen has gone, so the exact comparison of the diary also proves that
    // the screen outlives each note.
    void Note(const QString& what) { *_diary << what + (_screen ? "" : " without its screen"); }

    UIFactory<StandInScreen>* _screens = nullptr;
    QStringList* _diary = nullptr;
    Code::Ref<StandInScreen> _screen;
};

// A worker's result comes in the very frame in which the scene changes, or behind it.
TEST_F(UIFactoryTest, ASceneEndsWithItsWaitsFirstAndTakesAllAlongThatWasOpenedInIt)
{
    for (const bool isLate : {false, true}) {
        Scenes scenes;
        scenes.Construct(*app);
        QStringList diary;
        scenes.Add("Painting", [&](Container& scene) {
            scene.BindInstance(diary);
            BindResourceScreenFactory<UIFactory<StandInScreen>>(scene);
            scene.Bind<Painter>().Eager();
        });
        scenes.Add("Empty", [](Container&) {});
        // The worker's result is due either in the next frame or a minute later, long after the
        // scene has changed.
        loop.WorkersTake = [&] { return isLate ? 1min : 0s; };
        Forget(scenes.Load("Painting"));
        loop.Step();
        // Comes from a factory of the application and not of the scene, and still has to go when
        // the scene does.
        Open<Over<UIFactory<StandInScreen>>>("of the application");
        Create<UIElementFactory<StandInWidget, QString, QString>>("a", "widget");
        Open<Over<OverlayUIFactory<StandInScreen>>>("above");
        // Lets the worker finish first, so that the result is ready when the scene changes and
        // just its delivery is open.
        WaitUntilIdle();
        // A weak pointer that expires proves that nothing keeps the old scene's container alive.
        const auto old = scenes.Current()->weak_from_this();
        Forget(scenes.Load("Empty"));
        loop.Step();
        EXPECT_TRUE(old.expired());
        EXPECT_EQ(Shown(menu) + Shown(story) + Shown(overlay), QStringList());
        // An hour goes far beyond the minute, so a late result would have arrived by now; "goes
        // on" must not be in the diary.
        loop.Step(1h);
        EXPECT_EQ(
            diary, isLate ? QStringList({"disposed of", "ends"}) : QStringList({"goes on", "ends", "disposed of"}));
        // The lambda refers to isLate, which ends with this round, so it may not stay in the loop.
        loop.WorkersTake = nullptr;
    }
}

TEST(UIScreenServiceTest, CanvasesFitTheWindow)
{
    struct Case
    {
        QSizeF window, canvas;
        bool isWide;
    };
    // The canvas keeps the window's proportions and is at least 1080 by 1920. A window of 540 by
    // 1200 is scaled by 0.5 and gives 1080 by 2400; one of 1920 by 1080 is scaled by 1080 / 1920
    // and gives 3413.33 by 1920. A ratio of 0.714 isn't wide yet, 0.75 is.
    const Case cases[] = {
        {{1080, 1920}, {1080, 1920}, false}, {{540, 1200}, {1080, 2400}, false}, {{1536, 2048}, {1440, 1920}, true},
        {{1920, 1080}, {3413.33, 1920}, true}, {{1000, 1400}, {1371.43, 1920}, false}, // fitted, but not wide
    };
    FrameLoop loop;
    UIScreenService screens;
    for (const auto& [window, canvas, isWide] : cases) {
        screens.setSize(window);
        EXPECT_NEAR(screens.Canvas().width(), canvas.width(), 0.01);
        EXPECT_NEAR(screens.Canvas().height(), canvas.height(), 0.01);
        EXPECT_EQ(UIScreenService::IsWideScreen(window), isWide) << window.width();
        // The far corner of the canvas, mapped back through its scale, has to meet the corner of
        // the window, so the canvas fills it without a margin.
        const auto corner = screens.CanvasOverlay().mapToItem(&screens, QPointF(canvas.width(), canvas.height()));
        EXPECT_NEAR(corner.x(), window.width(), 0.1);
        EXPECT_NEAR(corner.y(), window.height(), 0.1);
    }
}

} // namespace Code

#include "UIFactoryTest.moc"
