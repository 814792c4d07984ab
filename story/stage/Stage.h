#pragma once

#include "story/stage/BackgroundCompositionSystem.h"
#include "story/stage/effects/OverlayFlashEffect.h"

namespace Code {

// Where a story plays: the background, the people that a template puts into it, and what is done to both.
//
//     _stage->Prepare(*slide);
//     co_await _stage->Background().ConfigureLayers(layers, true); // where they have changed
//     _stage->Show(slide, isNewBackground);
class Stage : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::BackgroundCompositionSystem* _background MEMBER _background)
    Q_PROPERTY(Code::EffectManager* _effectManager MEMBER _effectManager)
    Q_PROPERTY(Code::OverlayFlashEffect* _flash MEMBER _flash)
    Q_PROPERTY(QVariantMap _particleTypes MEMBER _particleTypes) // their templates, by number
    QML_NAMED_ELEMENT(StageBehaviour)
public:
    // To be called before the first slide, with the one whose zoom points the reader saw last, if any.
    void Initialize(const SlideModel* slideWithZoom);

    // To be called before anything else of a slide: ends what can't go on there.
    void Prepare(const SlideModel& slide);
    // Starts the slide's effects, and brings the view to where the slide wants it.
    void Show(Shared<SlideModel> slide, bool isNewBackground);
    // The flash, which lies over the whole screen.
    void SetOverlayEffect(const EffectsParams& request);
    // Shows the particles that are asked for, as far as there are such. What runs already goes on.
    void UpdateParticles(const BackgroundParticlesArgs& args) const;
    void SetVignette(EffectImpactLevel level) { _effectManager->SetActiveAllEffect(level); }
    void HideVignette(bool isHidden) { _effectManager->Hide(isHidden); }
    static constexpr Seconds GreyTime = 1s;
    // For a chapter's end: all colour goes, and nothing moves any more. The next slide brings both back.
    void TurnGrey();

    BackgroundCompositionSystem& Background() { return *_background; }
    // For the save: the slide whose zoom points still lead the view.
    std::optional<int> LastSlideWithZoom() const { return _lastSlideWithZoom; }

private:
    void SetEffects(const SlideModel& slide);
    void SetPosition(const SlideModel& slide, bool isNewBackground);

    BackgroundCompositionSystem* _background = nullptr;
    EffectManager* _effectManager = nullptr;
    OverlayFlashEffect* _flash = nullptr;
    QVariantMap _particleTypes;

    Shared<SlideModel> _slide;   // on show
    bool _isLedByPoints = false; // its view, by zoom points
    std::optional<int> _lastSlideWithZoom;
    BackgroundPos _lastPos = BackgroundPos::Default;
};

} // namespace Code
