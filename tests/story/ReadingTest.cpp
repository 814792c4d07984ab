/*
 * Two long runs of the whole reading stack, without a window, against a game server that the
 * fixture owns. Open builds a new StoryReading over the same preferences file, so what a test
 * finds after it has come back from the server or from disk. Step then makes one move at a time,
 * and Points takes a snapshot that can be compared across openings. Tasks go through Finish, which
 * waits with the server at hand.
 */
#include "devserver/GameServer.h"
#include "platform/Log.h"
#include "reader/StoryReading.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"
#include "tests/support/Await.h"
#include "wardrobe/panels/WardrobeController.h"

#include <QTemporaryDir>

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

// The game's real services against the local game server.
struct ReadingTest : Test
{
    FrameLoop loop;
    GameServer server;
    QTemporaryDir folder;
    std::optional<StoryReading> reading;

    // The folder is a member and so exists before this body runs. The path has to be set before
    // the first StoryReading is made.
    ReadingTest() { qputenv("XDG_DATA_HOME", folder.path().toUtf8()); }
    ~ReadingTest() override { Leave(); }

    template <class T>
    T Finish(const Task<T>& task)
    {
        return Await(task, server);
    }
    // Destroys the reading first, then lets ten seconds pass with the server still there, so that
    // work under way can end before the next Open.
    void Leave()
    {
        reading.reset();
        Finish(Delay(10s));
    }
    // As after a new start of the program, on the same device.
    void Open(int storyId)
    {
        Leave();
        reading.emplace(StoryReading::Options{.addresses = {server.Url(), {}, {}, {}, {server.ContentUrl()}},
            .preferences = folder.filePath("preferences.json")});
        Finish(reading->Enter());
        // An id that no story has, such as 0, opens nothing: the player has only entered.
        for (const auto& story : reading->GetStoriesWithChapters())
            if (story->id == storyId)
                ASSERT_TRUE(Finish(reading->Open(story)));
    }
    // The last choice each time. False at the end of the chapter.
    bool Step()
    {
        auto& chapter = reading->Chapter();
        const auto slide = chapter.Slide();
        if (slide.HasItemsChoices())
            return Finish(chapter.Choose(slide.items_choices.back())).Result == PaymentResult::Owned;
        // Tried from the last to the first: of three choices the third, then the second, then the
        // first, until one is Owned. If none is, the step goes on below.
        auto choices = chapter.GetChoices();
        for (; !choices.empty(); choices.pop_back())
            if (Finish(chapter.Choose(choices.back())).Result == PaymentResult::Owned)
                return true;
        if (Finish(reading->OpenWardrobe()))
            Finish(reading->Wardrobe().CurrentWardrobePanel()->Confirm());
        return Finish(chapter.GoOn());
    }
    std::map<int, int> Points()
    {
        std::map<int, int> points;
        const auto& relations = reading->Services().Get<IRelationController>();
        if (const auto* known = relations.GetAllCharactersRelations(reading->Story().currentChapterId))
            for (const auto& [character, relation] : *known)
                points[character] = relation.Points;
        return points;
    }
};

TEST_F(ReadingTest, GoesOnWhereItWasLeftAndCarriesThePointsOn)
{
    Open(2);
    for (int i = 0; i < 15; ++i)
        ASSERT_TRUE(Step());
    const int slide = reading->Chapter().Slide().id;
    const auto points = Points();
    // Two empty maps would be equal as well, and the comparison after reopening would prove
    // nothing.
    EXPECT_FALSE(points.empty());

    Open(2);
    EXPECT_EQ(reading->Chapter().Slide().id, slide);
    EXPECT_EQ(Points(), points);
    while (Step()) {
    }
    EXPECT_EQ(reading->Chapter().GetPassRate(), 100);
    const auto atTheEnd = Points();
    EXPECT_GT(atTheEnd.size(), points.size());

    ASSERT_TRUE(Finish(reading->OpenNext()));
    EXPECT_EQ(reading->Story().currentChapter->order, 2);
    EXPECT_EQ(Points(), atTheEnd);
    Open(2);
    EXPECT_EQ(reading->Story().currentChapter->order, 2);
    EXPECT_EQ(Points(), atTheEnd);

    Finish(reading->Chapter().SkipToEnd());
    ASSERT_TRUE(Finish(reading->OpenNext()));
    EXPECT_EQ(reading->Story().currentChapter->order, 3);
}

// What "server begun" gives is what the game itself would have saved.
TEST_F(ReadingTest, WhoHasReadForYearsGoesOnWithoutAComplaint)
{
    QStringList complaints;
    // The lambda writes to complaints by reference, so complaints is declared first and outlives
    // the listener.
    const auto listening = Log::Listen([&](const Log::Line& line) {
        if (line.level != LogLevel::Info)
            complaints << line.text;
    });
    std::set<std::pair<int, bool>> places; // chapters, and whether they were begun before
    for (const int saves : {6, 9, 12, 15}) {
        Open(0); // only comes in
        server.Control(QString("begun %1").arg(saves));
        for (const int story : {1, 2, 4}) {
            Open(story);
            const auto& chapter = reading->Chapter();
            // The last three digits tell the place: 2001 gives 1, not begun before, and 2014 gives
            // 14, begun.
            places.emplace(reading->Story().currentChapterId, chapter.Slide().id % 1000 > 1);
            EXPECT_FALSE(Points().empty()) << story;
            for (int i = 0; i < 12 && Step(); ++i) {
            }
        }
        // The reading keeps its preferences in the folder, so it has to be gone before the folder
        // is replaced.
        Leave();
        folder = QTemporaryDir(); // the next guest's
        qputenv("XDG_DATA_HOME", folder.path().toUtf8());
    }
    EXPECT_EQ(complaints.join('\n').toStdString(), "");
    // The set drops repeats, so of twelve openings at least six must differ in chapter or in being
    // begun.
    EXPECT_GT(places.size(), 5u);
}

} // namespace
