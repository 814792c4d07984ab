/*
 * Checks the order in which posters are shown and the scroller that moves through them by finger
 * or by itself. The scroller tests feed it from a small data source that notes what is loaded and
 * chosen, send drags straight to its drag area, step the time, and compare the posters in view
 * from left to right.
 */
#include "menu/posters/PosterModel.h"
#include "menu/posters/PosterScroller.h"
#include "tests/ui/ScreenFixture.h"

using namespace testing;

namespace Code {

TEST(PostersTest, FixedOnesKeepTheirPlacesTheOthersShareTheRest)
{
    // Places count from 1, so the poster with Order 2 belongs at index 1. The second claim to that
    // place and the claim to place 9 of 4 join the free ones, and the poster that isn't enabled is
    // left out.
    const Posters posters{
        {.Id = 1, .Order = 2, .Enabled = true, .Fixed = true},
        {.Id = 2, .Order = 2, .Enabled = true, .Fixed = true}, // comes too late
        {.Id = 3, .Order = 9, .Enabled = true, .Fixed = true}, // there is no such place
        {.Id = 4, .Enabled = true},
        {.Id = 5, .Order = 1, .Fixed = true},
    };
    std::set<std::vector<int>> orders;
    for (unsigned seed = 0; seed < 50; ++seed) {
        std::vector<int> ids;
        for (const auto& poster : ApplyDisplayOrder(posters, seed))
            ids.push_back(poster.Id);
        EXPECT_THAT(ids, UnorderedElementsAre(1, 2, 3, 4));
        EXPECT_EQ(ids[1], 1);
        orders.insert(ids);
    }
    // Three posters share three places, which gives 3 * 2 * 1 = 6 orders. Fifty seeds have to
    // bring up all of them.
    EXPECT_EQ(orders.size(), 6u);
    EXPECT_TRUE(ApplyDisplayOrder({}, 1).empty());
}

struct PosterScrollerTest : ScreenFixture
{
    struct : IPosterScrollerDataSource
    {
        int count = 3;
        std::vector<int> chosen, loaded;
        int Count() const override { return count; }
        // The view is named after its poster, which is how Shown() can tell them apart.
        void Populate(int dataIndex, PosterView& view) override
        {
            view.setObjectName(QString::number(dataIndex));
            loaded.push_back(dataIndex);
        }
        void PopulateInfo(int dataIndex, ChapterInfoView& view) override
        {
            view.SetInfo({}, QString::number(dataIndex));
        }
        void HandleSelection(int dataIndex) override { chosen.push_back(dataIndex); }
    } posters;
    PosterScroller* scroller = nullptr;
    DragArea* area = nullptr;

