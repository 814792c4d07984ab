#pragma once

#include "platform/Container.h"
#include "story/screen/IStoryMenuBar.h"
#include "story/screen/IStoryPanels.h"
#include "story/screen/IStoryScreen.h"

namespace Code {

class ChapterProgressTracker;
class IInGameSettings;
class IPopupBuilderService;
class IStoryWardrobe;
class RewindControl;
class SignalBus;
class StoryScreenViewModelBinding;

// What the buttons of the menu bar lead to. Whatever opens over the story holds it until it has closed.
class StoryMenu : public IDisposable
{
public:
    void Construct(IStoryScreen& screen, ChapterProgressTracker& progress, RewindControl& rewind,
        IPopupBuilderService& popups, SignalBus& signalBus, IStoryMenuBar::Factory& bars, IInGameSettings* settings,
        IStoryWardrobe* wardrobe, IStoryChronicleWidget::Factory* logs, IInGameStoryStatsWidget::Factory* stats,
        std::vector<IStoryMenuBarUser*> users);
    void Dispose() override { _subscriptions.EndAll(); }

    void Begin(StoryScreenViewModelBinding& screen);
    void Show(const SlideModel& slide);
    // Hides the bar until a slide is shown.
    void Hide();

private:
    void OnClick(MenuBarButton button);
    Task<> OpenPanel(IStoryPanel& panel);
    Task<> ShowHowToPlay();
    void CoverStoryWhile(UIElement& panel);

    IStoryScreen* _screen = nullptr;
    ChapterProgressTracker* _progress = nullptr;
    RewindControl* _rewind = nullptr;
    IPopupBuilderService* _popups = nullptr;
    SignalBus* _signalBus = nullptr;
    IStoryMenuBar::Factory* _bars = nullptr;
    IInGameSettings* _settings = nullptr;
    IStoryWardrobe* _wardrobe = nullptr;
    IStoryChronicleWidget::Factory* _logs = nullptr;
    IInGameStoryStatsWidget::Factory* _stats = nullptr;
    std::vector<IStoryMenuBarUser*> _users;

    QPointer<QQuickItem> _place;
    Ref<IStoryMenuBar> _bar;
    Ref<UIElement> _panel; // one at a time
    Subscriptions _subscriptions;
};

} // namespace Code
