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

    // The reader comes in with this slide.
    void ComeIn(const SlideModel& slide);
    void NoteShown();

private:
    const OpenStory* _open = nullptr;
    SignalBus* _signalBus = nullptr;
    bool _isUntold = false;
};

} // namespace Code
