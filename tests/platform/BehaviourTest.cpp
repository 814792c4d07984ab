/*
 * Pins down when a Behaviour gets its callbacks, how tasks, references and errors behave around
 * its end, and how long a scene's services live. Teller objects made from QML snippets write what
 * happens to them into one shared list; a test steps the frame loop and compares that list.
 * Reading it through Heard also empties it, so each expectation covers only what came since the
 * last one.
 */
#include "platform/Behaviour.h"
#include "platform/Button.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scenes.h"

#include <QQmlComponent>
#include <QQmlContext>
#include <QQmlEngine>

#include <gmock/gmock.h>

namespace Code {

std::vector<std::string> heard;

// Tells of everything that happens to it.
class Teller : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QString name MEMBER _name)
public:
    // Gets the string bound in the fixture's container. Awake tells whether it came in time.
    void Construct(const std::string& gift) { _gift = gift; }
    Task<> WaitForAName()
    {
        // Tells of each look at the condition, so that a test can count them.
        return WaitUntil([this] {
            Tell("looks");
            return !_name.isEmpty();
        });
    }
    std::string _gift;
    QString _name;

protected:
    void Awake() override { Tell(_gift.empty() ? "awake without its gift" : "awake"); }
    void OnEnable() override { Tell("on"); }
    void Start() override { Tell("start"); }
    void Update() override { Tell("update"); }
    void LateUpdate() override { Tell("late"); }
    void OnDisable() override { Tell("off"); }
    void OnDestroy() override { Tell("end"); }
    // Throws out of a Qt event handler, to see whether the error reaches the log.
    void mousePressEvent(QMouseEvent*) override { throw std::runtime_error("a broken press"); }

private:
    // Without a name the entry begins with a space, hence " looks" and " end" in the tests.
    void Tell(const std::string& what) { heard.push_back(_name.toStdString() + " " + what); }
};

} // namespace Code

using namespace Code;
using namespace testing;

namespace {

struct BehaviourTest : Test
{
    BehaviourTest()
    {
        heard.clear();
        qmlRegisterType<Teller>("Tests", 1, 0, "Teller");
        Behaviour::Link<Teller>();
        level->BindValue<std::string>("gift");
        // QML templates find the container by this name, so it has to be set before the first
        // Make. It is stored as void*, and whoever reads it must cast it back to Container*.
        engine.rootContext()->setContextProperty("container", QVariant::fromValue(static_cast<void*>(level.get())));
    }
    // The object has no parent and belongs to the test. A template with an error gives null, and
    // the message says what was wrong.
    Teller* Make(const QByteArray& template_)
    {
        QQmlComponent component(&engine);
        component.setData("import QtQuick\nimport Tests\n" + template_, {});
        auto* made = qobject_cast<Teller*>(component.create());
        EXPECT_TRUE(made) << component.errorString().toStdString();
        return made;
    }
    std::vector<std::string> Heard() { return std::exchange(heard, {}); }

