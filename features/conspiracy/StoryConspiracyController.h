#pragma once

#include "features/conspiracy/ConspiracyButton.h"
#include "features/conspiracy/ConspiracyFailedPopup.h"
#include "features/conspiracy/ConspiracyMainWidget.h"
#include "story/screen/IStoryConspiracyController.h"
#include "story/screen/IStoryMenuBar.h"
#include "story/screen/IStoryScreen.h"

namespace Code {

class RewindControl;

// Plays the card game beside the slides. While something of it is on the screen, it holds the story.
class StoryConspiracyController : public IStoryConspiracyController, public IStoryMenuBarUser
{
public:
    void Construct(IConspiracyService& conspiracyService, IStoryScreen& storyScreen, RewindControl& rewind,
        ConspiracyButton::Factory& buttons, ConspiracyMainWidget::Factory& mainWidgets,
        ConspiracyInfoPopup::Factory& infoPopups, ConspiracyFailedPopup::Factory& failedPopups);

    void Begin(IStoryMenuBar& bar) override;
    ConspiracyUpdateResult DoUpdate(int slideId) override;

private:
    QQuickItem& Place() const;
    // Stops auto-advance. As long as the result is kept, no page turns, and nothing else opens over the story.
    StoryHold HoldStory();
    void LockMenuBar();
    void ShowFirstPointsPopup();
    void ShowFailedPopup();
    void BlinkIfPointsChanged();
    void OnConspiracyButtonClick();
    // Ends when the table is there. A slide that was stopped for the cards is shown again behind them.
    Task<> OpenCards(ConspiracyMainWidgetShowMode mode);
    void OnCloseConspiracyWidget();

    IConspiracyService* _conspiracyService = nullptr;
    IStoryScreen* _storyScreen = nullptr;
    RewindControl* _rewind = nullptr;
    ConspiracyButton::Factory* _buttons = nullptr;
    ConspiracyMainWidget::Factory* _mainWidgets = nullptr;
    ConspiracyInfoPopup::Factory* _infoPopups = nullptr;
    ConspiracyFailedPopup::Factory* _failedPopups = nullptr;

    Ref<IStoryMenuBar> _bar; // none in other stories
    Ref<ConspiracyButton> _conspiracyButton;
    Ref<ConspiracyMainWidget> _conspiracyMainWidget;
    Ref<ConspiracyInfoPopup> _conspiracyFirstPointsReceivedPopup;
    Ref<ConspiracyFailedPopup> _conspiracyFailedPopup;
    IConspiracyService::Points _currentConspiratorsPoints;
    int _currentSlideId = 0;
    int _shownAgain = 0;                    // a slide is stopped for the cards once, also when that couldn't be noted
    std::shared_ptr<const void> _hiddenBar; // while the cards are open
    StoryHold _hold;
    Subscriptions _subscriptions;
};

} // namespace Code
