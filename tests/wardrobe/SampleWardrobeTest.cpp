/*
 * Walks through the slides of the sample story's first record of chapters and looks for those in
 * enabled chapters that ask for clothes. For each one it dresses the person in every piece of
 * their stock in turn, opens the slide's wardrobe again and expects to find that piece among those
 * offered. The fixture starts the game's phone scene first, since the wardrobe and its services
 * are taken from there.
 */
#include "tests/wardrobe/WardrobeWorld.h"

#include "story/model/SlideModel.h"
#include "wardrobe/items/WardrobeItemsService.h"

using namespace Code;
using namespace testing;

namespace {

struct SampleWardrobeTest : Test, WardrobeWorld
{
    SampleWardrobeTest()
    {
        Play(phone);
        Wait(Enter(*phone.run));
    }
    bool IsOffered(int id)
    {
        auto& panel = *Wardrobe().CurrentWardrobePanel();
        // Starts at the piece shown now and takes at most Count steps, so the search ends even
        // when the piece isn't there.
        for (int i = panel.Piece().Count; i > 0; --i) {
            if (panel.Piece().Model->Id == id)
                return true;
            panel.GoToNextItem();
        }
        return false;
    }
    // What they would have to take off there, of all that they can have on.
    std::vector<int> FindTakenOff(const Shared<SlideModel>& slide)
    {
        const int person = slide->characterWardrobe ? slide->characterWardrobe->id : Vera;
        std::vector<int> lost;
        if (!Wait(Wardrobe().OpenWardrobeChoice(slide)))
            return lost;
        // The tab exists only while a wardrobe is open, hence the first opening above.
        const WardrobeItemsService clothes(*Wardrobe().CurrentTab(), scene->Get<WardrobeSources>());
        for (const auto& piece : clothes.FindStock(*Person(person)).Items) {
            // Vera's clothes are saved under person 0, everybody else's under their own id.
            clothes.Kind().Store(
                scene->Get<ISlotsService>(), story.Slot(), person == Vera ? 0 : person, {piece->Id, {}});
            if (Wait(Wardrobe().OpenWardrobeChoice(slide)) && !IsOffered(piece->Id))
                lost.push_back(piece->Id);
        }
        return lost;
    }
};

} // namespace

TEST_F(SampleWardrobeTest, WhereTheStoryAsksForClothesOneCanKeepOnWhatOneWears)
{
    int asking = 0;
    for (const auto& chapter : ReadRecords<ChapterDto>("Chapters/1"))
        for (const auto& dto : ReadRecords<SlideDto>(qPrintable(QString("Slides/%1").arg(chapter.id))))
            if (const auto slide = std::make_shared<SlideModel>(dto); chapter.enabled && slide->AsksForClothes()) {
                ++asking;
                EXPECT_THAT(FindTakenOff(slide), IsEmpty()) << "slide " << dto.id;
            }
    // Without a single asking slide the loop would pass while checking nothing.
    EXPECT_GT(asking, 0);
}
