/*
 * Connects the buttons of the menu bar with what they open over the story. Begin creates the bar
 * and subscribes to its clicks, and must come before Show and Hide, which use the bar without a
 * check. Show then brings the bar, the wardrobe button, the rewind and the pass rate up to date
 * for a slide. Panels go through CoverStoryWhile, which remembers the open one and has the screen
 * covered for it.
 */
#include "story/menu_bar/StoryMenu.h"

#include "platform/LifeOf.h"
#include "platform/SignalBus.h"
#include "story/gameplay/ChapterProgressTracker.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/menu_bar/IInGameSettings.h"
#include "story/menu_bar/IStoryWardrobe.h"
#include "story/menu_bar/ShowOverStory.h"
#include "story/rewind/RewindControl.h"
#include "story/screen/StoryScreenViewModelBinding.h"

namespace Code {

void StoryMenu::Construct(IStoryScreen& screen, ChapterProgressTracker& progress, RewindControl& rewind,
    IPopupBuilderService& popups, SignalBus& signalBus, IStoryMenuBar::Factory& bars, IInGameSettings* settings,
    IStoryWardrobe* wardrobe, IStoryChronicleWidget::Factory* logs, IInGameStoryStatsWidget::Factory* stats,
    std::vector<IStoryMenuBarUser*> users)
{
    _screen = &screen;
    _progress = &progress;
    _rewind = &rewind;
    _popups = &popups;
    _signalBus = &signalBus;
    _bars = &bars;
    _settings = settings;
    _wardrobe = wardrobe;
    _logs = logs;
    _stats = stats;
    _users = std::move(users);
}

void StoryMenu::Begin(StoryScreenViewModelBinding& screen)
{
    _place = &screen.RootForMenu();
    _bar = &_bars->Create(*_place);
    _bar->ChangeButtonInteractable(MenuBarButton::Exit, true);
    _bar->ChangeButtonInteractable(MenuBarButton::Menu, true);
    // The log, the stats, the settings and the wardrobe may be null. Their buttons are not
    // interactable then, and OnClick counts on that: it uses the pointers unchecked.
    _bar->ChangeButtonInteractable(MenuBarButton::Logs, _logs);
    _bar->ChangeButtonInteractable(MenuBarButton::Characteristics, _stats);
    _bar->ChangeButtonInteractable(MenuBarButton::Settings, _settings);
    _bar->ChangeButtonInteractable(MenuBarButton::ChoosesHints, false);
    for (auto* user : _users)
        user->Begin(*_bar);
    _bar->SetRootVisibility(false); // until there is a slide
    _subscriptions +=
        _signalBus->Subscribe<EndChapterSignal>([this](const EndChapterSignal&) { _bar->SetRootVisibility(false); });
    _subscriptions += _bar->ClickEvent.Subscribe([this](MenuBarButton button) { OnClick(button); });
}

void StoryMenu::Show(const SlideModel& slide)
{
    _bar->SetRootVisibility(true);
    // Asked anew for each slide, since the slide decides whether the wardrobe may open.
    _bar->ChangeButtonInteractable(MenuBarButton::Wardrobe, _wardrobe && _wardrobe->CanOpen());
    _bar->SetCutsceneLock(slide.cutscene);
    _rewind->Show(slide);
    _bar->UpdatePassRate(_progress->GetPassRate(slide));
}

void StoryMenu::Hide()
{
    _bar->SetRootVisibility(false);
    _rewind->Hide();
}

void StoryMenu::OnClick(MenuBarButton button)
{
    // One panel at a time. Only the log, the stats and the settings are remembered here; the
    // wardrobe and the popup don't set _panel.
    if (_panel)
        return;
    switch (button) {
    case MenuBarButton::Exit: return Forget(_screen->BackToMainMenuAsync());
    case MenuBarButton::Logs: return Forget(OpenPanel(_logs->Create(*_place)));
    case MenuBarButton::Characteristics: return Forget(OpenPanel(_stats->Create(*_place)));
    case MenuBarButton::Settings: return CoverStoryWhile(_settings->Open());
    case MenuBarButton::Wardrobe: return Forget(_wardrobe->Open());
    case MenuBarButton::HowToPlay: return Forget(ShowHowToPlay());
    default: return;
    }
}

Task<> StoryMenu::OpenPanel(IStoryPanel& panel)
{
    auto& element = ElementOf(panel);
    // Covered before Init, so that the story doesn't go on while the panel is still loading.
    CoverStoryWhile(element);
    try {
        co_await panel.Init();
    } catch (...) {
        // The panel may have gone while Init was waiting, hence the check. The error is passed on
        // after closing, so a panel that failed to load doesn't keep the story covered.
        if (_panel)
            _panel->Close();
        throw;
    }
}

void StoryMenu::CoverStoryWhile(UIElement& panel)
{
    _panel = &panel;
    _screen->CoverWhile(panel);
}

Task<> StoryMenu::ShowHowToPlay()
{
    return ShowOverStory(*_screen,
        _popups->NewStoryPopup("ShowHowToPlayPopupAsync")
            .WithTitle("HowToPlay.Header")
            .AddScroll("HowToPlay.Description")
            .WithCloseButtons("Button.Close"),
        LifeOf(*this));
}

} // namespace Code