    void Open(double width = 1080)
    {
        scroller = dynamic_cast<PosterScroller*>(&Make("PosterScroller {}"));
        scroller->setWidth(width);
        area = scroller->property("_dragArea").value<DragArea*>();
        scroller->Initialize(posters);
    }
    // What is seen from left to right: which poster, and how far its middle is from the window's, in posters.
    std::string Shown()
    {
        // The map sorts by position. Posters are 960 apart, and one counts as seen when its nearer
        // edge lies within half the window. At a width of 1080 the neighbour's edge is at 480,
        // under 540, and the next one's is at 1440: three are seen. At 3413 the limit is 1706.5,
        // so five are.
        std::map<double, QString> shown;
        for (auto* view : scroller->property("views").value<QList<QObject*>>())
            shown[view->property("x").toDouble() / 960] = view->objectName();
        QStringList all;
        for (const auto& [x, poster] : shown)
            if ((std::abs(x) - 0.5) * 960 < scroller->width() / 2)
                all << poster;
        return all.join(' ').toStdString();
    }
    void Swipe(double way, double speed)
    {
        area->Began(Drag{});
        area->Moved(Drag{.at = {way, 0}, .by = {way, 0}});
        area->Ended(Drag{.at = {way, 0}, .speed = {speed, 0}});
        // Lets the movement come to rest before anything is compared.
        StepFor(2s);
    }
};

TEST_F(PosterScrollerTest, AFingerDecidesWhichPosterIsNext)
{
    Open();
    EXPECT_EQ(Shown(), "2 0 1");
    struct Case
    {
        double way, speed;
        const char* shown;
    };
    // Each case starts from the posters that the last one left, and the middle one is current. A
    // way of 60 is enough without speed and one of 40 isn't, while a speed of 400 decides even
    // after a way of 30. No swipe goes further than one poster.
    const Case cases[] = {
        {-60, 0, "0 1 2"},     // slow, but far enough
        {-40, 0, "0 1 2"},     // neither: back
        {-30, -400, "1 2 0"},  // a flick, past the end
        {30, 400, "0 1 2"},    // and back
        {60, -400, "1 2 0"},   // the last movement counts
        {-60, 400, "2 0 1"},   // but not against a way to the left
        {-900, -400, "0 1 2"}, // however far
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(Message() << one.way << ' ' << one.speed);
        Swipe(one.way, one.speed);
        EXPECT_EQ(Shown(), one.shown);
    }
}

TEST_F(PosterScrollerTest, GoesOnByItselfUnlessAPageIsOpen)
{
    Open();
    StepFor(6.9s);
    EXPECT_EQ(Shown(), "2 0 1");
    // The change falls between 6.9 s and 8.9 s after the opening.
    StepFor(2s);
    EXPECT_EQ(Shown(), "0 1 2");

    scroller->SetScrollAndInteractivity(false);
    scroller->choose();
    StepFor(20s);
    EXPECT_EQ(Shown(), "0 1 2");
    EXPECT_THAT(posters.chosen, IsEmpty());

    scroller->SetScrollAndInteractivity(true);
    scroller->choose();
    // The middle poster is chosen, and once: the call made while the scroller was switched off is
    // not made up for.
    EXPECT_THAT(posters.chosen, ElementsAre(1));
    // The time before the next change starts anew when scrolling is allowed again; the 20 s before
    // don't count.
    StepFor(6.9s);
    EXPECT_EQ(Shown(), "0 1 2");
    StepFor(2s);
    EXPECT_EQ(Shown(), "1 2 0");
}

TEST_F(PosterScrollerTest, GoesOnAsLongAsItIsSeen)
{
    Open();
    for (const char* next : {"0 1 2", "1 2 0", "2 0 1", "0 1 2"}) {
        StepFor(7.5s);
        EXPECT_EQ(Shown(), next);
    }

    Swipe(-60, 0);
    EXPECT_EQ(Shown(), "1 2 0");
    // The popup lies above the scroller in the same parent, covers the window and takes clicks.
    // While it is visible the posters must stand still, and hiding it is enough to set them going.
    QQuickItem whole, popup(&whole);
    scroller->setParentItem(&whole);
    popup.setZ(1);
    popup.setSize({1080, 1920});
    popup.setAcceptedMouseButtons(Qt::LeftButton);
    StepFor(20s);
    EXPECT_EQ(Shown(), "1 2 0");
    popup.setVisible(false);
    StepFor(8s);
    EXPECT_EQ(Shown(), "2 0 1");
}

TEST_F(PosterScrollerTest, CoversEveryWindow)
{
    Open(3413);
    EXPECT_EQ(Shown(), "1 2 0 1 2");
    Swipe(-60, 0);
    EXPECT_EQ(Shown(), "2 0 1 2 0");
    posters.loaded.clear();
    scroller->setWidth(1080);
    EXPECT_EQ(Shown(), "0 1 2");
    EXPECT_THAT(posters.loaded, IsEmpty()) << "they were there";
    scroller->setWidth(3413);
    EXPECT_EQ(Shown(), "2 0 1 2 0");
    // Only two more posters come into view, but one beyond the edge on either side is loaded with
    // them.
    EXPECT_THAT(posters.loaded, SizeIs(4)) << "two on each side";
    scroller->setWidth(1080);

    // A single poster fills every place, and neither a swipe nor the time makes another one
    // current.
    posters.count = 1;
    scroller->Initialize(posters);
    Swipe(-400, -1000);
    EXPECT_EQ(Shown(), "0 0 0");
    StepFor(20s);
    EXPECT_EQ(scroller->property("current").toInt(), 0);
}

} // namespace Code
