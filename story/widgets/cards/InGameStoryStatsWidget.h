/*
 * Declares the card that lays the story's meters over the slide, with the view and the canvas
 * group coming from the template.
 */
#pragma once

#include "platform/CanvasGroup.h"
#include "story/screen/IStoryPanels.h"
#include "story/screen/IStoryScreen.h"
#include "story/widgets/StoryStatsView.h"
#include "ui/screens/UIWidget.h"

namespace Code {

// The story's meters over the slide. Unseen until they are known.
class InGameStoryStatsWidget : public UIWidget, public IInGameStoryStatsWidget
{
    Q_OBJECT
    Q_PROPERTY(Code::StoryStatsView* _statsView MEMBER _statsView)
    Q_PROPERTY(Code::CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    QML_NAMED_ELEMENT(InGameStoryStatsWidgetBehaviour)
public:
    void Construct(const OpenStory& open, IStoryScreen* storyScreen);

    // Needs Construct before it, and both template parts in place.
    Task<> Init() override;

private:
    const OpenStory* _open = nullptr;
    StoryStatsView* _statsView = nullptr;
    CanvasGroup* _canvasGroup = nullptr;
    // Kept as long as the widget lives, and empty if no story screen was given.
    StoryHold _hold;
};

} // namespace Code
