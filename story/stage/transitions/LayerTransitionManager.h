#pragma once

#include "platform/Tween.h"
#include "story/stage/transitions/ILayerMaterialAdapter.h"
#include "story/stage/transitions/TransitionRequest.h"

#include <map>

namespace Code {

class TransitionEffectFactory;

// Changes layers one by one, or several at once. A layer that still changes gets its picture before it changes again.
class ILayerTransitionManager
{
public:
    virtual ~ILayerTransitionManager() = default;
    // End when the new pictures stand.
    virtual Task<> TransitionAsync(TransitionRequest request) = 0;
    virtual Task<> TransitionAsync(std::vector<TransitionRequest> requests) = 0;
    // At once.
    virtual void CompleteLayer(int layerIndex) = 0;
    virtual void CompleteAll() = 0;
    virtual bool IsTransitioning(int layerIndex) const = 0;
    virtual size_t ActiveTransitionCount() const = 0;
};

class LayerTransitionManager : public ILayerTransitionManager
{
public:
    LayerTransitionManager(
        ILayerMaterialAdapter& adapter, TransitionEffectFactory& effectFactory, RenderTexturePool& rtPool)
        : _adapter(adapter), _effectFactory(effectFactory), _rtPool(rtPool)
    {
    }
    ~LayerTransitionManager() override { CompleteAll(); }

    Task<> TransitionAsync(TransitionRequest request) override;
    Task<> TransitionAsync(std::vector<TransitionRequest> requests) override;
    void CompleteLayer(int layerIndex) override;
    void CompleteAll() override;
    bool IsTransitioning(int layerIndex) const override { return _activeTransitions.contains(layerIndex); }
    size_t ActiveTransitionCount() const override { return _activeTransitions.size(); }

private:
    void Finish(int layerIndex, const QImage& picture);

    ILayerMaterialAdapter& _adapter;
    TransitionEffectFactory& _effectFactory;
    RenderTexturePool& _rtPool;
    std::map<int, Tween> _activeTransitions; // by layer
};

} // namespace Code
