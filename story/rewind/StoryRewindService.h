#pragma once

#include "platform/Observable.h"
#include "story/rewind/IStoryRewindService.h"

namespace Code {

enum class RewindFactor
{
    None = 0,
    Small = 1,
    Medium = 2,
    Large = 3
};

// Whether the story turns its pages by itself, and how fast.
class StoryRewindService : public IStoryRewindService
{
public:
    void Rewind(RewindFactor factor);
    void StopRewind() { Rewind(RewindFactor::None); }

    // The panel with the speeds is at the upper edge of the story. Whatever else comes there makes room for it.
    Observable<bool> IsPanelVisible;
    // Auto-advance has just stopped at a question. A tap now was meant to stop it before that, and answers nothing.
    Observable<bool> IsJustOver;

    RewindFactor Factor() const { return _factor; }
    bool IsRewindActive() const override { return _factor != RewindFactor::None; }
    bool IsSkippingAnimationInRewind() const override { return _factor >= RewindFactor::Medium; }
    Seconds GetPause(std::optional<qsizetype> letters) const override;

private:
    RewindFactor _factor = RewindFactor::None;
};

} // namespace Code
