/*
 * Gives a test an open story it can fill by itself: SetChapter puts a chapter in, SetCurrentSlide
 * writes the slide into that same open story, and what would load, reset or go on throws.
 */
#pragma once

#include "story/gameplay/IGameplayService.h"

namespace Code::inline StoryTests {

inline void SetChapter(OpenStory& open, Shared<ChapterModel> chapter)
{
    // The id is read first, for the move leaves chapter empty. It must not be null.
    open.currentChapterId = chapter->id;
    open.currentChapter = std::move(chapter);
}

// For those who write what is known of the open story. It loads nothing.
struct FakeGameplay : IGameplayService
{
    OpenStory open;

    void SetCurrentSlide(int slideId) override { open.CurrentSlideId = slideId; }
    void HideLoadingScreen() override {}
    Task<> InitStory(Shared<StoryModel>, StorySlot) override { NotFaked(); }
    void ResetStory() override { NotFaked(); }
    void GoOn() override { NotFaked(); }
    Task<bool> LoadStory(ToLoad) override { NotFaked(); }
    void ShowLoadingScreen(Shared<ChapterModel>) override { NotFaked(); }
    void CompleteFirstChapter() override { NotFaked(); }
    void ResetIsFirstChapterCompleted() override { NotFaked(); }

private:
    // The default argument is evaluated where the call stands, so the error names the method that
    // was called, such as GoOn.
    [[noreturn]] static void NotFaked(const char* what = __builtin_FUNCTION())
    {
        throw std::logic_error(std::string("not faked: ") + what);
    }
};

} // namespace Code::inline StoryTests
