#pragma once

#include "story/model/SlideModel.h"

namespace Code {

class SignalBus;
struct OpenStory;

// Tells everybody that a chapter begins, once its first slide stands.
class ChapterStart
{
public:
    void Construct(const OpenStory& open, SignalBus& signalBus);

    // With which slide the reader comes in: only with the first one does the chapter begin.
    void ComeIn(const SlideModel& slide);
    void NoteShown();

private:
    const OpenStory* _open = nullptr;
    SignalBus* _signalBus = nullptr;
    bool _isUntold = false;
};

} // namespace Code
