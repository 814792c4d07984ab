/*
 * Derives answers from the open story's fields, with a fallback for when the story or its slides
 * are absent.
 */
#include "story/gameplay/OpenStory.h"

namespace Code {

int OpenStory::LastSlideId() const
{
    return !slides || slides->empty() || !slides->back() ? -1 : slides->back()->id;
}

int OpenStory::GetStoryIdOfUsedUi() const
{
    // CustomStoryUI is false without a story, so the model is dereferenced only when it is set.
    const bool isBorrowed = CustomStoryUI() && currentStoryModel->customUiSourceStoryId != 0;
    return isBorrowed ? currentStoryModel->customUiSourceStoryId : currentStoryId();
}

bool OpenStory::IsCurrentStoryFinished() const
{
    return currentStoryModel && currentStoryModel->status == StoryStatusEnum::Finish;
}

} // namespace Code
