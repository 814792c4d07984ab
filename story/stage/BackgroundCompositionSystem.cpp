/*
 * Decides where the view stands on the background and how it moves there, by changing the position
 * and scale of the composition's root. Plain positions, slides to a side and journeys along zoom
 * points share the routine _moving, so a new movement ends the one before it; drawing back changes
 * only the scale and has a routine of its own. While _lastZoom is set, zoom points own the view
 * and drawing back keeps off the scale. When the picture or the window changes, the view is put
 * back from the remembered place or the last zoom point.
 */
#include "story/stage/BackgroundCompositionSystem.h"

#include <QQuickWindow>
#include <QSGRendererInterface>

namespace Code {

namespace {
constexpr double ColumnWidth = 1080; // a wider window shows more around the picture, not more of it
constexpr double Close = 1.5;
constexpr Seconds ShiftTime = 1s, ZoomTime = 8s, PointTime = 5s, PauseBetweenPoints = 2s;
} // namespace

Task<> BackgroundCompositionSystem::ConfigureLayers(std::vector<BackLayerGroup> groups, bool withAnimation)
{
    if (groups.empty())
        co_return;
    const auto& base = groups.front().Layers;
    const auto& shown = _backgroundComposition->GetSprites();
    // Compared before the wait, because the groups are moved away and the shown sprites change
    // during it. On an empty stage nothing counts as new.
    const bool isNew = !base.empty() && !shown.empty() && !(base.front().Sprite == shown.front());
    const bool isNewPlace = isNew && base.front().Sprite.Path != shown.front().Path;
    const auto stop = _configuring.Restart();
    // A newer call has cancelled this one, so the view is left to that call.
    if (co_await IsCancelled(_backgroundComposition->Configure(std::move(groups), withAnimation, stop)))
        co_return;
    if (isNewPlace) {
        // A journey belongs to the picture it was made for, so it jumps to its end instead of
        // travelling on over another place.
        FinishJourney();
        EndDrawingBack();
    } else if (isNew) { // the same picture, which comes late
        KeepView();
    }
}

Task<> BackgroundCompositionSystem::SetSprites(BackgroundArgs args, bool withAnimation)
{
    // Shares its routine with ConfigureLayers, so either one cancels the other's unfinished
    // change.
    const auto stop = _configuring.Restart();
    co_await IsCancelled(_backgroundComposition->SetSprites(args.Sprites(), withAnimation, stop));
}

double BackgroundCompositionSystem::ScreenWidth() const
{
    return std::min(width(), ColumnWidth);
}

// A picture narrower than the screen stands in the middle.
QPointF BackgroundCompositionSystem::GetPosition(BackgroundPos pos, bool isNewSystem)
{
    // What sticks out on each side. A picture 1500 wide in a window of 1200 counts against 1080
    // and leaves 210. Left then gives 210 with the new system and 180 with the old one, Right the
    // same below zero. Moving the picture to the right is what shows its left part.
    const double overhang = std::max(0., (_backgroundComposition->GetBaseLayerSize().width() - ScreenWidth()) / 2);
    const double shift = isNewSystem ? overhang : std::min(overhang, DEFAULT_SHIFT_DISTANCE);
    _targetPos = {pos == BackgroundPos::Center ? 0 : pos == BackgroundPos::Left ? shift : -shift, 0};
    // Remembered for later: StopAnimation jumps to _targetPos, and KeepView works the position out
    // again from _lastPlace.
    _lastPlace = {pos, isNewSystem};
    return _targetPos;
}

void BackgroundCompositionSystem::SetBackgroundPosition(BackgroundPos pos, bool isNewSystem)
{
    // A movement still running would overwrite the position with its next step.
    _moving.Stop();
    Root().SetAnchoredPosition(GetPosition(pos, isNewSystem));
}

void BackgroundCompositionSystem::StartMoveAnimation(BackgroundPos pos, bool isNewSystem)
{
    // Starts from where the view is now, so taking over from an unfinished movement makes no jump.
    Tween(
        GetBackgroundPosition(), GetPosition(pos, isNewSystem), ShiftTime,
        [this](QPointF now) { Root().SetAnchoredPosition(now); }, SmoothEase())
        .Start(_moving.Restart());
}

void BackgroundCompositionSystem::ZoomAnim()
{
    if (_lastZoom)
        return;
    SetLocalSize(Close);
    Tween(Close, 1, ZoomTime, [this](double scale) { SetLocalSize(scale); }).Start(_drawingBack.Restart());
}

void BackgroundCompositionSystem::EndDrawingBack()
{
    // The scale belongs to the zoom points then and must not be set back to 1.
    if (_lastZoom)
        return;
    _drawingBack.Stop();
    SetLocalSize(1);
}

bool BackgroundCompositionSystem::TryStartMoveToPointAnimation(
    const SlideModel& slide, bool allowsZooming, std::optional<int>& slideWithZoom)
{
    const bool isTravelling = !_journey.IsDone();
    // Without zooming the last points still lead until the view is home. Only when it is home and
    // no journey runs are they forgotten, and false hands the view back to plain positions. A view
    // that rests elsewhere is put on its last point again.
    if (!allowsZooming) {
        const bool isHome = !_lastZoom || _lastZoom->IsHome();
        if (isHome)
            slideWithZoom.reset();
        if (isHome && !isTravelling) {
            _lastZoom.reset();
            return false;
        }
        if (!isTravelling)
            ShowLastPoint();
        return true;
    }
    // The same points are already being travelled, so the journey goes on instead of starting
    // over.
    if (_lastZoom && _lastZoom->IsMatched(slide) && isTravelling)
        return true;
    slideWithZoom = slide.id;
    // Travel writes to _lastZoom when it ends, so this has to be set before the journey starts.
    _lastZoom.emplace(slide);
    // Drawing back and the journey would both write the scale.
    _drawingBack.Stop();
    _journey = Travel(slide.BackgroundsZoomPoints, _moving.Restart());
    Forget(_journey);
    return true;
}

Task<> BackgroundCompositionSystem::Travel(std::vector<ZoomPointModel> points, std::stop_token stop)
{
    for (const auto& point : points) {
        if (&point != &points.front())
            co_await Delay(PauseBetweenPoints, stop);
        // Worked out anew for each point, so a picture or window that changed size during the
        // journey counts from the next point on.
        const auto target = TargetOf(point);
        // Speed stretches the time: 2 makes it 10 seconds, while 0 or less keeps the usual 5.
        const auto time = PointTime * (point.Speed > 0 ? point.Speed : 1);
        co_await Tween(
            GetBackgroundPosition(), target.position, time, [this](QPointF now) { Root().SetAnchoredPosition(now); },
            SmoothEase())
            .And(
                GetLocalSize(), target.zoom, time, [this](double scale) { SetLocalSize(scale); }, SmoothEase())
            .Start(stop);
    }
    _lastZoom->AnimationState = ZoomAnimationState::Finished;
}

// A journey along zoom points goes on while slides change, and so does ZoomAnim. A slide with other points begins its
// journey where the view is by then.
void BackgroundCompositionSystem::StopAnimation(
    std::optional<bool> wasLedByPoints, const SlideModel& next, bool allowsZooming)
{
    // While points lead, the view stays where it is, and a journey is broken off only for a slide
    // with other points. In all other cases, the first slide included, an unfinished slide to a
    // side jumps to its end.
    if (wasLedByPoints && _lastZoom) {
        if (*wasLedByPoints && allowsZooming && !_lastZoom->IsMatched(next)) {
            _moving.Stop();
            _lastZoom->AnimationState = ZoomAnimationState::Interrupted;
        }
        return;
    }
    _moving.Stop();
    Root().SetAnchoredPosition(_targetPos);
}

ZoomTarget BackgroundCompositionSystem::TargetOf(const ZoomPointModel& point) const
{
    return ZoomTarget::Of(point, _backgroundComposition->GetBaseLayerSize(), ScreenWidth());
}

void BackgroundCompositionSystem::Place(const ZoomTarget& target)
{
    Root().SetAnchoredPosition(target.position);
    SetLocalSize(target.zoom);
}

void BackgroundCompositionSystem::ShowLastPoint()
{
    if (const auto* point = _lastZoom ? _lastZoom->GetLastPoint() : nullptr)
        Place(TargetOf(*point));
}

void BackgroundCompositionSystem::FinishJourney()
{
    // A journey starts only after _lastZoom is set, and TryStartMoveToPointAnimation does not
    // clear it while one runs, so it can be read below.
    if (_journey.IsDone())
        return;
    _moving.Stop();
    _lastZoom->AnimationState = ZoomAnimationState::Finished;
    ShowLastPoint();
}

Task<bool> BackgroundCompositionSystem::SetAndPlayVideoClip(QString clip)
{
    // The film needs a window with hardware rendering. Without it, or without a clip, the video
    // layer is not even created.
    const bool canShow =
        window() && window()->rendererInterface()->graphicsApi() != QSGRendererInterface::Software && !clip.isEmpty();
    const bool isPlaying = canShow && co_await _backgroundComposition->VideoClipLayer().Play(clip);
    if (isPlaying)
        EndDrawingBack(); // the film would move with the picture
    else
        DeleteVideoLayer();
    co_return isPlaying;
}

void BackgroundCompositionSystem::StopVideoClip()
{
    // Asking VideoClipLayer without this check would create a layer just to pause it.
    if (IsVideoClipPlaying())
        Forget(_backgroundComposition->VideoClipLayer().PauseAndShowLastFrameAsync());
}

void BackgroundCompositionSystem::CheckAndShowSubtitlesOnSlide(int storyId, const SlideModel& slide)
{
    if (_subtitlesManager && _subtitlesManager->CheckSubtitlesOnSlide(storyId, slide))
        _subtitlesManager->ShowSubtitles();
}

void BackgroundCompositionSystem::StopSubtitles()
{
    if (_subtitlesManager)
        _subtitlesManager->StopSubtitles();
}

void BackgroundCompositionSystem::SetEffects(const EffectsParams& effects)
{
    _backgroundComposition->SetEffects(effects);
    if (_postProcess && Contains(effects.Stop, StopMask::Grayscale))
        _postProcess->FadeToGrey(0, 0.3s);
}

void BackgroundCompositionSystem::SetPostProcessEffect(const EffectsParams& effects)
{
    if (_postProcess && effects.Grayscale)
        _postProcess->FadeToGrey(effects.Grayscale->Intensity, Seconds(effects.Grayscale->Duration));
}

BackgroundParticlesArgs BackgroundCompositionSystem::Create(
    bool areParticlesEnabled, std::vector<int> particleTypes, bool forceStop)
{
    return {areParticlesEnabled, forceStop, std::move(particleTypes),
        [composition = Ref(_backgroundComposition)](const ParticlesTemplates& containers, bool force) {
            if (composition)
                composition->SetParticlesLayers(containers, force);
        }};
}

void BackgroundCompositionSystem::geometryChange(const QRectF& now, const QRectF& before)
{
    Behaviour::geometryChange(now, before);
    // The size may change while the QML properties are still unset, so the composition can be
    // missing here.
    if (_backgroundComposition && now.size() != before.size())
        KeepView();
}

// Puts the view back to where it belongs when the window or the picture has another size.
void BackgroundCompositionSystem::KeepView()
{
    // A running journey sets the view itself at each step.
    if (!_journey.IsDone())
        return;
    if (_lastZoom)
        ShowLastPoint();
    else if (_lastPlace)
        SetBackgroundPosition(_lastPlace->first, _lastPlace->second);
}

} // namespace Code
