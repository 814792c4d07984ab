#pragma once

#include "platform/Task.h"
#include "story/model/SlideModel.h"

namespace Code {

class ActorBuilder;
class IRelationController;

// Who stays on the stage from one slide to the next, who only changes their face, and who comes and goes.
class SlideActors
{
public:
    // What has to happen for a slide, seen from the one before it.
    enum class Change
    {
        None,
        Emotion,
        Whole
    };
    static Change Compare(const SlideModel& before, const SlideModel& now);

    void Construct(IRelationController& relations) { _relations = &relations; }
    // To be called before the new slide's line comes: those who can't stay leave.
    void RemoveOld(ActorBuilder& stage, const SlideModel& now, bool withAnimation);
    // Empties the stage, where somebody else has stood meanwhile, or the same person in other clothes.
    void Clear(ActorBuilder& stage);
    Task<> Show(ActorBuilder& stage, Shared<SlideModel> now, bool withAnimation, std::stop_token stop);

private:
    IRelationController* _relations = nullptr;

    Shared<SlideModel> _shown; // whose person stands there
    int _shownRevision = 0;    // of the points, which decide what people wear
    bool _isLeaving = false;
};

} // namespace Code
