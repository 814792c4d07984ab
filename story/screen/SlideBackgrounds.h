#pragma once

#include "platform/Task.h"
#include "story/model/SlideModel.h"

#include <QImage>

namespace Code {

class IGameplayService;
class IAsyncSpriteCreateService;
class IRelationController;

// Which picture lies behind a slide.
class SlideBackgrounds
{
public:
    void Construct(IGameplayService& gameplay, IRelationController& relations, IAsyncSpriteCreateService& sprites);

    // The first whose conditions hold, else the slide's own.
    QString GetBackgroundLayerImagePath(const SlideModel& slide) const;
    // Another than the one loaded last.
    bool IsChanged(const SlideModel& slide) const { return GetBackgroundLayerImagePath(slide) != _shown; }
    // Null when it can't be had: a gap stays a gap.
    Task<QImage> Load(Shared<SlideModel> slide, std::stop_token stop);

private:
    IGameplayService* _gameplay = nullptr;
    IRelationController* _relations = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;
    QString _shown;
};

} // namespace Code
