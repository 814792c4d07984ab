#include "story/screen/SlideBackgrounds.h"

#include "content/IAsyncSpriteCreateService.h"
#include "platform/Log.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/IRelationController.h"

namespace Code {

void SlideBackgrounds::Construct(
    IGameplayService& gameplay, IRelationController& relations, IAsyncSpriteCreateService& sprites)
{
    _gameplay = &gameplay;
    _relations = &relations;
    _sprites = &sprites;
}

QString SlideBackgrounds::GetBackgroundLayerImagePath(const SlideModel& slide) const
{
    const auto isPassed = [this](const ConditionModel& condition) {
        return condition.IsPassCondition(
            _relations->GetRelationsWithCharacter(_gameplay->currentChapterId(), condition.CharId));
    };
    const auto found = std::ranges::find_if(slide.backgroundsConditions,
        [&](const auto& background) { return std::ranges::all_of(background.Conditions, isPassed); });
    return found == slide.backgroundsConditions.end() ? slide.backgroundPath : found->Background;
}

Task<QImage> SlideBackgrounds::Load(Shared<SlideModel> slide, std::stop_token stop)
{
    const auto path = GetBackgroundLayerImagePath(*slide);
    QImage picture;
    try {
        if (!path.isEmpty())
            picture = co_await _sprites->CreateSpriteFromPath(path, AssetsGroups::Story, stop);
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        Log::Error("[SlideBackgrounds] " + path + " could not be loaded: " + error.what());
    }
    ThrowIfStopped(stop);
    _shown = path;
    co_return picture;
}

} // namespace Code
