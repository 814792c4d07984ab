#pragma once

#include "story/model/SlideModel.h"

#include <QPointF>
#include <QSizeF>

namespace Code {

enum class ZoomAnimationState
{
    Launched = 0,
    Interrupted = 1,
    Finished = 2
};

// A journey of the background along a slide's zoom points.
struct ZoomAnimationInfo
{
    ZoomAnimationInfo() = default;
    explicit ZoomAnimationInfo(const SlideModel& slide) : ZoomPoints(slide.BackgroundsZoomPoints) {}

    static bool AreEqual(const ZoomPointModel& p1, const ZoomPointModel& p2);
    // Whether the slide has the same points.
    bool IsMatched(const SlideModel& slide) const;
    // Whether it only leads back to the whole picture.
    bool IsHome() const;
    const ZoomPointModel* GetLastPoint() const { return ZoomPoints.empty() ? nullptr : &ZoomPoints.back(); }

    ZoomAnimationState AnimationState = ZoomAnimationState::Launched;
    std::vector<ZoomPointModel> ZoomPoints;
};

// Where a background has to stand, and how large, for a point of it to come to the middle of the screen. It never
// leaves an edge of the screen bare.
struct ZoomTarget
{
    static ZoomTarget Of(const ZoomPointModel& point, QSizeF picture, double screenWidth);

    QPointF position;
    double zoom = 1;
};

} // namespace Code
