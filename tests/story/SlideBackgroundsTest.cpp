/*
 * Plays chapters of a story in the running game and checks which pictures the Stage ends up with
 * behind a slide: when one change overtakes another, when a reader leaves and comes back, and when
 * the memory budget is used up. The steps go in as scripts through Play, and the result is read
 * from the sprites of the Stage's background. The tests that need other slide records change them
 * in content of their own, which has to be finished before BeginAnew starts the game on it. The
 * environment variable that points there is set for that one call and cleared straight after.
 */
#include "story/screen/SlideBackgrounds.h"

#include "platform/ContentBudget.h"
#include "story/gameplay/OpenStory.h"
#include "story/stage/Stage.h"
#include "tests/builder/BuilderFixture.h"
#include "tests/support/FindItem.h"
#include "tests/support/GameTest.h"

namespace Code {

struct SlideBackgroundsTest : GameTest
{
    // Gives a copy of a slide of the open story. Slides that aren't built are null in the list and
    // count as id 0, so the id has to be that of a built slide: the search result is dereferenced
    // as it is.
    std::shared_ptr<SlideModel> Slide(int id)
    {
        const auto& slides = *Get<OpenStory>().slides;
        const auto found = std::ranges::find(slides, id, [](const auto& slide) { return slide ? slide->id : 0; });
        return std::make_shared<SlideModel>(**found);
    }
};

// A reader jumps from the ballroom to the street, and on at once: back, or along the street. The street's picture is
// composed of several, which takes some frames.
TEST_F(SlideBackgroundsTest, AChangeThatIsOvertakenInAnyFrameLeavesNoWrongPicture)
{
    ASSERT_TRUE(Play("enter\ntap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 3"));
    auto& backgrounds = Get<Scenes>().Current()->Get<SlideBackgrounds>();
    auto& stage = *FindItem<Stage>(*game->Running().Window().contentItem());
    const auto street = Slide(101001), ballroom = Slide(101012);
    const auto shown = [&] { return stage.Background().GetSprite().Sprites().front().Path; };

    for (const auto& next : {ballroom, street}) {
        const auto wanted = backgrounds.GetBackgroundLayerImagePath(*next);
        bool isOvertaken = true;
        // Each round lets the change run one frame longer than the last, until it gets done in
        // time. A change of three frames is overtaken after 0, 1 and 2 frames, and the round with
        // 3 lets it finish and checks that case too.
        for (int frames = 0; isOvertaken; ++frames) {
            // Every round sets out from the ballroom fully shown, so nothing of the round before
            // counts.
            Wait(backgrounds.Show(stage, ballroom, {}));
            std::stop_source stop;
            const auto change = backgrounds.Show(stage, street, stop.get_token());
            for (int frame = 0; frame < frames; ++frame) {
                Settle(game->Server());
                loop.Step();
            }
            // Asked before the stop, because a change that ends by being stopped would otherwise
            // pass for one that finished by itself and end the loop too early.
            isOvertaken = !change.IsDone();
            stop.request_stop();
            Wait(backgrounds.Show(stage, next, {}));
            Wait(DelayRealtime(1s)); // for whatever was still on its way
            EXPECT_EQ(shown(), wanted) << "after " << frames << " frames";
        }
    }
}

TEST_F(SlideBackgroundsTest, WhoComesBackToASlideWithoutOneSeesTheBackgroundThatWasLeftThere)
{
    const OwnContent content;
    content.Change("Slides/101", [](Json::Value& slide) {
        // Slides 101002 to 101005 lose their background, while 101001 keeps its own: that is the
        // one to be seen on all of them.
        if (const int id = slide["id"].Int(); id > 101001 && id < 101006)
            slide.Set("background", "").Set("background_node", Json::Value::Array());
    });
    qputenv("LAMPLIGHT_CONTENT", content.Path().toUtf8());
    BeginAnew();
    qunsetenv("LAMPLIGHT_CONTENT");
    const QString open = "tap Фонарщица\ntap play\n", leave = "wait 3\nrestart\nmenu\n";
    // The path alone would not do: a sprite can carry its path while its image is still null, so
    // both are checked.
    const auto isThere = [this] {
        const auto sprites = FindItem<Stage>(*game->Running().Window().contentItem())->Background().GetSprite();
        return sprites.Sprites().front().Path == Slide(101001)->backgroundPath &&
               !sprites.Sprites().front().Image.isNull();
    };
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\n" + open + "tap beginChapter\nsee phrase\nwait 2\ntap story\nwait 2\n" +
                     leave + open + "see phrase"));
    EXPECT_EQ(Get<OpenStory>().CurrentSlideId, 101002);
    EXPECT_TRUE(isThere());
    // A jump to 101004 skips the slides between. They have no background either, so the picture
    // has to be found as far back as 101001.
    ASSERT_TRUE(Play("slide 101004\nsee phrase\n" + leave + open + "see phrase"));
    EXPECT_EQ(Get<OpenStory>().CurrentSlideId, 101004) << "this device doesn't know how they came there";
    EXPECT_TRUE(isThere());
}

