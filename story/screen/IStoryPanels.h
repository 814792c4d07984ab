#pragma once

#include "story/gameplay/OpenStory.h"
#include "story/screen/StoryWidgetFactory.h"

namespace Code {

struct TitleCardArgs
{
    FirstSlideText Text;
    QString StoryName;
    QImage Background;
};

// The title card before a chapter's first slide.
class IPreviousInfoWidget
{
public:
    using Factory = StoryWidgetFactory<IPreviousInfoWidget, TitleCardArgs>;
    virtual ~IPreviousInfoWidget() = default;

    // Tapped away. The card stays until the handlers are done.
    Event<Task<>()> Leaving;
    // Everything has gone black. The screen closes the card when its own blackout is up.
    Event<> OnClose;
};

// Where the hero gets a name, below a line; it leaves with that line.
class IChangeHeroNameWidget
{
public:
    using Factory = StoryWidgetFactory<IChangeHeroNameWidget>;
    virtual ~IChangeHeroNameWidget() = default;

    // Fills in what the player has typed already: the field is made anew together with its line.
    virtual void GoOnWith(const QString& typed) = 0;
    // Comes with each letter, so that the line above shows the name at once.
    Event<const QString&> NameTypedEvent;
    Event<> NamedEvent; // the name counts; saving it goes on
};

// What opens over the whole story, from the menu bar, and closes by itself.
class IStoryPanel
{
public:
    virtual ~IStoryPanel() = default;
    // It is shown when this has ended.
    virtual Task<> Init() = 0;
};
struct IInGameStoryStatsWidget : IStoryPanel
{
    using Factory = StoryWidgetFactory<IInGameStoryStatsWidget>;
};
struct IStoryChronicleWidget : IStoryPanel
{
    using Factory = StoryWidgetFactory<IStoryChronicleWidget>;
};

// Short notices that come and go by themselves, one under the other. It fills the screen and takes no taps.
class IPopupController
{
public:
    using Factory = StoryWidgetFactory<IPopupController>;
    virtual ~IPopupController() = default;
    // The icon's path as the content names it; may be empty.
    virtual void BuildPopup(const QString& text, const QString& imagePath) = 0;
};

} // namespace Code
