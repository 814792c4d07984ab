/*
 * Wanders through the running game by tapping buttons chosen at random, and fails when a seed
 * reaches a state where nothing can be tapped for a minute. Before each tap the window's item tree
 * is searched for buttons that a finger could really reach. The generator and the diary are set
 * afresh for each seed, so a failure prints only the steps of the wanderer that got stuck.
 */
#include "platform/Button.h"
#include "platform/CanvasGroup.h"
#include "tests/support/GameTest.h"

#include <QtQuick/private/qquickitem_p.h>

#include <random>

using namespace testing;

namespace Code {

// Somebody who taps whatever there is, by chance, but the same for each seed.
struct WandererTest : GameTest
{
    ~WandererTest() override
    {
        if (HasFailure())
            std::cerr << diary.str();
    }

    static bool CanBeTapped(const QQuickItem& item, const QQuickWindow& window)
    {
        // A parent that is faded, disabled or culled puts the item out of reach as well, whatever
        // the item itself says.
        for (auto* one = &item; one; one = one->parentItem())
            if (one->opacity() < 0.05 || !one->isEnabled() || QQuickItemPrivate::get(one)->culled)
                return false;
        const auto middle = item.mapRectToScene(item.boundingRect()).center();
        const auto hit = ItemsAt(*window.contentItem(), middle);
        // Items that accept no mouse button are passed over. The first one that does must be the
        // item or something inside it, or else another item would take the tap.
        const auto taker =
            std::ranges::find_if(hit, [](auto* one) { return one->acceptedMouseButtons() != Qt::NoButton; });
        return QRectF({}, window.size()).contains(middle) && taker != hit.end() &&
               (*taker == &item || item.isAncestorOf(*taker));
    }
    void Collect(QQuickItem& within, std::vector<Button*>& found)
    {
        if (!within.isVisible())
            return;
        // One leads into a story, the other leaves a game that has to be started anew.
        const QStringList shunned{"play", "clearCache"};
        if (auto* button = dynamic_cast<Button*>(&within); button && button->IsInteractable() &&
                                                           !shunned.contains(button->objectName()) &&
                                                           CanBeTapped(*button, game->Running().Window()))
            found.push_back(button);
        for (auto* child : within.childItems())
            Collect(*child, found);
    }
    // False when for a minute nothing can be tapped.
    bool Tap()
    {
        std::vector<Button*> buttons;
        for (const auto end = loop.RealTime() + 1min;;) {
            // The list is still empty whenever the loop comes round, so it needs no clearing.
            Collect(*game->Running().Window().contentItem(), buttons);
            if (!buttons.empty())
                break;
            if (loop.RealTime() > end)
                return false;
            Play("wait 0.5");
        }
        auto& button = *buttons[chance() % buttons.size()];
        diary << loop.RealTime().count() << ": " << button.objectName().toStdString() << " \""
              << button.property("text").toString().toStdString() << "\"\n";
        button.Click();
        Play(chance() % 4 ? "wait 0.5" : "wait 2");
        return true;
    }

    std::mt19937 chance;
    std::ostringstream diary;
};

// WANDERER=1000 WANDERERS=50 play others.
TEST_F(WandererTest, EveryTapLeadsOn)
{
    // An unset variable reads as 0, which gives the single seed 0; with the values above the seeds
    // run from 1000 to 1049.
    const int first = qEnvironmentVariableIntValue("WANDERER"),
              many = std::max(1, qEnvironmentVariableIntValue("WANDERERS"));
    for (int seed = first; seed < first + many && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        chance.seed(seed);
        diary.str("");
        BeginAnew();
        ASSERT_TRUE(Play(ComeIn));
        for (int i = 0; i < 40; ++i)
            ASSERT_TRUE(Tap());
    }
}

} // namespace Code
