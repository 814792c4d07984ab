/*
 * Has the open story translated and then shows the current slide again in the new language. This
 * happens at every change of locale, and once at the start if the story was opened in another one.
 */
#include "story/screen/StoryLanguage.h"

#include "core/ILocalizationManager.h"
#include "platform/LifeOf.h"
#include "story/gameplay/OpenStory.h"
#include "story/gameplay/StoryTranslation.h"
#include "story/screen/ChapterSlides.h"
#include "story/screen/SlideDisplay.h"
#include "story/screen/SlideLine.h"

namespace Code {

void StoryLanguage::Construct(const OpenStory& open, ILocalizationManager& localization, StoryTranslation& translation,
    const ChapterSlides& slides, SlideDisplay& display, const SlideLine& line)
{
    _open = &open;
    _localization = &localization;
    _translation = &translation;
    _slides = &slides;
    _display = &display;
    _line = &line;
}

void StoryLanguage::Begin()
{
    _change = _localization->OnLocaleChanged.Subscribe([this](const QString&) { Forget(Translate()); });
    if (_open->Locale != _localization->CurrentLocaleCode())
        Forget(Translate());
}

Task<> StoryLanguage::Translate()
{
    co_await _translation->Translate();
    // Showing the slide anew would replace the line or the things while one is being taken.
    co_await WaitUntil([this] { return !_line->IsChoosing(); }, LifeOf(*this));
    // Asked only after both waits, as the reader may have gone on meanwhile. With no slide on
    // show, or none of that id in the chapter, nothing happens.
    if (const auto& shown = _display->Current())
        if (const auto translated = _slides->Find(shown->id))
            _display->ShowTranslated(translated);
}

} // namespace Code
