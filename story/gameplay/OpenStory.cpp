#include "story/gameplay/OpenStory.h"

namespace Code {

int OpenStory::LastSlideId() const
{
    return !slides || slides->empty() || !slides->back() ? -1 : slides->back()->id;
}

int OpenStory::GetStoryIdOfUsedUi() const
{
    const bool isBorrowed = CustomStoryUI() && currentStoryModel->customUiSourceStoryId != 0;
    return isBorrowed ? currentStoryModel->customUiSourceStoryId : currentStoryId();
}

bool OpenStory::IsCurrentStoryFinished() const
{
    return currentStoryModel && currentStoryModel->status == StoryStatusEnum::Finish;
}

Shared<ChapterModel> OpenStory::GetLastChapterForCurrentStory() const
{
    Shared<ChapterModel> last;
    for (const auto& chapter : chapters)
        if (!last || chapter->order >= last->order)
            last = chapter;
    return last;
}

Shared<ChapterModel> OpenStory::GetLastChapterOfSeason(const Shared<ISeasonModel>& season) const
{
    if (!season || !season->IsFinished)
        return nullptr;
    Shared<ChapterModel> last;
    for (const auto& chapter : chapters)
        if (chapter->season && chapter->season->Id == season->Id && (!last || chapter->order > last->order))
            last = chapter;
    return last;
}

} // namespace Code
