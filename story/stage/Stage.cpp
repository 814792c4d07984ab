/*
 * Leads the background, the flash and the particles from one slide to the next. Prepare ends what
 * the former slide left running; Show then sets effects and position, and stores the new slide
 * only afterwards, because both steps still compare it with the former one. Where the view stands
 * is carried over in _lastPos, _isLedByPoints and _lastSlideWithZoom.
 */
#include "story/stage/Stage.h"

namespace Code {

namespace {

bool IsZoomingPossible(const SlideModel& slide)
{
    return slide.BackgroundZoomState != 0 && !slide.BackgroundsZoomPoints.empty();
}

} // namespace

void Stage::Initialize(const SlideModel* slideWithZoom)
{
    std::optional<ZoomAnimationInfo> lastZoom;
    if (slideWithZoom && IsZoomingPossible(*slideWithZoom))
        lastZoom.emplace(*slideWithZoom);
    // A zoom that is home counts as none, so neither the background nor the save gets it.
    if (lastZoom && lastZoom->IsHome())
        lastZoom.reset();
    _lastSlideWithZoom = lastZoom ? std::optional(slideWithZoom->id) : std::nullopt;
    _background->Initialize(std::move(lastZoom));
}

void Stage::Prepare(const SlideModel& slide)
{
    // Takes back what TurnGrey switched off.
    _background->setEnabled(true);
    _background->StopAnimation(_slide ? std::optional(_isLedByPoints) : std::nullopt, slide, IsZoomingPossible(slide));
    _background->StopSubtitles();
}

void Stage::Show(Shared<SlideModel> slide, bool isNewBackground)
{
    SetEffects(*slide);
    SetPosition(*slide, isNewBackground);
    _slide = std::move(slide);
}

void Stage::SetEffects(const SlideModel& slide)
{
    auto effects = EffectsParamsConfigurator::Calculate(
        _slide ? _slide->Effects : std::nullopt, slide.Effects, true, slide.CharacterDelaySeconds / 3.f);
    // Asked for at every slide, so that the colour returns after TurnGrey.
    effects = EffectsParamsBuilder::WithStop(effects, StopMask::Grayscale);
    _background->SetEffects(effects);
    SetOverlayEffect(effects);
}

void Stage::SetOverlayEffect(const EffectsParams& request)
{
    if (request.Flash)
        _flash->Init(*request.Flash);
    // Comes after the start, so a request with both ends without a flash.
    if (Contains(request.Stop, StopMask::FlashOverlay))
        _flash->Stop();
}

void Stage::UpdateParticles(const BackgroundParticlesArgs& args) const
{
    // Types without a template are passed over. When particles are disabled the list stays empty,
    // but is still handed on.
    ParticlesTemplates wanted;
    if (args.AreParticlesEnabled)
        for (const int type : args.ParticleTypes)
            if (auto* look = _particleTypes.value(QString::number(type)).value<QQmlComponent*>())
                wanted.emplace(type, look);
    args.UpdateParticles(wanted, args.ForceStop);
}

void Stage::SetPosition(const SlideModel& slide, bool isNewBackground)
{
    // The former value is needed below: when zoom points led the view until now and no longer do,
    // it has to go back to the last position.
    const bool wasLedByPoints = std::exchange(
        _isLedByPoints, _background->TryStartMoveToPointAnimation(slide, IsZoomingPossible(slide), _lastSlideWithZoom));
    if (_isLedByPoints)
        return;
    const auto wanted = BackgroundPos(slide.slideBackgroundPos);
    const bool isAsked = wanted != BackgroundPos::Default;
    // There is nothing to move from, so the position is set directly. A slide that asks for none
    // gets the main one: Default with a main position of Right makes _lastPos Right.
    if (isNewBackground || !_slide) {
        _lastPos = isAsked ? wanted : BackgroundPos(slide.mainBackgroundPos);
        _background->SetBackgroundPosition(_lastPos, true);
    } else if (isAsked && wanted != _lastPos) {
        // Asking for the position that already holds starts no move, unless zoom points have led
        // the view away from it.
        _lastPos = wanted;
        _background->StartMoveAnimation(_lastPos, true);
    } else if (wasLedByPoints && _lastPos != BackgroundPos::Default) {
        _background->StartMoveAnimation(_lastPos, true);
    }
}

void Stage::TurnGrey()
{
    _background->SetPostProcessEffect(EffectsParamsBuilder::WithGrayscale({}, 1, GreyTime.count()));
    _background->setEnabled(false);
}

} // namespace Code
