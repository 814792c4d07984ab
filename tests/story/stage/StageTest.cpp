/*
 * Puts a real stage on a test screen and checks what its background shows: which pictures are left
 * after many quick changes, how far it is zoomed, and where it stands. Pictures are set through
 * ConfigureLayers, whose task finishes only as the loop is stepped; slides go through Prepare and
 * then Show. Zoom and position are read back from the background itself, at once or after StepFor
 * has let a movement run.
 */
#include "story/stage/Stage.h"

#include "content/FileDelivery.h"
#include "core/CutsceneSettings.h"
#include "story/gameplay/OpenStory.h"
#include "story/screen/CutsceneVideo.h"
#include "tests/ui/ScreenFixture.h"

#include <random>

namespace Code {

namespace {

// The number becomes the path, by which a test recognises the picture later. At 80 high and 60
// wide it fills a screen 1920 high with a width of 60 * 24 = 1440.
BackgroundSprite Sprite(int number, int width = 60)
{
    QImage picture(width, 80, QImage::Format_RGBA8888_Premultiplied);
    picture.fill(QColor(10 * number, 0, 0));
    return {QString::number(number), picture};
}

SlideModel SlideWithZoom(int id, float strength, int x)
{
    SlideModel slide;
    slide.id = id;
    slide.BackgroundZoomState = 1;
    slide.BackgroundsZoomPoints = {{"", 1, strength, x, 0}};
    return slide;
}

} // namespace

struct StageTest : ScreenFixture
{
    // The base fixture is complete before this initializer runs, so Make can already be used here.
    Stage& stage = static_cast<Stage&>(Make("Stage { width: 1080; height: 1920 }"));

