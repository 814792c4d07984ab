#pragma once

#include "platform/RectNode.h"
#include "story/stage/AnimatedBackgroundCompositionSystem.h"
#include "story/stage/particles/BackgroundParticles.h"
#include "story/stage/video/VideoPlayerManager.h"

#include <QQmlComponent>

namespace Code {

class IAnimatedLayerService;

// The pictures of a background, the main one at the bottom, under one root that moves and scales them all.
class BackgroundComposition : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::RectNode* _root MEMBER _root)
    Q_PROPERTY(QQuickItem* _front MEMBER _front)
    Q_PROPERTY(QQmlComponent* _layerPrefab MEMBER _layerPrefab)
    Q_PROPERTY(QQmlComponent* _videoClipLayerPrefab MEMBER _videoClipLayerPrefab)
    Q_PROPERTY(QImage image READ Image NOTIFY imageChanged)
    Q_PROPERTY(double aspect READ Aspect NOTIFY imageChanged) // its width, where its height is 1
    QML_NAMED_ELEMENT(BackgroundCompositionBehaviour)
public:
    void Construct(IAnimatedLayerService* animatedLayerService) { _animatedLayerService = animatedLayerService; }

    // Everything is ready before anything changes. What is shown already is not composed again.
    Task<> Configure(std::vector<BackLayerGroup> groups, bool withAnimation, std::stop_token stop);
    Task<> SetSprites(BackgroundSprites sprites, bool withAnimation, std::stop_token stop);
    const BackgroundSprites& GetSprites() { return MainLayer().GetSprites(); }
    QSizeF GetBaseLayerSize() { return MainLayer().size(); }
    void SetEffects(const EffectsParams& request) { MainLayer().SetEffects(request); }
    void SetParticlesLayers(const ParticlesTemplates& containers, bool forceStop);

    // Over all layers; made on first use.
    VideoPlayerManager& VideoClipLayer();
    bool IsVideoClipPlaying() const { return _videoClipLayer && _videoClipLayer->IsPlaying(); }
    // The film fades, and what is behind it by then comes through.
    void DestroyVideoClipLayer(Seconds fade);

    RectNode& Root() { return *_root; }
    QImage Image() const { return _backgroundLayer ? _backgroundLayer->Image() : QImage(); }
    double Aspect() const { return _backgroundLayer ? _backgroundLayer->Aspect() : 0; }

signals:
    void imageChanged();

private:
    // A picture or an animation over the main one.
    struct UpperLayer
    {
        QString Path; // of several pictures the lowest one's
        QString Edition;
        std::optional<SpineSettingsModel> Settings;
        Ref<Behaviour> Item;
    };

    BackgroundLayer& MainLayer();
    BackgroundLayer& CreateLayer();

    IAnimatedLayerService* _animatedLayerService = nullptr;
    RectNode* _root = nullptr;
    QQuickItem* _front = nullptr; // for what belongs to the whole picture, whichever layers it has
    QQmlComponent* _layerPrefab = nullptr;
    QQmlComponent* _videoClipLayerPrefab = nullptr;
    Ref<VideoPlayerManager> _videoClipLayer;
    BackgroundLayer* _backgroundLayer = nullptr;
    AnimatedBackgroundCompositionSystem _layersAnimationSystem; // of the main one
    std::vector<UpperLayer> _upperLayers;
    std::map<int, BackgroundParticlesTypeContainer*> _particlesLayers;
};

} // namespace Code
