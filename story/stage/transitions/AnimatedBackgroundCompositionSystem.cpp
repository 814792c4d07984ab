/*
 * Changes a background's sprites, with a transition for each layer that differs. Prepare does the
 * waiting work first: it composes the whole picture and, where layers will change, the parts that
 * stay still. SetSpriteAnimated then takes the finished Change, sets the new sprites and starts
 * the transitions, after which the layers become one picture again.
 */
#include "story/stage/transitions/AnimatedBackgroundCompositionSystem.h"

namespace Code {

namespace {

BackgroundSprite At(const BackgroundSprites& sprites, size_t layer)
{
    return layer < sprites.size() ? sprites[layer] : BackgroundSprite();
}

} // namespace

std::vector<TransitionRequest> AnimatedBackgroundCompositionSystem::BuildRequests(
    const BackgroundSprites& old, const BackgroundSprites& now)
{
    // Only backgrounds with the same lowest sprite are changed layer by layer, so the requests
    // begin at 1.
    if (old.empty() || now.empty() || !(old.front() == now.front()))
        return {};
    std::vector<TransitionRequest> requests;
    const size_t count = std::min(std::max(old.size(), now.size()), BackgroundLayer::MAX_LAYERS);
    // A layer that one side lacks compares as an empty sprite: from three sprites to two, layer 2
    // gets a request with an empty image.
    for (size_t i = 1; i < count; ++i)
        if (const auto next = At(now, i); !(At(old, i) == next))
            requests.push_back({.LayerIndex = int(i), .NewTexture = next.Image});
    return requests;
}

Task<AnimatedBackgroundCompositionSystem::Change> AnimatedBackgroundCompositionSystem::Prepare(
    BackgroundLayer& layer, BackgroundSprites sprites, bool withAnimation, std::stop_token stop)
{
    Change change{.Sprites = std::move(sprites)};
    change.Composed = co_await ComposeSprites(change.Sprites, stop);
    change.IsFirst = withAnimation && layer.Image().isNull();
    if (!withAnimation || !layer.Picture().CanMix())
        co_return change;
    change.Requests = BuildRequests(layer.GetSprites(), change.Sprites);
    if (change.Requests.empty())
        co_return change;
    // Neighbours that don't change are drawn as one picture, kept at the lowest of their layers.
    // With changes at 2 and 3, sprites 0 and 1 go to layer 0, nothing lies between, and those from
    // 4 up go to layer 4. Positions are held to the list's end, as a request may name a layer that
    // the new sprites lack.
    int lowest = 0;
    const auto keepBelow = [&](int layer) -> Task<> {
        const auto at = [&](int i) { return change.Sprites.begin() + std::min<size_t>(i, change.Sprites.size()); };
        if (at(lowest) < at(layer))
            change.Still[lowest] = co_await ComposeSprites({at(lowest), at(layer)}, stop);
        lowest = layer + 1;
    };
    for (const auto& request : change.Requests)
        co_await keepBelow(request.LayerIndex);
    co_await keepBelow(BackgroundLayer::MAX_LAYERS);
    co_return change;
}

void AnimatedBackgroundCompositionSystem::SetSpriteAnimated(BackgroundLayer& layer, Change change)
{
    if (_manager)
        _manager->CompleteAll();
    // Copied before SetSprites replaces them, since the transitions start from the old images.
    const auto old = layer.GetSprites();
    layer.SetSprites(change.Sprites, change.Composed);
    if (change.IsFirst)
        Tween(0, 1, FadeIn, [&layer](double opacity) { layer.Picture().setOpacity(opacity); }).Start(layer.Life());
    if (change.Requests.empty())
        return;
    if (!_manager) {
        // The manager is given the adapter, so the adapter has to exist first.
        _adapter.emplace(layer.Picture());
        _manager.emplace(*_adapter, _effectFactory, _rtPool);
    }
    Forget(SetSpriteAnimatedAsync(old, std::move(change)));
}

Task<> AnimatedBackgroundCompositionSystem::SetSpriteAnimatedAsync(BackgroundSprites old, Change change)
{
    // The larger number leaves room both for layers that go and for those that come.
    _adapter->SetLayerCount(int(std::max(old.size(), change.Sprites.size())));
    for (const auto& [layer, picture] : change.Still)
        _adapter->SetLayerTexture(layer, {picture, {}});
    for (const auto& request : change.Requests)
        _adapter->SetLayerTexture(request.LayerIndex, {At(old, request.LayerIndex).Image, {}});
    co_await _manager->TransitionAsync(std::move(change.Requests));
    // Layer 0 gets the whole picture before the layers above it are dropped.
    _adapter->SetLayerTexture(0, {change.Composed, {}});
    _adapter->SetLayerCount(1);
}

} // namespace Code
