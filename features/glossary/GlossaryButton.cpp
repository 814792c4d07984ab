#include "features/glossary/GlossaryButton.h"

#include "story/gameplay/IGameplayService.h"
#include "story/screen/IStoryScreen.h"

namespace Code {

void GlossaryButton::Construct(GlossaryWidget::Factory& widgets, IStoryScreen& screen, IGameplayService& gameplay)
{
    _widgets = &widgets;
    _screen = &screen;
    _gameplay = &gameplay;
}

void GlossaryButton::Begin(IStoryMenuBar& bar)
{
    if (!_gameplay->IsGlossarySupported() || FindOwnTemplate(*_gameplay, "GlossaryWidget").isEmpty())
        return;
    bar.ChangeButtonActivity(MenuBarButton::Glossary, true);
    bar.ChangeButtonInteractable(MenuBarButton::Glossary, true);
    _bar = &bar;
    _clicks = bar.ClickEvent.Subscribe([this](MenuBarButton button) {
        if (button == MenuBarButton::Glossary && !_glossary)
            OpenGlossary();
    });
}

void GlossaryButton::OpenGlossary()
{
    _glossary = &_widgets->Create(*ElementOf(*_bar).parentItem());
    // The bar would shine through.
    QObject::connect(_glossary.Get(), &QObject::destroyed, _glossary.Get(),
        [hold = _screen->Hold(), hiddenBar = _bar->KeepHidden()] {});
}

} // namespace Code
