#pragma once

#include "platform/Container.h"
#include "platform/Event.h"
#include "platform/FrameLoop.h"

namespace Code {

class IStoryRewindService;
class SlideDisplay;
class SlideLine;
class SlideTexts;
class StoryLoop;

// Turns the page by itself once its line has been read, where the reader has asked for that.
class AutoAdvance : public IDisposable
{
public:
    void Construct(StoryLoop& loop, const SlideDisplay& display, SlideLine& line, const SlideTexts& texts,
        IStoryRewindService* rewind);
    void Dispose() override { _subscriptions.EndAll(); }

    void Begin();
    // To be called when a slide stands there as a whole: sets how long it stays.
    void WindUp();

private:
    void Hurry();
    void Advance();

    StoryLoop* _loop = nullptr;
    const SlideDisplay* _display = nullptr;
    SlideLine* _line = nullptr;
    const SlideTexts* _texts = nullptr;
    IStoryRewindService* _rewind = nullptr;

    Seconds _left{};
    Subscriptions _subscriptions;
};

} // namespace Code
