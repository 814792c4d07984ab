#pragma once

#include "platform/Behaviour.h"
#include "platform/Task.h"
#include "story/stage/BackgroundComposition.h"
#include "story/stage/subtitles/SubtitlesManager.h"
#include "story/stage/vignette/EffectManager.h"
#include "story/stage/zoom/ZoomAnimationInfo.h"

namespace Code {

// The background of a story or a wardrobe. In QML it is a BackgroundCompositionSystem; the story screen takes the whole
// Stage, which also has a place for people, the vignette and the flash.
//
// Positions count from the middle, y upwards, in units of the canvas.
class BackgroundCompositionSystem : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::BackgroundComposition* _backgroundComposition MEMBER _backgroundComposition)
    Q_PROPERTY(Code::EffectManager* _postProcess MEMBER _postProcess)              // may be missing
    Q_PROPERTY(Code::SubtitlesManager* _subtitlesManager MEMBER _subtitlesManager) // likewise
    QML_NAMED_ELEMENT(BackgroundCompositionSystemBehaviour)
public:
    // To be called once, before the first slide, with the journey along zoom points that the save remembers, if any.
    void Initialize(std::optional<ZoomAnimationInfo> lastZoom) { _lastZoom = std::move(lastZoom); }

    // Ends when the new picture is on the stage; with animation, layers that changed over the same base picture then
    // still fade for half a second. Of several calls the newest counts, and the others end without a change. Without
    // groups nothing changes.
    Task<> ConfigureLayers(std::vector<BackLayerGroup> groups, bool withAnimation);
    Task<> SetSprites(BackgroundArgs args, bool withAnimation);
    Task<> SetSpriteInstantly(BackgroundArgs args) { return SetSprites(std::move(args), false); }
    // Throws std::invalid_argument when there is none yet.
    BackgroundArgs GetSprite() const { return BackgroundArgs(_backgroundComposition->GetSprites()); }

    // All its layers as one.
    QImage Image() const { return _backgroundComposition->Image(); }

    QPointF GetBackgroundPosition() const { return Root().AnchoredPosition(); }
    void SetZeroPosition() { Root().SetAnchoredPosition({}); }
    void SetBackgroundPosition(BackgroundPos pos, bool isNewSystem);
    // Slides there within a second.
    void StartMoveAnimation(BackgroundPos pos, bool isNewSystem);

    double GetLocalSize() const { return Root().LocalScale().x(); }
    // The picture is close at first and draws back to its own size within 8 seconds. Nothing happens while zoom points
    // lead the view.
    void ZoomAnim();

    // True when zoom points lead the view: the slide's own, or those of an earlier one.
    bool TryStartMoveToPointAnimation(const SlideModel& slide, bool allowsZooming, std::optional<int>& slideWithZoom);
    // To be called before anything else of a new slide. `wasLedByPoints` tells whether zoom points led the view on the
    // slide before it, if there was one.
    void StopAnimation(std::optional<bool> wasLedByPoints, const SlideModel& next, bool allowsZooming);

    // True when the clip, a file, is on show. Else the picture is what it was.
    Task<bool> SetAndPlayVideoClip(QString clip);
    bool IsVideoClipPlaying() const { return _backgroundComposition->IsVideoClipPlaying(); }
    // It jumps to its end.
    void StopVideoClip();
    void DeleteVideoLayer(Seconds fade = {}) { _backgroundComposition->DestroyVideoClipLayer(fade); }

    // To be called before the slide's music starts. StopSubtitles comes before anything else of the next slide.
    void CheckAndShowSubtitlesOnSlide(int storyId, const SlideModel& slide);
    void StopSubtitles();

    // Effects on the main picture, not on the people. `Flash` is for the OverlayFlashEffect.
    void SetEffects(const EffectsParams& effects);
    // `Grayscale` takes the colour from the whole picture; SetEffects gives it back when it stops Grayscale.
    void SetPostProcessEffect(const EffectsParams& effects);

    BackgroundParticlesArgs Create(bool areParticlesEnabled, std::vector<int> particleTypes, bool forceStop);

protected:
    void geometryChange(const QRectF& now, const QRectF& before) override;

private:
    static constexpr double DEFAULT_SHIFT_DISTANCE = 180;

    RectNode& Root() const { return _backgroundComposition->Root(); }
    double ScreenWidth() const;
    void EndDrawingBack();
    void SetLocalSize(double scale) { Root().SetLocalScale(QVector2D(scale, scale)); }
    QPointF GetPosition(BackgroundPos pos, bool isNewSystem);
    void Place(const ZoomTarget& target);
    void KeepView();
    void ShowLastPoint();
    void FinishJourney();
    ZoomTarget TargetOf(const ZoomPointModel& point) const;
    Task<> Travel(std::vector<ZoomPointModel> points, std::stop_token stop);

    BackgroundComposition* _backgroundComposition = nullptr;
    EffectManager* _postProcess = nullptr;
    SubtitlesManager* _subtitlesManager = nullptr;
    QPointF _targetPos;
    std::optional<std::pair<BackgroundPos, bool>> _lastPlace;
    std::optional<ZoomAnimationInfo> _lastZoom;
    Task<> _journey = Finished();
    Routine _configuring, _moving, _drawingBack;
};

} // namespace Code
