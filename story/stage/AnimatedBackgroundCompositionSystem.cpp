/*
 * Turns one stack of pictures into another in two steps: Prepare composes the images while the
 * screen stays as it is, and SetSpriteAnimated then swaps them in without waiting. For a fade the
 * stack is taken apart into items on the base picture, one for each fading layer and one for each
 * run of layers between them. When the fade ends, the base shows the single composed picture again
 * and the items go.
 */
#include "story/stage/AnimatedBackgroundCompositionSystem.h"

#include <QQmlProperty>

namespace Code {

namespace {

constexpr Seconds FadeTime = 0.5s, FirstFadeTime = 0.6s;

BackgroundSprite At(const BackgroundSprites& sprites, size_t layer)
{
    return layer < sprites.size() ? sprites[layer] : BackgroundSprite();
}

} // namespace

// With another base picture no layer fades by itself. Otherwise a layer missing on one side counts
// as an empty sprite: from {A, B, C} to {A, D} the result is {1, 2}. Layer 0 is never in it.
std::vector<int> AnimatedBackgroundCompositionSystem::FindFading(
    const BackgroundSprites& old, const BackgroundSprites& now)
{
    if (old.empty() || now.empty() || !(old.front() == now.front()))
        return {};
    std::vector<int> fading;
    const size_t count = std::min(std::max(old.size(), now.size()), BackgroundLayer::MAX_LAYERS);
    for (size_t i = 1; i < count; ++i)
        if (!(At(old, i) == At(now, i)))
            fading.push_back(int(i));
    return fading;
}

Task<AnimatedBackgroundCompositionSystem::Change> AnimatedBackgroundCompositionSystem::Prepare(
    BackgroundLayer& layer, BackgroundSprites sprites, bool withAnimation, std::stop_token stop)
{
    Change change{.Sprites = std::move(sprites)};
    change.Composed = co_await ComposeSprites(change.Sprites, stop);
    change.IsFirst = withAnimation && layer.Image().isNull();
    if (!withAnimation || !layer.Picture().CanMix())
        co_return change;
    change.Fading = FindFading(layer.GetSprites(), change.Sprites);
    if (change.Fading.empty())
        co_return change;
    int lowest = 0;
    // Composes the run from `lowest` up to the fading layer, if there is one, then steps past that
    // layer. With 5 sprites and layer 2 fading, Still[0] holds layers 0 and 1, and Still[3] holds
    // layers 3 and 4.
    const auto keepBelow = [&](int layer) -> Task<> {
        const auto at = [&](int i) { return change.Sprites.begin() + std::min<size_t>(i, change.Sprites.size()); };
        if (at(lowest) < at(layer))
            change.Still[lowest] = co_await ComposeSprites({at(lowest), at(layer)}, stop);
        lowest = layer + 1;
    };
    for (const int fading : change.Fading)
        co_await keepBelow(fading);
    co_await keepBelow(BackgroundLayer::MAX_LAYERS);
    co_return change;
}

void AnimatedBackgroundCompositionSystem::SetSpriteAnimated(BackgroundLayer& layer, Change change)
{
    // A fade's last step sets its own composed picture and clears _laid, so the old fade has to
    // end before the new picture is set.
    _fade.Complete();
    const auto old = layer.GetSprites();
    layer.SetSprites(change.Sprites, change.Composed);
    if (change.IsFirst)
        Tween(0, 1, FirstFadeTime, [&layer](double opacity) {
            layer.Picture().setOpacity(opacity);
        }).Start(layer.Life());
    if (change.Fading.empty())
        return;
    auto& base = layer.Picture();
    // Layer 0 never fades, so a run starting at 0 is there and replaces the composed picture that
    // SetSprites has just put on the base.
    for (const auto& [lowest, picture] : change.Still)
        Lay(base, lowest).SetImage(picture);
    _fade = Tween();
    for (const int fading : change.Fading) {
        auto& item = Lay(base, fading);
        const QImage before = At(old, fading).Image, now = At(change.Sprites, fading).Image;
        _fade.And(
            0, 1, FadeTime, [=, &item](double progress) { item.Mix(before, now, progress); }, QEasingCurve::Linear);
    }
    _fade.Then([this, &base, composed = change.Composed] {
        base.SetImage(composed);
        _laid.clear();
    });
    _fade.Start(layer.Life());
}

// The lowest is the background's own picture, the others are items on it.
BackgroundPicture& AnimatedBackgroundCompositionSystem::Lay(BackgroundPicture& base, int layer)
{
    if (layer == 0)
        return base;
    auto& item = *_laid.emplace_back(std::make_unique<BackgroundPicture>());
    item.setParentItem(&base);
    // The still runs are laid before the fading layers, so the layer number, not the order of
    // creation, has to decide what lies on top.
    item.setZ(layer);
    QQmlProperty::write(&item, "anchors.fill", QVariant::fromValue<QQuickItem*>(&base));
    return item;
}

} // namespace Code
