#pragma once

#include <QImage>
#include <QSizeF>

#include <array>
#include <optional>
#include <vector>

namespace Code {

// A picture that moves by itself, as it was read: bones, and shapes that hang on them. Units of its canvas, (0, 0) in
// the middle, y upwards; degrees counter-clockwise. It never changes, so all who show it share it.
struct SkeletonData
{
    struct Bone
    {
        int parent = -1; // stands before it
        float x = 0, y = 0, angle = 0, scaleX = 1, scaleY = 1;
    };
    enum class Blend
    {
        Normal,
        Add,
        Multiply,
        Screen
    };
    struct Slot
    {
        int bone = 0;
        int shape = -1;                          // none: nothing is drawn
        std::array<float, 4> colour{1, 1, 1, 1}; // red, green, blue, alpha
        Blend blend = Blend::Normal;
    };
    // A bone's share in the place of a corner.
    struct Pull
    {
        int bone = -1; // none: the bone of the slot that shows the shape
        float x = 0, y = 0, weight = 1;
    };
    struct Corner
    {
        float u = 0, v = 0; // on the page, from its upper left
        std::vector<Pull> pulls;
    };
    struct Shape
    {
        int page = -1; // none: its picture is missing
        std::vector<Corner> corners;
        std::vector<quint16> triangles;
    };
    struct Key
    {
        enum class Way
        {
            Straight,
            Hold,
            Curve
        };
        float time = 0, value = 0;
        Way way = Way::Straight; // to the next key
        std::array<float, 4> handles{};
    };
    struct Track
    {
        enum class Moves
        {
            X,
            Y,
            Angle,
            ScaleX,
            ScaleY,
            Alpha,
            Shape
        };
        Moves moves;
        int target = 0; // a bone, or a slot
        std::vector<Key> keys;
        float At(float time) const;
    };
    struct Animation
    {
        float seconds = 0;
        std::vector<Track> tracks;
    };

    QSizeF canvas;
    std::vector<Bone> bones;
    std::vector<Slot> order; // the slots, the lowest first
    std::vector<Shape> shapes;
    std::vector<QImage> pages;
    std::optional<Animation> animation; // the first one; without it the pose at rest stays
};

} // namespace Code
