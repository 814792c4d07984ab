#pragma once

#include "platform/RectNode.h"
#include "story/stage/BackgroundLayer.h"
#include "story/stage/BackgroundParticles.h"

#include <QQmlComponent>

namespace Code {

class IAnimatedLayerService;

// The pictures of a background, the main one at the bottom, under one root that moves and scales them all.
class BackgroundComposition : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::RectNode* _root MEMBER _root)
    Q_PROPERTY(QQmlComponent* _layerPrefab MEMBER _layerPrefab)
    Q_PROPERTY(QImage image READ Image NOTIFY imageChanged)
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

    RectNode& Root() { return *_root; }
    QImage Image() const { return _backgroundLayer ? _backgroundLayer->Image() : QImage(); }

signals:
    void imageChanged();

private:
    BackgroundLayer& MainLayer();
    BackgroundLayer& CreateLayer();

    IAnimatedLayerService* _animatedLayerService = nullptr;
    RectNode* _root = nullptr;
    QQmlComponent* _layerPrefab = nullptr;
    BackgroundLayer* _backgroundLayer = nullptr;
    std::vector<Ref<Behaviour>> _upperLayers; // pictures and animations over the main one
    std::map<int, BackgroundParticlesTypeContainer*> _particlesLayers;
};

} // namespace Code
