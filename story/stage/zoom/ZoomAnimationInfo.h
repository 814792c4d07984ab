#pragma once

#include "story/model/SlideModel.h"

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
    // The slide leads the same way.
    bool IsMatched(const SlideModel& slide) const;
    const ZoomPointModel* GetLastPoint() const { return ZoomPoints.empty() ? nullptr : &ZoomPoints.back(); }

    ZoomAnimationState AnimationState = ZoomAnimationState::Launched;
    std::vector<ZoomPointModel> ZoomPoints;
};

} // namespace Code
