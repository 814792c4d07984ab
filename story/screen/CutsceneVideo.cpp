#include "story/screen/CutsceneVideo.h"

#include "content/IAssetBundleService.h"
#include "core/CutsceneSettings.h"
#include "platform/FrameLoop.h"
#include "story/gameplay/IGameplayService.h"
#include "story/stage/BackgroundCompositionSystem.h"

namespace Code {

void CutsceneVideo::Construct(
    IGameplayService& gameplay, IAssetBundleService& bundles, const CutsceneSettings& settings)
{
    _gameplay = &gameplay;
    _bundles = &bundles;
    _settings = &settings;
}

Task<> CutsceneVideo::Show(BackgroundCompositionSystem& background, const SlideModel& slide, std::stop_token stop)
{
    constexpr Seconds untilItMoves = 0.5s;
    const bool hasFilm = slide.cutscene && std::ranges::count(_settings->Stories, _gameplay->currentStoryId()) > 0;
    const Ref stage(&background);
    const auto clip = hasFilm ? co_await Within(_bundles->GetVideoClip(slide.id), stop) : QString();
    if (!stage)
        co_return;
    if (clip.isEmpty())
        stage->DeleteVideoLayer();
    else if (co_await stage->SetAndPlayVideoClip(clip))
        co_await Delay(untilItMoves, stop);
}

} // namespace Code
