/*
 * Turns the bonuses of finished chapters into popups for a story's first chapter or a season's
 * end. Each received bonus goes into _untold, and TellAll empties that list as soon as the player
 * is in the story scene or the menu. Tell then picks one popup at most and hands it to the
 * interruptions to show. Initialize needs Construct before it, and subscribes to nothing when
 * scenes or popups are absent, so the other methods use both unchecked.
 */
#include "story/widgets/ending/ChapterMilestones.h"

#include "core/AppSignals.h"
#include "economy/promotions/IPromotionTriggerService.h"
#include "platform/FrameLoop.h"
#include "platform/Scenes.h"
#include "platform/SignalBus.h"
#include "story/gameplay/ChapterBonuses.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/SeasonModel.h"
#include "story/model/StoriesModelsStorage.h"
#include "ui/kit/Theme.h"
#include "ui/popups/Interruptions.h"

namespace Code {

namespace {

void Close(IInfoPopupWidget& popup)
{
    popup.Close();
}

// The button shows the amount and only closes the popup; pressing it grants no donuts.
void AddReward(PopupBuilder& popup, int donuts)
{
    popup.AddCurrencyButton(
        "Subscription.GetReward.Button", PopupCurrencyIconType::Donut, "+" + Theme::figure(donuts), Close);
}

} // namespace

void ChapterMilestones::Construct(ChapterBonuses& bonuses, ChaptersModelsStorage& chapters,
    StoriesModelsStorage& stories, SignalBus& signalBus, IScenes* scenes, IPopupBuilderService* popups,
    Interruptions* interruptions, IPromotionTriggerService* promotionTriggers)
{
    _bonuses = &bonuses;
    _chapters = &chapters;
    _stories = &stories;
    _signalBus = &signalBus;
    _scenes = scenes;
    _popups = popups;
    _interruptions = interruptions;
    _promotionTriggers = promotionTriggers;
}

void ChapterMilestones::Initialize()
{
    if (!_scenes || !_popups) // stories are read without screens
        return;
    _subscriptions += _bonuses->Received.Subscribe([this](const auto& chapter, const auto& bonus) {
        // The bonus is queued even when the player is there, so there is one way out of the list
        // and older entries are told along with it.
        _untold.push_back({chapter.storyID, chapter.chapterID, bonus});
        if (IsPlayerThere())
            TellAll();
    });
    // The flag stays set from the menu's opening until the next chapter end, whatever scene is
    // current in between.
    _subscriptions += _signalBus->Subscribe<EndChapterSignal>([this](const auto&) { _isMenuOpen = false; });
    _subscriptions += _signalBus->Subscribe<OpenMainMenuSignal>([this](const auto&) {
        _isMenuOpen = true;
        TellAll();
    });
}

// Whether the player can see a popup now: not while a loading screen is there.
bool ChapterMilestones::IsPlayerThere() const
{
    return _isMenuOpen || _scenes->CurrentPath() == "Scenes/StoryScene";
}

void ChapterMilestones::TellAll()
{
    // The exchange empties the list before the first popup starts, so no bonus is told twice and
    // one that comes meanwhile lands in a fresh list.
    for (const auto& milestone : std::exchange(_untold, {}))
        Forget(Tell(milestone));
}

// Takes its milestone by value: the list it came from is gone before the delay is over.
Task<> ChapterMilestones::Tell(Milestone milestone)
{
    co_await Delay(0.2s);
    const auto& [storyId, chapterId, bonus] = milestone;
    const auto chapters = _chapters->GetStoryChapters(storyId);
    const bool isFirst = chapters && std::ranges::any_of(*chapters, [&](const auto& chapter) {
        return chapter->id == chapterId && chapter->order == 1;
    });
    // Nothing else tells in the menu what the chapter has brought.
    const int all = bonus.Donuts + bonus.FirstChapterBonusDonuts + bonus.SeasonBonusDonuts;
    // With 5 donuts for the chapter and 20 for its being the first, the popup says 25 in the menu
    // and 20 at the chapter's end. The menu flag is read after the delay, so it counts where the
    // player is by then. A first chapter without its bonus shows nothing, even if it also ends a
    // season.
    if (isFirst && bonus.FirstChapterBonusDonuts != 0)
        co_await CreateFirstChapterCompletedPopup(storyId, _isMenuOpen ? all : bonus.FirstChapterBonusDonuts);
    else if (!isFirst && EndsSeason(storyId, chapterId))
        co_await CreateSeasonCompletedPopup(_isMenuOpen ? all : bonus.SeasonBonusDonuts);
}

// The end of a finished story doesn't count as the end of its last season.
bool ChapterMilestones::EndsSeason(int storyId, int chapterId) const
{
    const auto chapters = _chapters->GetStoryChapters(storyId);
    const auto story = _stories->GetStoryModelById(storyId);
    if (!chapters || !story)
        return false;
    // A chapter that isn't found gives false. With chapters in seasons 1, 1 and 2, the second ends
    // season 1; the third ends season 2 only while the story's status isn't Finish.
    const auto ended = FindChapter(*chapters, &ChapterModel::id, chapterId);
    const bool isStoryOver = story->status == StoryStatusEnum::Finish && ended == GetLastChapter(*chapters);
    return ended && !isStoryOver && ended == GetLastChapterOfSeason(*chapters, ended->season);
}

Task<> ChapterMilestones::CreateFirstChapterCompletedPopup(int storyId, int donutsBonus)
{
    auto popup = _popups->NewStoryAnimatedPopup("CreateFirstChapterCompletedPopup");
    popup.WithTitle("FirstChapterCompletedPopup.Header").AddContent("FirstChapterCompletedPopup.Description");
    AddReward(popup, donutsBonus);
    // The promotion waits for the popup to close, so it doesn't compete with the congratulation.
    // The story's id is copied, as this method's own parameter may be gone by then.
    popup.OnClose([this, storyId](auto&) {
        if (_promotionTriggers)
            _promotionTriggers->OnFirstChapterFinished(storyId);
    });
    co_await _interruptions->CreateAndShow(popup);
}

Task<> ChapterMilestones::CreateSeasonCompletedPopup(int donutsBonus)
{
    auto popup = _popups->NewStoryAnimatedPopup("CreateSeasonCompletedPopup");
    popup.WithTitle("SeasonCompletedPopup.Header").AddContent("SeasonCompletedPopup.Description");
    // Unlike the first chapter, a season's end is told without a bonus too, and then a plain
    // button stands in for the amount.
    if (donutsBonus > 0)
        AddReward(popup, donutsBonus);
    else
        popup.AddPrimaryButton("SeasonCompletedPopup.NextButtonText", Close);
    co_await _interruptions->CreateAndShow(popup);
}

} // namespace Code
