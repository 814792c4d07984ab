#pragma once

#include "platform/Behaviour.h"
#include "platform/Task.h"
#include "story/stage/BackgroundParticles.h"
#include "story/stage/SlideBackground.h"
#include "story/stage/effects/EffectsParams.h"
#include "story/stage/zoom/ZoomAnimationInfo.h"

namespace Code {

// The background of a story or a wardrobe. In QML it is a BackgroundCompositionSystem; the story screen takes the whole
// Stage, which also has a place for people, the vignette and the flash.
//
// Positions count from the middle, y upwards, in units of the canvas.
class BackgroundCompositionSystem : public Behaviour
{
    Q_OBJECT
    QML_NAMED_ELEMENT(BackgroundCompositionSystemBehaviour)
public:
    // Once, before the first slide: the journey that the save remembers, if any.
    void Initialize(std::optional<ZoomAnimationInfo> lastZoom);

    // Ends when the new picture is on the stage; with animation, layers that changed over the same base picture then
    // still fade for half a second. Of several calls the newest counts, and the others end with it. Without groups
    // nothing changes.
    Task<> ConfigureLayers(std::vector<BackLayerGroup> groups, bool withAnimation);
    Task<> SetSprites(BackgroundArgs args, bool withAnimation);
    Task<> SetSpriteInstantly(BackgroundArgs args);
    // Throws std::invalid_argument when there is none yet.
    BackgroundArgs GetSprite() const;

    QPointF GetBackgroundPosition() const;
    void SetZeroPosition();
    void SetBackgroundPosition(BackgroundPos pos, bool isNewSystem);
    // A second's slide.
    void StartMoveAnimation(BackgroundPos pos, bool isNewSystem);

    double GetLocalSize() const;
    void SetLocalSize(double scale);
    // Back to its own size, within 8 seconds.
    void ZoomAnim();

    // True when the slide's zoom points, or those of an earlier one, have the say over the position.
    bool TryStartMoveToPointAnimation(SlideModel& slide, bool allowsZooming, std::optional<int>& slideWithZoom);
    // Before anything else of a new slide.
    void StopAnimation(const SlideModel* previous, const SlideModel* next, bool allowsZooming);

    // They reach the main picture only, not the people. `Flash` is for the OverlayFlashEffect.
    void SetEffects(const EffectsParams& effects);
    // `Grayscale` takes the colour from the whole picture; SetEffects gives it back when it stops Grayscale.
    void SetPostProcessEffect(const EffectsParams& effects);

    BackgroundParticlesArgs Create(bool areParticlesEnabled, std::vector<int> particleTypes, bool forceStop);

    // For the one slide that has a song.
    void CheckAndShowSubtitlesOnSlide(int storyId, const SlideModel& slide);
    void StopSubtitles();
};

} // namespace Code
