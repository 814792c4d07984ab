#pragma once

#include "platform/Ref.h"
#include "story/screen/IStoryPanels.h"

namespace Code {

class ChapterSteps;
class ChoicesService;
class IGoldRushService;
class IStoryWardrobe;
class SlideTexts;
class StoryScreenViewModelBinding;
struct SlideModel;

// The short notices over the story: those of slides, answers and changed points, and the one that a gold rush makes
// things free.
class StoryNotices : public IDisposable
{
public:
    void Construct(const SlideTexts& texts, ChapterSteps& steps, const ChoicesService& choices,
        const IStoryWardrobe& wardrobe, IPopupController::Factory& notices, IGoldRushService* goldRush);
    void Dispose() override { _subscriptions.EndAll(); }

    void Begin(StoryScreenViewModelBinding& screen);
    void Show(const QString& text);
    void TellOfGoldRush(const SlideModel& slide);

private:
    const SlideTexts* _texts = nullptr;
    ChapterSteps* _steps = nullptr;
    const ChoicesService* _choices = nullptr;
    const IStoryWardrobe* _wardrobe = nullptr;
    IPopupController::Factory* _notices = nullptr;
    IGoldRushService* _goldRush = nullptr;

    Ref<IPopupController> _shown;
    Subscriptions _subscriptions;
};

} // namespace Code
