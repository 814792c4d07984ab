#pragma once

#include "platform/Container.h"
#include "platform/Event.h"
#include "platform/Task.h"

namespace Code {

class ChapterSlides;
class ILocalizationManager;
class SlideDisplay;
class SlideLine;
class StoryTranslation;
struct OpenStory;

// Keeps the story on show in the language that the player has chosen, also when they change it there.
class StoryLanguage : public IDisposable
{
public:
    void Construct(const OpenStory& open, ILocalizationManager& localization, StoryTranslation& translation,
        const ChapterSlides& slides, SlideDisplay& display, const SlideLine& line);
    void Dispose() override { _change.End(); }

    void Begin();

private:
    Task<> Translate();

    const OpenStory* _open = nullptr;
    ILocalizationManager* _localization = nullptr;
    StoryTranslation* _translation = nullptr;
    const ChapterSlides* _slides = nullptr;
    SlideDisplay* _display = nullptr;
    const SlideLine* _line = nullptr;
    Subscription _change;
};

} // namespace Code
