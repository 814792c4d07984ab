/*
 * Clicks through the running game's real window and compares what is drawn (figure, name and
 * price) with what the wardrobe and the sprites storage hold. Each test first plays a script up to
 * the open wardrobe, then taps items found by their object names and steps the loop or plays more
 * script while pictures load. Figures are compared as whole images, so a different look counts
 * only once it is really drawn.
 */
#include "characters/CharacterModel.h"
#include "characters/actors/ActorBuilder.h"
#include "characters/actors/ActorLooks.h"
#include "characters/actors/ActorSpritesStorage.h"
#include "platform/Scenes.h"
#include "platform/StopAfter.h"
#include "tests/support/AllocatedBytes.h"
#include "tests/support/FindItem.h"
#include "tests/support/GameTest.h"
#include "wardrobe/panels/WardrobeController.h"

#include <QTest>

#include <random>

using namespace Code;

namespace {

const QString OpenWardrobe = R"(
tap Все истории
tap Фонарщица
tap play
tap beginChapter
see phrase
slide 101061 # Lev is met
see phrase
wait 2
tap topPanel
tap menu
tap Гардероб
see wear
wait 2
)";

struct WardrobeTapsTest : GameTest
{
    // Searches depth first and returns the first match. Hidden children are skipped with
    // everything below them, so a hit can be tapped; null starts at the window's content.
    QQuickItem* Find(const QString& name, QQuickItem* within = nullptr)
    {
        if (!within)
            within = game->Running().Window().contentItem();
        if (within->objectName() == name)
            return within;
        for (auto* child : within->childItems())
            if (auto* found = child->isVisible() ? Find(name, child) : nullptr)
                return found;
        return nullptr;
    }
    // Counts the item itself and everything below it, hidden items too, so leftovers that nobody
    // sees still show up.
    static int CountItems(const QQuickItem& within)
    {
        int count = 1;
        for (const auto* child : within.childItems())
            count += CountItems(*child);
        return count;
    }
    // A name that isn't on the screen is passed over, which lets random taps name tabs the current
    // person may not have.
    void Tap(const QString& name)
    {
        if (const auto* item = Find(name)) {
            const auto middle = item->mapToScene(item->boundingRect().center()).toPoint();
            QTest::mouseClick(&game->Running().Window(), Qt::LeftButton, {}, middle);
        }
    }
    QImage Figure() { return Find("figure")->property("image").value<QImage>(); }
    void TapAround(int times)
    {
        static const QStringList places{"nextItem", "nextItem", "previousItem", "tab0", "tab1", "tab2", "tab3", "tab4",
            "head0", "head1", "handle", "filter", "nextSelector"};
        for (int tap = 0; tap < times; ++tap) {
            Tap(places[random() % places.size()]);
            // Zero to three frames pass between taps, so many taps fall in the middle of a change.
            for (auto frames = random() % 4; frames > 0; --frames)
                loop.Step();
        }
        Play("wait 10");
    }

    // The fixed seed gives the same taps on every run.
    std::mt19937 random{18};
};

} // namespace

// Faster than any picture loads.
TEST_F(WardrobeTapsTest, FigureNameAndPriceAgreeInTheEnd)
{
    ASSERT_TRUE(Play(ComeIn + OpenWardrobe));
    auto& scene = *Get<Scenes>().Current();
    auto& wardrobe = scene.Get<WardrobeController>();
    // Some taps come before the baseline, so that what is created at first use isn't counted as
    // growth.
    TapAround(10);
    const int items = CountItems(*game->Running().Window().contentItem());
    const size_t allocated = AllocatedBytes();

    for (int round = 0; round < 5; ++round) {
        TapAround(100);
        ASSERT_TRUE(wardrobe.IsOpen());
        const auto piece = wardrobe.CurrentWardrobePanel()->Piece();
        EXPECT_EQ(Find("itemName")->property("text").toString(), piece.Name);
        // A price of 0 is shown as empty text, not as "0".
        EXPECT_EQ(Find("wear")->property("price").toString(), piece.Price > 0 ? QString::number(piece.Price) : "");
        const auto look = scene.Get<ActorLooks>().GetLook(wardrobe.Character()->Id, wardrobe, nullptr);
        EXPECT_EQ(Figure(), Wait(scene.Get<ActorSpritesStorage>().GetPerson(look)).Picture);
    }
    EXPECT_NEAR(CountItems(*game->Running().Window().contentItem()), items, 40); // another person's tabs
    EXPECT_LT(AllocatedBytes(), allocated + 12'000'000);                         // two people's pictures
}

TEST_F(WardrobeTapsTest, WhoTriesOnWhatIsLateKeepsOnWhatTheyWore)
{
    // The fault is set before the game reaches the wardrobe and lasts until EndFaults below.
    ASSERT_TRUE(Play(
        "server fault vera/costume_3 silence times 0\n" + ComeIn + OpenWardrobe + "tap Наряд\ntap nextItem\nwait 1"));
    const auto before = Figure();
    ASSERT_TRUE(Play("tap nextItem\nsee Алый плащ обхода\nwait 5"));
    // The new piece's name is already shown, while the figure stays as it was for want of the
    // picture.
    EXPECT_EQ(Figure(), before);
    const auto* stage = FindItem<ActorBuilder>(*game->Running().Window().contentItem());
    const auto isWaiting = [stage] { return stage->property("isWaiting").toBool(); };
    EXPECT_TRUE(isWaiting());
    game->Server().EndFaults();
    Wait(WaitUntil([&] { return !isWaiting(); }, StopAfter(3min)));
    EXPECT_NE(Figure(), before);
}

// Within three frames, while no worker brings anything.
TEST_F(WardrobeTapsTest, AnArrowShowsTheNextPieceAtOnce)
{
    ASSERT_TRUE(Play(ComeIn + OpenWardrobe));
    for (const QString arrow : {"nextItem", "nextItem", "previousItem"}) {
        const auto before = Figure();
        Tap(arrow);
        for (int frame = 0; frame < 3; ++frame)
            loop.Step();
        EXPECT_NE(Figure(), before) << arrow.toStdString();
        Play("wait 1");
    }
}