    // Declared first and so destroyed last, after the container and the engine.
    FrameLoop loop;
    std::shared_ptr<Container> level = Container::Create();
    QQmlEngine engine;
};

TEST_F(BehaviourTest, LivesFromInjectionToTheEndOfItsLastFrame)
{
    Code::Ref<Teller> outer = Make("Teller { name: 'outer'; Repeater { model: 1; Teller { name: 'inner' } } }");
    // Compared without order: whether the inner or the outer object comes first is left open.
    EXPECT_THAT(Heard(), UnorderedElementsAre("inner awake", "inner on", "outer awake", "outer on"));
    loop.Step();
    EXPECT_THAT(Heard(),
        UnorderedElementsAre("inner start", "outer start", "inner update", "outer update", "inner late", "outer late"));

    const auto life = outer->Life();
    // Destroying twice and switching off and on again must change nothing: each object tells of
    // its end once, when the frame ends.
    outer->Destroy();
    outer->Destroy();
    outer->SetActive(false);
    outer->SetActive(true);
    EXPECT_FALSE(outer->isVisible()) << "gone from its place at once, for good";
    EXPECT_TRUE(outer) << "present until the frame ends";
    EXPECT_FALSE(life.stop_requested());
    heard.clear();
    loop.Step();
    EXPECT_FALSE(outer);
    EXPECT_TRUE(life.stop_requested());
    EXPECT_THAT(Heard(), UnorderedElementsAre("outer end", "inner end"));
}

TEST_F(BehaviourTest, HiddenObjectsWaitForTheirStartAndHearOfEachReturn)
{
    auto* one = Make("Teller { name: 'a'; active: false }");
    loop.Step();
    EXPECT_THAT(Heard(), ElementsAre("a awake"));
    one->SetActive(true);
    one->SetActive(false);
    one->SetActive(true);
    loop.Step();
    // On and off are told at once, but the start waits for the next frame and comes only once.
    EXPECT_THAT(Heard(), ElementsAre("a on", "a off", "a on", "a start", "a update", "a late"));
    QQuickItem parent;
    parent.setVisible(false);
    // Sets only the visual parent, which doesn't own its children; the test therefore deletes the
    // object itself.
    one->setParentItem(&parent);
    EXPECT_TRUE(one->IsActive()) << "its own switch, whatever its parent does";
    EXPECT_THAT(Heard(), ElementsAre("a off"));
    delete one;
}

TEST_F(BehaviourTest, EverythingInAStepHasItsTurnAndNoErrorStopsIt)
{
    const auto tell = [](const char* what) { return [what] { heard.push_back(what); }; };
    auto* one = Make("Teller { name: 'a' }");
    Heard();
    // Posted first, so that everything after it shows that the step went on.
    loop.Post([] { throw std::runtime_error("an error that the log should show"); });
    loop.Post(tell("posted"));
    NextFrame().WhenDone(tell("waited"));
    const auto updating = loop.Updating.Subscribe([one] { one->Destroy(); });
    const auto tweening = loop.Tweening.Subscribe(tell("tweens"));
    const auto late = loop.LateUpdating.Subscribe(tell("late"));
    loop.Step();
    // This is the order within a step: posted calls, start, update, waiting tasks, tweens, late
    // updates, and last the end of what was destroyed. The object goes off during the update, so
    // it has no late update of its own.
    EXPECT_THAT(Heard(), ElementsAre("posted", "a start", "a update", "a off", "waited", "tweens", "late", "a end"));
}

TEST_F(BehaviourTest, ATaskEndsWithTheObjectItTouches)
{
    auto* one = Make("Teller {}");
    // Tied to the object's life, the task is cancelled after one step instead of waiting for its
    // second to pass.
    auto task = Delay(1s, one->Life());
    one->Destroy();
    loop.Step();
    EXPECT_THROW(task.Result(), Cancelled);
}

TEST_F(BehaviourTest, NoConditionIsLookedAtAfterItsObjectsEnd)
{
    auto* one = Make("Teller { active: false }");
    const auto awaited = Settled(one->WaitForAName()), alone = one->WaitForAName();
    loop.Step();
    // Two waits have looked twice each by now, 2 x 2 = 4, although the object is inactive.
    EXPECT_EQ(std::ranges::count(Heard(), " looks"), 4);
    one->Destroy();
    loop.Step();
    heard.clear();
    loop.Step();
    EXPECT_THAT(Heard(), ElementsAre());
    // The wait wrapped in Settled finishes, while the bare one ends as failed.
    EXPECT_TRUE(awaited.IsDone() && alone.IsFailed());
}

// What lists and Loaders made and drop again, also behind a plain item.
TEST_F(BehaviourTest, WhatATemplateDeletesEndsProperlyToo)
{
    // Each case names the property that, set to 0, takes its objects away: an empty model, or a
    // Loader that is no longer active.
    const std::pair<const char*, const char*> cases[] = {
        {"ListView { objectName: 'maker'; height: 9; model: 2; delegate: Teller { name: 'a'; height: 1 } }", "model"},
        {"ListView { objectName: 'maker'; height: 9; model: 2; delegate: Item { height: 1; Teller { name: 'a' } } }",
            "model"},
        {"Repeater { objectName: 'maker'; model: 2; Item { Teller { name: 'a' } } }", "model"},
        {"Loader { objectName: 'maker'; sourceComponent: Item { Teller { name: 'a' } Teller { name: 'a' } } }",
            "active"}};
    for (const auto& [made, property] : cases) {
        auto* one = Make(QByteArray("Teller { name: 'outer'; ") + made + " }");
        auto* maker = one->findChild<QQuickItem*>("maker");
        // No window is there to polish the view, so this makes it create its delegates, and later
        // drop them.
        maker->ensurePolished();
        loop.Step();
        heard.clear();
        maker->setProperty(property, 0);
        maker->ensurePolished();
        // Carries out the deletions that were put off with deleteLater, which would otherwise wait
        // for the event loop.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        EXPECT_EQ(std::ranges::count(Heard(), "a end"), 2) << made;
        one->DestroyNow();
        // The objects already ended with their template, so destroying the outer one must not end
        // them again.
        EXPECT_EQ(std::ranges::count(Heard(), "a end"), 0) << made;
    }
}

TEST_F(BehaviourTest, AnErrorInATapIsLogged)
{
    QStringList logged;
    const auto listening = Log::Listen([&](const Log::Line& line) { logged << line.text; });
    auto* one = Make("Teller {}");
    QMouseEvent press(QEvent::MouseButtonPress, {}, {}, Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
    QCoreApplication::sendEvent(one, &press);
    one->DestroyNow();

    Button button;
    const auto broken = button.Clicked.Subscribe([] { throw std::runtime_error("a broken click"); });
    // Subscribed after the broken one, to show that its error doesn't keep the click from others.
    const auto sound = button.Clicked.Subscribe([] { heard.push_back("clicked"); });
    Heard();
    button.Click();
    EXPECT_THAT(Heard(), ElementsAre("clicked"));
    EXPECT_THAT(logged, ElementsAre(QString("[Code::Teller] a broken press"), QString("[Button] a broken click")));
}

TEST_F(BehaviourTest, WhatAnObjectWasGivenStaysAsLongAsTheObject)
{
    auto* one = Make("Teller {}");
    // Gives up the fixture's own hold on the container and only watches it. From here on it lives
    // through the object alone.
    const std::weak_ptr given = std::exchange(level, nullptr);
    EXPECT_FALSE(given.expired());
    Heard();
    one->DestroyNow();
    EXPECT_THAT(Heard(), ElementsAre(" end"));
    EXPECT_TRUE(given.expired());
}

TEST_F(BehaviourTest, AReferenceByInterfaceReadsAsAbsentToo)
{
    auto* one = Make("Teller {}");
    // QQmlParserStatus isn't a QObject, so the reference has to notice the end of the object
    // behind the interface.
    Code::Ref<QQmlParserStatus> ref = one;
    EXPECT_TRUE(ref);
    delete one;
    EXPECT_FALSE(ref);
}

// Tells of the scene's beginning and end, and shows that a scene's service is given what the outer
// container holds.
struct Bootstrapper : IInitializable, IDisposable
{
    void Construct(const std::string& gift) { heard.push_back("given " + gift); }
    void Initialize() override { heard.push_back("scene starts"); }
    void Dispose() override { heard.push_back("scene ends"); }
};

TEST_F(BehaviourTest, AScenesServicesLiveAsLongAsTheScene)
{
    Scenes scenes;
    level->Inject(scenes);
    // Nobody asks for this service, so Eager has to create it along with the scene.
    scenes.Add("Scenes/LoginScene", [](Container& scene) { scene.Bind<Bootstrapper>().Eager(); });
    scenes.Add("Scenes/MainMenuScene", [](Container&) {});
    // The scene is found without its folder too.
    auto first = scenes.Load("LoginScene");
    loop.Step();
    EXPECT_TRUE(first.IsDone());
    auto second = scenes.Load("Scenes/MainMenuScene");
    // Asking for the next scene doesn't end the present one; that waits for the step.
    EXPECT_THAT(Heard(), ElementsAre("given gift", "scene starts"));
    const auto old = scenes.Current()->weak_from_this();
    // Whoever waits for the new scene must find the old one's container already gone.
    second.WhenDone([&old] { EXPECT_TRUE(old.expired()); });
    loop.Step();
    EXPECT_TRUE(second.IsDone());
    EXPECT_THAT(Heard(), ElementsAre("scene ends"));
    EXPECT_THROW(scenes.Load("Scenes/Nowhere").Result(), std::runtime_error);
}

} // namespace

#include "BehaviourTest.moc"
