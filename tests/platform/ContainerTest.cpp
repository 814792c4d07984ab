/*
 * Checks how a Container makes services, links them through their Construct methods, starts them
 * and ends them. The small types at the top each stand for one need: a ring of two, an optional
 * pointer, and arguments mixed with services. What happens is written to the shared list told, so
 * tests can compare the order of events. Containers can be nested, and the last test follows
 * coroutines that still wait when their container goes.
 */
#include "platform/Container.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

// Shared by all tests; the fixture's constructor empties it, so each starts with none of the
// others' entries.
std::vector<std::string> told;

struct IFirst
{
    virtual ~IFirst() = default;
    virtual std::string Name() const = 0;
};
struct Second;

struct First : IFirst, IInitializable, IDisposable
{
    // First wants Second and Second wants IFirst. Such a ring can only be linked because the
    // objects exist before Construct is called on them.
    void Construct(Second& second) { _second = &second; }
    void Initialize() override { told.push_back("first starts"); }
    void Dispose() override { told.push_back("first ends"); }
    std::string Name() const override { return _second ? "first" : "not linked"; }
    Second* _second = nullptr;
};
struct Second : IInitializable, IDisposable
{
    // A reference has to be bound. A pointer may be missing: the container passes itself, and null
    // for the vector, which nobody has bound.
    void Construct(IFirst& first, Container* container, std::vector<int>* missing)
    {
        _first = &first;
        EXPECT_TRUE(container);
        EXPECT_FALSE(missing);
    }
    void Initialize() override { told.push_back("second starts with " + _first->Name()); }
    void Dispose() override { told.push_back("second ends"); }
    IFirst* _first = nullptr;
};
struct Card
{
    void Construct(bool small, IFirst& first, const std::string& title)
    {
        text = title + first.Name() + (small ? "!" : "?");
    }
    std::string text;
};

struct Order
{
    void Construct(int first, const std::string& name, IFirst& shop, int second, bool isPaid, double weight)
    {
        text = name + std::to_string(first - second) + shop.Name() + (isPaid ? "+" : "-") + std::to_string(int(weight));
    }
    std::string text;
};

struct ContainerTest : Test
{
    ContainerTest() { told.clear(); }
    std::shared_ptr<Container> app = Container::Create();
};

TEST_F(ContainerTest, ServicesInARingAreLinkedThenInitialisedAndEndInReverse)
{
    struct Idle
    {
        Idle() { told.push_back("made"); }
    };
    app->Bind<Idle>();
    // Start makes this one because it is eager, and Second because First needs it. Second is
    // initialised first, being what First depends on, but it already sees a linked First. Dispose
    // goes the other way round.
    app->Bind<First>().As<IFirst>().Eager();
    app->Bind<Second>();
    app->Start();
    EXPECT_EQ(static_cast<First&>(app->Get<IFirst>())._second, &app->Get<Second>());
    // Taken before Dispose, to see that whoever holds it is told of the end.
    const auto life = app->Life();
    app->Dispose();
    EXPECT_TRUE(life.stop_requested());
    EXPECT_THAT(told, ElementsAre("second starts with first", "first starts", "first ends", "second ends"))
        << "and what nobody asked for was never made";
}

TEST_F(ContainerTest, TheNearestBindingWinsAndExtraArgumentsComeBeforeBindings)
{
    struct Other : IFirst
    {
        std::string Name() const override { return "other"; }
    };
    app->Bind<First>().As<IFirst>();
    app->Bind<Second>();
    auto scene = Container::Create(app);
    scene->Bind<Other>().As<IFirst>();
    // Second is bound in the application, so its IFirst comes from there too, although it is asked
    // for through a scene that binds another.
    EXPECT_EQ(scene->Get<Second>()._first, &app->Get<IFirst>()) << "nothing of the application depends on a scene";
    EXPECT_EQ(scene->All<IFirst>().size(), 1u);
    EXPECT_EQ(scene->Make<Card>(true, std::string("the "))->text, "the other!");
    EXPECT_EQ(app->Make<Card>(false, std::string("the "))->text, "the first?");
    // The two ints go in as 7 and 3 and give 4, the string is n, the bool gives a plus, and 2.5 is
    // cut to 2. IFirst isn't among the arguments and comes from the scene.
    EXPECT_EQ(scene->Make<Order>(7, 2.5, true, 3, std::string("n"))->text, "n4other+2") << "by type, equals in order";
}

TEST_F(ContainerTest, NothingBoundIsNamed)
{
    EXPECT_THAT([&] { app->Get<IFirst>(); }, ThrowsMessage<std::logic_error>(HasSubstr("IFirst")));
    app->Bind<Second>();
    // The message names both what is missing and who wanted it.
    EXPECT_THAT([&] { app->Get<Second>(); },
        ThrowsMessage<std::logic_error>(AllOf(HasSubstr("IFirst"), HasSubstr("Second needs"))));
    app->Bind<First>().As<IFirst>(); // and the failed one can be made once the missing binding is there
    EXPECT_EQ(app->Get<Second>()._first, &app->Get<IFirst>());
}

// A screen keeps the services of its scene in memory for a while; what comes afterwards finds nobody.
TEST_F(ContainerTest, WhatItsServicesWaitForIsCalledOffBeforeTheyGo)
{
    struct Loader
    {
        Task<> Load(Task<> picture, std::string name)
        {
            try {
                co_await picture;
                told.push_back(name + " came");
            } catch (const Cancelled&) {
                // Reads a member after the wait, so it only works if the loader still lives when
                // the wait is called off.
                told.push_back(name + " ends while " + text);
            }
        }
        std::string text = "it is there";
    };
    struct Name
    {
        std::string name;
    };
    // Loader is the second base, so in the usual layouts its address isn't that of the whole
    // object. Its waiting work has to be found all the same.
    struct Tall : Name, Loader
    {
    };
    TaskSource<> picture;
    app->Bind<Tall>();
    auto& loader = app->Get<Tall>();
    const auto first = loader.Load(picture.GetTask(), "first"), second = loader.Load(picture.GetTask(), "second");
    app->Dispose();
    EXPECT_FALSE(first.IsDone()) << "a scene's work goes on until its memory goes";
    told.clear();
    // Letting go of the container ends both waits, the later one first, while the service still
    // exists. Finishing the picture afterwards must add nothing to the list.
    app.reset();
    picture.Finish();
    EXPECT_THAT(told, ElementsAre("second ends while it is there", "first ends while it is there"));
}

} // namespace