// A layer that begins while the place stays the same is seen only in the next place.
TEST_F(SlideBackgroundsTest, WhoComesBackSeesTheLayersThatTheyLeft)
{
    const OwnContent content;
    content.Change("Slides/101", [](Json::Value& slide) {
        // Only the second slide gets the extra layer, and the reader leaves the story right there.
        if (slide["id"].Int() == 101002)
            slide.Set("background_node", Json::Read<Json::Value>(QByteArray(R"([{"type": 1, "order": 9, "nodes":
                [{"type": 3, "z": 9, "layer_type": 1, "part_type": 1, "image": "/img/bg/ballroom.webp"}]}])"))
                                             .value());
    });
    qputenv("LAMPLIGHT_CONTENT", content.Path().toUtf8());
    BeginAnew();
    qunsetenv("LAMPLIGHT_CONTENT");
    // Also checks, on each call, that the reader is on 101002, so that both lists come from the
    // same slide. The paths keep the order of the sprites, which makes the comparison cover the
    // order of the layers as well.
    const auto layers = [this] {
        EXPECT_EQ(Get<OpenStory>().CurrentSlideId, 101002);
        const auto picture = FindItem<Stage>(*game->Running().Window().contentItem())->Background().GetSprite();
        std::vector<QString> paths;
        for (const auto& sprite : picture.Sprites())
            paths.push_back(sprite.Path);
        return paths;
    };
    const QString open = "tap Фонарщица\ntap play\n";
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\n" + open + "tap beginChapter\nsee phrase\nwait 2\ntap story\nwait 3"));
    const auto before = layers();
    ASSERT_TRUE(Play("restart\nmenu\n" + open + "see phrase\nwait 1"));
    EXPECT_EQ(layers(), before);
}

TEST_F(SlideBackgroundsTest, FarTooManyLayersWithoutRoomKeepNoLineWaiting)
{
    const OwnContent content;
    content.Change("Slides/101", [](Json::Value& slide) {
        if (slide["id"].Int() != 101033)
            return;
        QStringList groups;
        // Every fifth layer moves: 30 animations among 120 still pictures. Both markers %1 take
        // the number and both %2 the type, so layer 10 gets order 10, z 10 and type 2.
        for (int i = 0; i < 150; ++i) {
            const bool isMoving = i % 5 == 0;
            groups << QString(R"({"type": 1, "order": %1, "nodes": [{"type": 3, "z": %1, "layer_type": %2,
                "part_type": %2, "image": "%3"}]})")
                          .arg(i)
                          .arg(isMoving ? 2 : 1)
                          .arg(isMoving ? "/animations/lantern.zip" : "/img/bg/ballroom.webp");
        }
        slide.Set("background_node", Json::Read<Json::Value>(('[' + groups.join(',') + ']').toUtf8()).value());
    });
    qputenv("LAMPLIGHT_CONTENT", content.Path().toUtf8());
    BeginAnew();
    qunsetenv("LAMPLIGHT_CONTENT");
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 5"));
    // Takes exactly what is left of the budget and holds it to the end of the test. It comes after
    // the first slide has settled, so that only the slide with the many layers has to do without
    // room.
    const auto all = ContentBudget::Memory.Take(ContentBudget::Memory.Left());
    const auto start = loop.RealTime();
    ASSERT_TRUE(Play("slide 101033\nwait 0.5\nsee phrase"));
    // The jump includes half a second of plain waiting; the rest is for the line to appear
    // although the layers find no room.
    EXPECT_LT(loop.RealTime() - start, 10s);
}

} // namespace Code
