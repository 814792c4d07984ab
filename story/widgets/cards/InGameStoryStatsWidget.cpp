/*
 * Loads the open story's meters and shows the card when they have settled or patience has run out.
 */
#include "story/widgets/cards/InGameStoryStatsWidget.h"

#include "platform/SettledWithin.h"

namespace Code {

namespace {

constexpr Seconds PatienceForPictures = 2s;

} // namespace

void InGameStoryStatsWidget::Construct(const OpenStory& open, IStoryScreen* storyScreen)
{
    _open = &open;
    if (storyScreen)
        _hold = storyScreen->Cover();
}

Task<> InGameStoryStatsWidget::Init()
{
    const auto& game = *_open;
    // As a statistic, a chapter that hasn't begun shows the previous one's points.
    co_await SettledWithin(PatienceForPictures,
        _statsView->SetStats(game.Slot(), game.currentChapterId, game.previousChapter, true), Life());
    _canvasGroup->SetAlpha(1);
}

} // namespace Code
