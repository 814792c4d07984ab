#pragma once

namespace Code {

enum class ConspiracyUpdateResult
{
    SkipToBuildSlide = 0,
    DontSkipToBuildSlide = 1
};

// A card game beside the story. It may stop a slide before its line comes; then it shows that slide again, or leads out
// of the chapter.
class IStoryConspiracyController
{
public:
    virtual ~IStoryConspiracyController() = default;
    // The slide's picture and its people stand.
    virtual ConspiracyUpdateResult DoUpdate(int slideId) = 0;
};

} // namespace Code
