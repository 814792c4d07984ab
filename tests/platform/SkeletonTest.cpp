/*
 * Reads a skeleton from JSON, an atlas text and its page images, then checks the pose at given
 * seconds, the errors for broken files and the limits on memory. ReadSkeleton returns shared data
 * or throws a SkeletonError that names the place. A SkeletonPose works on such data: Set chooses
 * the time, and Slot and Place then answer for that time. The tests start from one small file,
 * Lamp with Atlas, and change single spots of it.
 */
#include "platform/skeleton/SkeletonPose.h"
#include "platform/skeleton/SkeletonReader.h"

#include <QBuffer>

#include <gtest/gtest.h>

#include <random>

using namespace Code;

namespace {

// A page line names an image, and the regions below it belong to that page: name, left, top,
// width, height.
const QByteArray Atlas = "page lamp.png\nglow 0 0 64 64\nribbon 64 0 32 64\n";
// The lamp hangs on the chain, 200 away from it. The ribbon's third corner belongs half to each
// bone; both halves name the same spot at rest, since -200 - 160 = -360.
const QByteArray Lamp = R"({"canvas": [1440, 1920],
 "bones": [{"name": "chain", "x": 210, "y": 500}, {"name": "lamp", "parent": "chain", "y": -200}],
 "slots": [{"name": "glow", "bone": "lamp", "shape": "glow", "colour": "#ffd9a0c0", "blend": "add"}],
 "shapes": {
  "glow": {"region": "glow", "y": -20, "width": 260, "height": 260},
  "ribbon": {"region": "ribbon", "triangles": [0, 1, 2],
   "corners": [[0, 0, ["lamp", -20, -90, 1]], [1, 0, ["lamp", 20, -90, 1]],
    [0, 1, ["lamp", -20, -160, 0.5], ["chain", -20, -360, 0.5]]]}},
 "animations": [{"name": "sway", "seconds": 6,
  "bones": {"chain": {"angle": [[0, 90], [3, -90, "hold"], [6, 0]], "scaleX": [[0, 1, [0.4, 0, 0.6, 1]], [4, 3]]}},
  "slots": {"glow": {"alpha": [[0, 1], [2, 0.5], [6, 1]], "shape": [[0, "glow"], [5, "ribbon"], [5.5, ""]]}}}]})";

// Pages of 128 x 128 have room for both regions of the atlas.
std::map<QString, QImage> Pages(int size = 128)
{
    QImage page(size, size, QImage::Format_RGBA8888_Premultiplied);
    page.fill(Qt::white);
    return {{"lamp.png", page}};
}

// What the reader says of a file with one thing changed.
std::string ErrorOf(const QByteArray& json, const QByteArray& atlas = Atlas)
{
    // An empty text stands for a file that was accepted. Exceptions of other kinds pass through
    // and fail the test.
    try {
        ReadSkeleton(json, atlas, Pages());
        return "";
    } catch (const SkeletonError& error) {
        return error.what();
    }
}

TEST(SkeletonTest, MovesAsItsFileSays)
{
    const auto lamp = ReadSkeleton(Lamp, Atlas, Pages());
    SkeletonPose pose(lamp);
    const auto place = [&](float seconds) {
        pose.Set(seconds);
        // Bone -1 leaves the choice to the second argument of Place, here 1, the lamp. With no
        // offset of its own, the corner lands on the bone itself.
        const SkeletonData::Corner lampItself{0, 0, {{-1, 0, 0, 1}}};
        const auto point = pose.Place(lampItself, 1);
        return QPoint(qRound(point.x()), qRound(point.y()));
    };
    EXPECT_EQ(place(0), QPoint(410, 500)) << "200 below a chain that is turned by a quarter, to the left";
    EXPECT_EQ(place(1.5), QPoint(210, 300)) << "half-way";
    EXPECT_EQ(place(3), QPoint(10, 500));
    EXPECT_EQ(place(5.9F), QPoint(10, 500)) << "held";
    EXPECT_EQ(place(60), QPoint(210, 300)) << "after its last key a value stays";

    // The slot's own alpha, c0 or 192 of 255, is 0.753 and is multiplied by the track. At second 5
    // the track is three quarters of the way from 0.5 to 1, so 0.875 * 0.753 = 0.659. Shape -1
    // draws nothing.
    for (const auto& [seconds, shape, alpha] :
        {std::tuple(0.F, 0, 0.753F), {1.F, 0, 0.565F}, {5.F, 1, 0.659F}, {5.5F, -1, 0.706F}})
    {
        pose.Set(seconds);
        EXPECT_EQ(pose.Slot(0).shape, shape) << seconds;
        EXPECT_NEAR(pose.Slot(0).alpha, alpha, 0.001) << seconds;
    }

    // The track for scaleX, behind the one for the angle. Its curve is symmetric, so half the time
    // gives half the way from 1 to 3; a straight line would already be at 1.2 after 0.4 seconds.
    const auto& curve = lamp->animation->tracks[1];
    EXPECT_NEAR(curve.At(2), 2, 0.001);
    EXPECT_LT(curve.At(0.4F), 1.1) << "slow at first";
}

