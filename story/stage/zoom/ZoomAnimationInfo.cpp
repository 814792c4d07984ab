/*
 * Compares journeys by their zoom points and works out where the background stands for one point.
 * Positions are percentages of half the picture, counted from its middle.
 */
#include "story/stage/zoom/ZoomAnimationInfo.h"

#include "platform/Log.h"

namespace Code {

bool ZoomAnimationInfo::AreEqual(const ZoomPointModel& p1, const ZoomPointModel& p2)
{
    // qFuzzyCompare is useless near 0, hence the 1 added to both sides.
    return p1.PosX == p2.PosX && p1.PosY == p2.PosY && qFuzzyCompare(1 + p1.Speed, 1 + p2.Speed) &&
           qFuzzyCompare(1 + p1.Strength, 1 + p2.Strength);
}

bool ZoomAnimationInfo::IsMatched(const SlideModel& slide) const
{
    // Two empty lists would be equal, but no points means no journey to match.
    return !ZoomPoints.empty() && std::ranges::equal(ZoomPoints, slide.BackgroundsZoomPoints, AreEqual);
}

bool ZoomAnimationInfo::IsHome() const
{
    return ZoomPoints.size() == 1 && ZoomPoints[0].PosX == 0 && ZoomPoints[0].PosY == 0 && ZoomPoints[0].Strength == 1;
}

ZoomTarget ZoomTarget::Of(const ZoomPointModel& point, QSizeF picture, double screenWidth)
{
    const double zoom = point.Strength;
    const auto bounded = [](double offset, double reach, char axis) {
        // The picture moves against the point. With a width of 2000, a zoom of 1.5 and a screen of
        // 1000, the reach is 1000: PosX 50 gives 750 and so -750, PosX 80 gives 1200 and is held
        // at -1000.
        if (std::abs(offset) <= reach)
            return -offset;
        Log::Error(QString("With the current %1-axis offset, the background extends "
                           "beyond the boundaries. I have limited the maximum offset.")
                .arg(axis));
        return offset < 0 ? reach : -reach;
    };
    return {{bounded(picture.width() / 2 * point.PosX / 100 * zoom,
                 std::max(0., (picture.width() * zoom - screenWidth) / 2), 'X'),
                bounded(picture.height() / 2 * point.PosY / 100 * zoom, std::max(0., picture.height() * (zoom - 1) / 2),
                    'Y')},
        zoom};
}

} // namespace Code