    void ShowPicture(BackgroundSprite picture)
    {
        const auto shown = stage.Background().ConfigureLayers({{.Layers = {{.Sprite = std::move(picture)}}}}, true);
        while (!shown.IsDone())
            loop.Step();
    }
    Task<> SetLayers(std::vector<int> numbers, bool withAnimation = true)
    {
        BackLayerGroup pictures;
        for (const int number : numbers)
            pictures.Layers.push_back({.Sprite = Sprite(number)});
        return stage.Background().ConfigureLayers({pictures}, withAnimation);
    }
};

TEST_F(StageTest, OfHundredsOfHastySlidesTheLastOneStands)
{
    std::mt19937 random(5);
    std::vector<int> last;
    std::vector<Task<>> all;
    for (int i = 0; i < 500; ++i) {
        // The lower picture is one of 0 to 2 and the upper one of 3 to 5, and the resize drops the
        // upper one about half the time. So changes with the same lower picture and with another
        // one both occur.
        last = {int(random() % 3), 3 + int(random() % 3)};
        last.resize(1 + random() % 2);
        all.push_back(SetLayers(last));
        for (auto steps = random() % 3; steps > 0; --steps)
            loop.Step();
    }
    // Tasks that a later change overtook have to finish as well, or this loop would never end.
    while (!std::ranges::all_of(all, &Task<>::IsDone))
        loop.Step();
    StepFor(1s);
    QStringList shown;
    const auto now = stage.Background().GetSprite();
    for (const auto& sprite : now.Sprites())
        shown << sprite.Path;
    QStringList wanted;
    for (const int number : last)
        wanted << QString::number(number);
    EXPECT_EQ(shown, wanted);
    const auto* picture = stage.findChild<BackgroundPicture*>();
    ASSERT_TRUE(picture);
    // A child item would be a picture whose fade was never cleaned up.
    EXPECT_TRUE(picture->childItems().isEmpty());
}

TEST_F(StageTest, TheReaderComesBackToTheViewThatTheyLeft)
{
    const auto lamp = std::make_shared<SlideModel>(SlideWithZoom(5, 1.4F, 30));
    const auto next = std::make_shared<SlideModel>(), home = std::make_shared<SlideModel>(SlideWithZoom(7, 1, 0));
    stage.Initialize(lamp.get());
    const auto shown = SetLayers({1});
    while (!shown.IsDone())
        loop.Step();
    stage.Prepare(*next);
    stage.Show(next, true);
    // The new slide has no zoom of its own, so the view of slide 5 stays, and its id is kept as
    // the place to come back to.
    EXPECT_NEAR(stage.Background().GetLocalSize(), 1.4, 1e-6);
    EXPECT_EQ(stage.LastSlideWithZoom(), 5);

    stage.Prepare(*home);
    stage.Show(home, false);
    // Long enough for the move from 1.4 back to 1. After a slide at strength 1 there is no zoomed
    // view left to remember.
    StepFor(6s);
    EXPECT_EQ(stage.Background().GetLocalSize(), 1);
    stage.Prepare(*next);
    stage.Show(next, false);
    EXPECT_EQ(stage.LastSlideWithZoom(), std::nullopt);
}

TEST_F(StageTest, FilmsAndRainCoverTheScreenWhereverThePictureStands)
{
    auto& composition = *stage.findChild<BackgroundComposition*>();
    auto& film = composition.VideoClipLayer();
    stage.UpdateParticles(stage.Background().Create(true, {2}, false));
    const auto& rain = *stage.findChild<BackgroundParticlesTypeContainer*>();
    const auto covers = [this](const QQuickItem& layer) {
        // The layer is widened by one pixel on each side so that rounding in the mapping does not
        // count as a gap.
        return layer.mapRectToItem(&stage, layer.boundingRect()).adjusted(-1, -1, 1, 1).contains(stage.boundingRect());
    };
    // Scaled to the screen's height these would be 720, 1080, 1440 and 4800 wide: narrower than
    // the screen, just as wide, and wider.
    for (const int width : {30, 45, 60, 200}) {
        ShowPicture(Sprite(width, width));
        for (const auto pos : {BackgroundPos::Left, BackgroundPos::Center, BackgroundPos::Right}) {
            stage.Background().SetBackgroundPosition(pos, true);
            EXPECT_TRUE(covers(film)) << width << " wide, " << int(pos);
            EXPECT_TRUE(covers(rain)) << width << " wide, " << int(pos);
        }
    }
}

TEST_F(StageTest, ThePictureDrawsBackOnceItIsClearThatNoFilmPlays)
{
    struct : FileDeliveryAssetBundles
    {
        // The task stays open until the test finishes it, so the stage has to wait without knowing
        // whether a film will come.
        Task<QString> GetVideoClip(int) override { return film.GetTask(); }
        TaskSource<QString> film;
    } bundles;
    OpenStory open;
    open.currentStoryModel = std::make_shared<StoryModel>(StoryModel{.id = 1});
    const CutsceneSettings settings{{1}};
    CutsceneVideo video;
    video.Construct(open, bundles, settings);
    const auto slide = std::make_shared<SlideModel>();
    slide->cutscene = true;
    ShowPicture(Sprite(1));
    stage.Prepare(*slide);
    stage.Show(slide, true);
    const auto shown = video.Show(stage.Background(), *slide, {});
    StepFor(9s);
    EXPECT_EQ(stage.Background().GetLocalSize(), 1) << "a film may still come";
    // Finishing without a path tells the cutscene that there is no film, and only then may the
    // picture draw back.
    bundles.film.Finish();
    StepFor(1s);
    EXPECT_TRUE(shown.IsDone());
    EXPECT_GT(stage.Background().GetLocalSize(), 1.3);
    // A new width makes the stage arrange itself again, which must not undo the size that was
    // reached.
    stage.setWidth(900);
    const auto next = std::make_shared<SlideModel>();
    stage.Prepare(*next);
    stage.Show(next, false);
    EXPECT_GT(stage.Background().GetLocalSize(), 1.3) << "nothing jumps when the reader goes on";
    ShowPicture(Sprite(2));
    EXPECT_EQ(stage.Background().GetLocalSize(), 1) << "another place";
}

// The picture is 1440 wide, the screen 1080.
TEST_F(StageTest, ABackgroundStandsWhereTheSlideWantsIt)
{
    const auto shown = SetLayers({1});
    while (!shown.IsDone())
        loop.Step();
    const auto show = [&](int main, int own, bool isNew) {
        const auto slide = std::make_shared<SlideModel>();
        slide->mainBackgroundPos = main;
        slide->slideBackgroundPos = own;
        stage.Prepare(*slide);
        stage.Show(slide, isNew);
        return stage.Background().GetBackgroundPosition().x();
    };
    const auto left = int(BackgroundPos::Left), right = int(BackgroundPos::Right), center = int(BackgroundPos::Center);
    // The spare width is 1440 - 1080 = 360, so the picture can move 180 to either side of the
    // centre. An own position of 0 leaves the choice to the main one; any other wins over it, as
    // the next line shows.
    EXPECT_EQ(show(left, 0, true), 180);
    EXPECT_EQ(show(right, center, true), 0);
    EXPECT_EQ(show(left, 0, false), 0) << "the same picture stays where it is";
    // For a picture that is already there the move takes time, so right after Show it is still at
    // 0 and reaches -180 about a second later.
    EXPECT_EQ(show(left, right, false), 0);
    StepFor(1.1s);
    EXPECT_EQ(show(left, 0, false), -180) << "it slid there";
}

} // namespace Code