TEST(SkeletonTest, WhatIsWrongIsRefusedWithItsPlace)
{
    const auto with = [](const QByteArray& what, const QByteArray& instead) {
        // If the text weren't there, replace would change nothing, and the case would test the
        // intact file.
        EXPECT_TRUE(Lamp.contains(what)) << what.toStdString();
        return QByteArray(Lamp).replace(what, instead);
    };
    // Puts the items before those already in the list, each with its comma. So 256 slots and the
    // one in the file make 257.
    const auto many = [&](const char* key, int count, const QByteArray& item) {
        return QByteArray(Lamp).replace(
            QByteArray("\"") + key + "\": [", QByteArray("\"") + key + "\": [" + (item + ",").repeated(count));
    };
    const struct
    {
        QByteArray json;
        const char* place;
    } wrong[] = {
        {Lamp.left(300), "byte"},
        {"[]", "canvas"},
        {with("\"parent\": \"chain\"", "\"parent\": \"lamp\""), "bones.1.parent: is unknown"},
        {with("\"name\": \"lamp\"", "\"name\": \"chain\""), "bones.1: is there twice"},
        {with("\"x\": 210", "\"x\": 1e6"), "bones.0.x: is out of range"},
        {with("\"x\": 210", "\"x\": \"far\""), "bones.0.x: is not a number"},
        {many("bones", 257, "{}"), "bones: has too many"},
        {many("slots", 256, "{}"), "slots: has too many"},
        {many("corners", 20'000, "[0, 0]"), "shapes.ribbon.corners: has too many"},
        {many("triangles", 180'000, "0"), "shapes.ribbon.triangles: has too many"},
        {many("alpha", 100'000, "[0, 1]"), "slots.glow.alpha: has too many"},
        {QByteArray((4 << 20) + 1, ' '), "the skeleton is too large"},
        {with("\"ribbon\": {", "\"glow\": {"), "shapes.glow: is there twice"},
        {with("\"region\": \"ribbon\"", "\"region\": \"bow\""), "shapes.ribbon.region: is unknown"},
        {with("[0, 1, 2]", "[0, 1, 3]"), "shapes.ribbon.triangles.2: doesn't exist"},
        {with("[0, 1, 2]", "[0, 1]"), "shapes.ribbon.triangles: has an unfinished triangle"},
        {with("-360, 0.5", "-360, 0.6"), "shapes.ribbon.corners.2: has weights whose sum isn't 1"},
        {with("#ffd9a0c0", "gold"), "slots.0.colour: is not a colour"},
        {with("\"add\"", "\"burn\""), "slots.0.blend: is unknown"},
        {with("\"seconds\": 6", "\"seconds\": 601"), "animations.0.seconds: is out of range"},
        {with("[2, 0.5]", "[0, 0.5]"), "slots.glow.alpha.1: doesn't come later than the one before"},
        {with("[0, \"glow\"]", "[0, \"flame\"]"), "shape.0.1: is unknown"},
        {with("\"hold\"", "\"jump\""), "angle.1.2: is unknown"},
        {with("0.4, 0,", "1.4, 0,"), "scaleX.0.2.0: is out of range"},
    };
    // The expected texts are parts of the message, mostly the path to the value with indices from
    // 0. Lines of an atlas, below, count from 1.
    for (const auto& [json, place] : wrong)
        EXPECT_THAT(ErrorOf(json), testing::HasSubstr(place));
    // The second case reaches to row 129 of a page that is 128 high.
    for (const auto& [atlas, place] :
        {std::pair("glow 0 0 64 64", "line 1: stands before"),
            {"page lamp.png\nglow 0 0 64 129\nribbon 0 0 1 1", "line 2: lies outside"},
            {"page lamp.png\nglow 0 0 64", "line 2: is neither"},
            {"page lamp.png\npage lamp.png", "line 2: names a page"},
            {"page lamp.png\nglow 0 0 1 1\nglow 0 0 1 1", "line 3: names a region twice"},
            {"page 1\npage 2\npage 3\npage 4\npage 5\npage 6\npage 7\npage 8\npage 9", "line 9: is one page too many"}})
        EXPECT_THAT(ErrorOf(Lamp, atlas), testing::HasSubstr(place));
    EXPECT_EQ(ErrorOf(Lamp, QByteArray((1 << 20) + 1, '\n')), "the atlas is too large");
    // One pixel more on each side than the pages of 4096 that are read further down.
    EXPECT_THROW(ReadSkeleton(Lamp, Atlas, Pages(4097)), SkeletonError);
}

TEST(SkeletonTest, AMissingPageTakesOnlyItsRegionsAlong)
{
    // The old glow is renamed, so that the only region of that name is on the page that isn't
    // there. Its size of 900 can't be checked, and mustn't be refused.
    const auto lamp =
        ReadSkeleton(Lamp, "page gone.png\nglow 0 0 900 900\n" + QByteArray(Atlas).replace("glow", "old"), Pages());
    EXPECT_EQ(lamp->shapes[0].page, -1);
    // Indices count the pages that were found, so lamp.png is 0 although the atlas names it
    // second.
    EXPECT_EQ(lamp->shapes[1].page, 0);
    EXPECT_EQ(lamp->pages.size(), 1);
}

TEST(SkeletonTest, ItsPagesMayOnlyBeSoLargeTogether)
{
    QImage blank(4096, 4096, QImage::Format_RGBX8888);
    blank.fill(Qt::white);
    // The same picture, with bytes behind it that the decoder ignores. A larger file earns more
    // room: one such page fits with the small file and two with the large one.
    const auto small = EncodeWebp(blank), large = small + QByteArray(700'000, ' ');
    QBuffer undecodable;
    blank.copy(0, 0, 3500, 3500).save(&undecodable, "png");
    // The header still tells 3500 x 3500, but the pixels are gone. A SkeletonError instead of an
    // ImageError shows that the room was judged first.
    undecodable.buffer().truncate(1000);
    const struct
    {
        QByteArray page;
        int most;
    } cases[] = {{small, 1}, {large, 2}};
    for (const auto& [page, most] : cases) {
        PagesRoom room;
        for (int i = 0; i < most; ++i)
            EXPECT_EQ(DecodeImage(page, room.For(page)).width(), 4096);
        EXPECT_THROW(DecodeImage(page, room.For(page)), SkeletonError);
        EXPECT_THROW(DecodeImage(undecodable.data(), room.For("")), SkeletonError) << "before it is decoded";
    }
}

TEST(SkeletonTest, AChapterOfLargeOnesFitsIntoMemory)
{
    QImage blank(4096, 4096, QImage::Format_RGBX8888);
    blank.fill(Qt::white);
    // Each skeleton holds a page of its own. At four bytes a pixel that is 64 MiB, so the six
    // below keep 384 MiB.
    const auto read = [page = EncodeWebp(blank)] {
        return ReadSkeleton(
            Lamp, Atlas, {{"lamp.png", DecodeImage(page, PagesRoom().For(page), ContentBudget::Animations)}});
    };
    std::vector<std::shared_ptr<const SkeletonData>> chapter;
    for (int i = 0; i < 6; ++i)
        chapter.push_back(read());
    EXPECT_THROW(read(), NoRoomError);
    EXPECT_EQ(DecodeImage(EncodeWebp(blank.copy(0, 0, 9, 9))).width(), 9) << "others have their own part";
    chapter.clear();
    // The room came back when the last owner let go of the pages.
    EXPECT_TRUE(read());
}

// Whatever a damaged file says, it is read as something that can be drawn, or refused.
TEST(SkeletonTest, DamagedFilesDoNoHarm)
{
    // The seed is fixed and the generator's numbers are laid down by the standard, so a failure
    // can be repeated.
    std::mt19937 chance(1);
    const auto pick = [&](size_t count) { return qsizetype(chance() % count); };
    const auto damage = [&](QByteArray text) {
        const QByteArray pieces[] = {"-1", "1e99", "null", "[]", "{}", "\"\"", ",", "\"glow\"", "\xff"};
        // One to four changes. About one in nine replaces up to five bytes with a piece that may
        // break the syntax.
        for (auto i = pick(4); i >= 0; --i) {
            auto at = pick(size_t(text.size()));
            if (pick(9) == 0)
                text.replace(at, pick(6), pieces[pick(std::size(pieces))]);
            // Otherwise a digit becomes another digit. This usually leaves the file readable and
            // gets odd numbers and indices past the parser.
            while (at < text.size() && !isdigit(text[at]))
                ++at;
            if (at < text.size())
                text[at] = char('0' + pick(10));
        }
        return text;
    };
    int readable = 0;
    for (int i = 0; i < 1000; ++i) {
        try {
            // Odd rounds damage the atlas as well.
            SkeletonPose pose(ReadSkeleton(damage(Lamp), i % 2 ? damage(Atlas) : Atlas, Pages()));
            ++readable;
            // Runs past the six seconds of the animation.
            for (float seconds = 0; seconds < 8; seconds += 0.7F) {
                pose.Set(seconds);
                for (size_t slot = 0; slot < pose.Data().order.size(); ++slot)
                    if (const int shape = pose.Slot(slot).shape; shape >= 0)
                        for (const auto& corner : pose.Data().shapes.at(size_t(shape)).corners)
                            EXPECT_FALSE(std::isnan(pose.Place(corner, pose.Data().order[slot].bone).x()));
            }
        } catch (const SkeletonError&) {
        }
    }
    // If nearly all files were refused, the loop above would have proved little about drawing.
    EXPECT_GT(readable, 100);
}

} // namespace
