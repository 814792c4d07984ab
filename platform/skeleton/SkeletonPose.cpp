/*
 * Works out how a skeleton stands at one moment. Set starts from the pose at rest, lets each track
 * change one property of a bone or slot, and then turns the bones into matrices of the canvas.
 * Place and Slot read what the last Set left; the constructor sets time 0, so they can be used at
 * once.
 */
#include "platform/skeleton/SkeletonPose.h"

#include <algorithm>
#include <cmath>

namespace Code {

namespace {

// How far a curve has risen when the time has gone `passed` of its way; both from 0 to 1.
float Curve(const std::array<float, 4>& handles, float passed)
{
    const auto along = [](float first, float second, float at) {
        const float left = 1 - at;
        return 3 * left * left * at * first + 3 * left * at * at * second + at * at * at;
    };
    float least = 0, most = 1, at = passed;
    // Sixteen halvings narrow `at` to 1/65536 around the point where the curve's time is `passed`.
    // This needs time handles from 0 to 1.
    for (int i = 0; i < 16; ++i) { // the time only grows along the curve
        (along(handles[0], handles[2], at) < passed ? least : most) = at;
        at = (least + most) / 2;
    }
    return along(handles[1], handles[3], at);
}

} // namespace

float SkeletonData::Track::At(float time) const
{
    // The first key later than `time`; `keys` mustn't be empty. Between keys (0, 0) and (2, 10),
    // time 0.5 has passed 0.25 of the way and gives 2.5. Key times have to rise, or the division
    // would be by zero.
    const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    if (next == keys.begin())
        return next->value;
    const auto& key = *(next - 1);
    if (next == keys.end() || key.way == Key::Way::Hold)
        return key.value;
    const float passed = (time - key.time) / (next->time - key.time);
    return std::lerp(key.value, next->value, key.way == Key::Way::Curve ? Curve(key.handles, passed) : passed);
}

SkeletonPose::SkeletonPose(std::shared_ptr<const SkeletonData> data) : _data(std::move(data))
{
    _bones.resize(_data->bones.size());
    Set(0);
}

SkeletonPose::Matrix SkeletonPose::Matrix::operator*(const Matrix& inner) const
{
    return {xx * inner.xx + xy * inner.yx, xx * inner.xy + xy * inner.yy, yx * inner.xx + yy * inner.yx,
        yx * inner.xy + yy * inner.yy, xx * inner.x + xy * inner.y + x, yx * inner.x + yy * inner.y + y};
}

void SkeletonPose::Set(float seconds)
{
    // Afresh from rest, or the changes of one call would add to those of the last.
    _moved = _data->bones;
    _slots.clear();
    for (const auto& slot : _data->order)
        _slots.push_back({slot.shape, slot.colour[3]});
    if (_data->animation)
        for (const auto& track : _data->animation->tracks) {
            if (track.keys.empty())
                continue;
            using Moves = SkeletonData::Track::Moves;
            const float value = track.At(seconds);
            const auto target = size_t(track.target);
            switch (track.moves) {
            case Moves::X: _moved[target].x += value; break;
            case Moves::Y: _moved[target].y += value; break;
            case Moves::Angle: _moved[target].angle += value; break;
            case Moves::ScaleX: _moved[target].scaleX *= value; break;
            case Moves::ScaleY: _moved[target].scaleY *= value; break;
            case Moves::Alpha: _slots[target].alpha *= value; break;
            case Moves::Shape: _slots[target].shape = int(value); break;
            }
        }
    PlaceBones(_moved);
}

void SkeletonPose::PlaceBones(const std::vector<SkeletonData::Bone>& bones)
{
    // Each bone uses its parent's finished matrix, so parents have to stand before their children
    // in the list.
    for (size_t i = 0; i < bones.size(); ++i) {
        const auto& [parent, x, y, angle, scaleX, scaleY] = bones[i];
        const float turn = angle * float(M_PI) / 180, cosine = std::cos(turn), sine = std::sin(turn);
        const Matrix own{cosine * scaleX, -sine * scaleY, sine * scaleX, cosine * scaleY, x, y};
        _bones[i] = parent < 0 ? own : _bones[size_t(parent)] * own;
    }
}

QPointF SkeletonPose::Place(const SkeletonData::Corner& corner, int slotBone) const
{
    float x = 0, y = 0;
    for (const auto& pull : corner.pulls) {
        const auto& bone = _bones[size_t(pull.bone < 0 ? slotBone : pull.bone)];
        x += pull.weight * (bone.xx * pull.x + bone.xy * pull.y + bone.x);
        y += pull.weight * (bone.yx * pull.x + bone.yy * pull.y + bone.y);
    }
    return {x, y};
}

} // namespace Code
