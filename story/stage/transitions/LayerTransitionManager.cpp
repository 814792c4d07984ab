/*
 * Mixes a layer's old picture into its new one over time. TransitionAsync rents a target, hands it
 * to the adapter and lets a tween apply the effect to it; Finish then puts the plain picture in
 * its place and gives the target back. The map holds a layer's tween from start to Finish, so its
 * entries are the running changes.
 */
#include "story/stage/transitions/LayerTransitionManager.h"

#include "story/stage/transitions/TransitionEffectFactory.h"

namespace Code {

Task<> LayerTransitionManager::TransitionAsync(TransitionRequest request)
{
    const int layer = request.LayerIndex;
    // Must come before the old picture is read: a running change ends here, so the next starts
    // from its final picture.
    CompleteLayer(layer);
    auto& effect = _effectFactory.Get(request.Type);
    const QImage before = _adapter.GetLayerTexture(layer).Image, now = request.NewTexture;
    // An empty layer has no size yet, so the new picture's counts.
    const auto target = _rtPool.Rent(before.isNull() ? now.size() : _adapter.GetLayerTextureSize(layer));
    effect.Apply(before, now, 0, *target);
    _adapter.SetLayerTexture(layer, {now, target});

    auto& tween = _activeTransitions[layer];
    tween.Wait(request.Delay)
        .Then(
            0, 1, request.Duration,
            [&effect, before, now, target](double progress) { effect.Apply(before, now, progress, *target); },
            request.Ease)
        .Then([this, layer, now] { Finish(layer, now); });
    return Tween(tween).Start({}).Ended();
}

void LayerTransitionManager::Finish(int layerIndex, const QImage& picture)
{
    const auto target = _adapter.GetLayerTexture(layerIndex).Target;
    // Before the return, which empties the target: the layer would go blank otherwise.
    _adapter.SetLayerTexture(layerIndex, {picture, {}});
    _rtPool.Return(target);
    _activeTransitions.erase(layerIndex);
}

Task<> LayerTransitionManager::TransitionAsync(std::vector<TransitionRequest> requests)
{
    std::vector<Task<>> running;
    for (auto& request : requests)
        running.push_back(TransitionAsync(std::move(request)));
    return WhenAll(std::move(running));
}

void LayerTransitionManager::CompleteLayer(int layerIndex)
{
    if (const auto found = _activeTransitions.find(layerIndex); found != _activeTransitions.end())
        Tween(found->second).Complete();
}

void LayerTransitionManager::CompleteAll()
{
    while (!_activeTransitions.empty())
        CompleteLayer(_activeTransitions.begin()->first);
}

} // namespace Code
