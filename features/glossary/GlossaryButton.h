#pragma once

#include "features/glossary/GlossaryWidget.h"
#include "story/screen/IStoryMenuBar.h"

namespace Code {

class IStoryScreen;

// The menu bar's way to the glossary; open in stories that have one and bring a template for it.
class GlossaryButton : public IStoryMenuBarUser
{
public:
    void Construct(GlossaryWidget::Factory& widgets, IStoryScreen& screen, const OpenStory& open);
    void Begin(IStoryMenuBar& bar) override;

private:
    void OpenGlossary();

    GlossaryWidget::Factory* _widgets = nullptr;
    IStoryScreen* _screen = nullptr;
    const OpenStory* _open = nullptr;
    Ref<IStoryMenuBar> _bar;
    Ref<GlossaryWidget> _glossary;
    Subscription _clicks;
};

} // namespace Code
