/*
 * Looks for a slide's film and plays it, or takes the video layer away and lets a cutscene's
 * background zoom.
 */
#include "story/screen/CutsceneVideo.h"

#include "content/IAssetBundleService.h"
#include "core/CutsceneSettings.h"
#include "platform/SettledWithin.h"
#include "story/gameplay/OpenStory.h"
#include "story/stage/BackgroundCompositionSystem.h"

namespace Code {

void CutsceneVideo::Construct(const OpenStory& open, IAssetBundleService& bundles, const CutsceneSettings& settings)
{
    _open = &open;
    _bundles = &bundles;
    _settings = &settings;
}

Task<> CutsceneVideo::Show(BackgroundCompositionSystem& background, const SlideModel& slide, std::stop_token stop)
{
    constexpr Seconds untilItMoves = 0.5s, patience = 15s;
    const bool hasFilm = slide.cutscene && std::ranges::count(_settings->Stories, _open->currentStoryId()) > 0;
    // The stage may be destroyed during the wait of up to 15 s, so it is held by a Ref and tested
    // afterwards.
    const Ref stage(&background);
    const auto film = hasFilm ? _bundles->GetVideoClip(slide.id) : Finished(QString());
    co_await SettledWithin(patience, film, stop);
    if (!stage)
        co_return;
    // The wait can end with the film still loading, hence IsDone before Result. Late, failed and
    // absent films all become an empty path.
    const auto clip = film.IsDone() && !film.IsFailed() ? film.Result() : QString();
    if (clip.isEmpty())
        stage->DeleteVideoLayer();
    else if (co_await stage->SetAndPlayVideoClip(clip))
        co_return co_await Delay(untilItMoves, stop);
    // Also reached when a clip was found but didn't start: the cutscene then zooms like one
    // without a film.
    ThrowIfStopped(stop);
    if (slide.cutscene)
        stage->ZoomAnim();
}

} // namespace Code
