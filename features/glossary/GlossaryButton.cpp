/*
 * Switches on the glossary's button in the menu bar and opens the glossary over the story when it
 * is clicked.
 */
#include "features/glossary/GlossaryButton.h"

#include "story/gameplay/OpenStory.h"
#include "story/screen/IStoryScreen.h"

namespace Code {

void GlossaryButton::Construct(GlossaryWidget::Factory& widgets, IStoryScreen& screen, const OpenStory& open)
{
    _widgets = &widgets;
    _screen = &screen;
    _open = &open;
}

void GlossaryButton::Begin(IStoryMenuBar& bar)
{
    // Without support or a template nothing is subscribed, so OpenGlossary can't be reached and
    // the bar stays unset.
    if (!_open->IsGlossarySupported() || FindOwnTemplate(*_open, "GlossaryWidget").isEmpty())
        return;
    bar.ChangeButtonActivity(MenuBarButton::Glossary, true);
    bar.ChangeButtonInteractable(MenuBarButton::Glossary, true);
    _bar = &bar;
    _clicks = bar.ClickEvent.Subscribe([this](MenuBarButton button) {
        // While one glossary is held, further clicks open no second one.
        if (button == MenuBarButton::Glossary && !_glossary)
            OpenGlossary();
    });
}

void GlossaryButton::OpenGlossary()
{
    // It becomes a child of the bar's parent, not of the bar, which gets hidden.
    _glossary = &_widgets->Create(*ElementOf(*_bar).parentItem());
    _screen->CoverWhile(*_glossary);
    // The menu bar stays hidden until the glossary closes: it would shine through.
    QObject::connect(_glossary.Get(), &QObject::destroyed, _glossary.Get(), [hiddenBar = _bar->KeepHidden()] {});
}

} // namespace Code
