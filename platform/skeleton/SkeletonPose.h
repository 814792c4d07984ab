#pragma once

#include "platform/skeleton/SkeletonData.h"

#include <QPointF>

#include <memory>

namespace Code {

// Where the bones of a skeleton are, and what its slots show, at one moment.
class SkeletonPose
{
public:
    explicit SkeletonPose(std::shared_ptr<const SkeletonData> data);

    const SkeletonData& Data() const { return *_data; }
    // In its animation. After the end the last pose stays.
    void Set(float seconds);

    struct Shown
    {
        int shape = -1;
        float alpha = 1;
    };
    const Shown& Slot(size_t slot) const { return _slots[slot]; }
    // In units of the canvas, y upwards.
    QPointF Place(const SkeletonData::Corner& corner, int slotBone) const;

private:
    struct Matrix
    {
        float xx = 1, xy = 0, yx = 0, yy = 1, x = 0, y = 0;
        Matrix operator*(const Matrix& inner) const;
    };
    void PlaceBones(const std::vector<SkeletonData::Bone>& bones);

    std::shared_ptr<const SkeletonData> _data;
    std::vector<SkeletonData::Bone> _moved;
    std::vector<Matrix> _bones;
    std::vector<Shown> _slots;
};

} // namespace Code
