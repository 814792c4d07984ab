/*
 * ComeIn notes whether the reader enters at the front slide, and the next NoteShown then fires
 * StartChapterSignal.
 */
#include "story/screen/ChapterStart.h"

#include "platform/SignalBus.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/gameplay/OpenStory.h"

namespace Code {

void ChapterStart::Construct(const OpenStory& open, SignalBus& signalBus)
{
    _open = &open;
    _signalBus = &signalBus;
}

void ChapterStart::ComeIn(const SlideModel& slide)
{
    const auto& slides = *_open->slides;
    _isUntold = !slides.empty() && slides.front() && slides.front()->id == slide.id;
}

void ChapterStart::NoteShown()
{
    // The flag is cleared as it is read: after one ComeIn, further calls fire nothing.
    if (!std::exchange(_isUntold, false))
        return;
    const auto& chapter = _open->currentChapter;
    _signalBus->Fire(StartChapterSignal{_open->currentStoryId(), chapter->id, chapter->name, chapter->order});
}

} // namespace Code
