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
    // To be called when the slide's picture and its people are there, before its line comes.
    virtual ConspiracyUpdateResult DoUpdate(int slideId) = 0;
};

} // namespace Code
