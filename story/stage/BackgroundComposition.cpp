/*
 * Builds and updates the items that make up a background: one lasting main layer, upper pictures
 * and animations over it, and a front item for film and particles. Configure first awaits every
 * image it needs and then changes the scene in one go, so a call cancelled while waiting leaves
 * the screen as it was. The main layer changes through the animation system, while upper layers
 * are matched by path with the old ones and then reused or replaced.
 */
#include "story/stage/BackgroundComposition.h"

#include "platform/Layout.h"
#include "story/stage/IAnimatedLayerService.h"

#include <QQmlContext>

namespace Code {

namespace {

bool IsPicture(const BackLayerGroup& group)
{
    return group.PartType == 0 || group.PartType == SlideBackInfo::Picture;
}

// Pictures without anything between them are all part of the main one.
void MergePictures(std::vector<BackLayerGroup>& groups)
{
    // Later code reads the first layer of a group without a check, so groups without layers must
    // go first.
    std::erase_if(groups, [](const auto& group) { return group.Layers.empty(); });
    // One group that is not a picture keeps all groups apart, since it needs its own place in the
    // order.
    if (!std::ranges::all_of(groups, IsPicture))
        return;
    while (groups.size() > 1) {
        std::ranges::move(groups[1].Layers, std::back_inserter(groups[0].Layers));
        groups.erase(groups.begin() + 1);
    }
}

void FadeIn(Behaviour& layer)
{
    Tween(0, 1, 0.5s, [&layer](double opacity) { layer.setOpacity(opacity); }).Start(layer.Life());
}

// Makes an item from a template and gives it to `parent`, which then owns it. The parent is set
// before completeCreate, so that whatever runs on completion already finds it. A template of
// another type than T is deleted and reported by an exception.
template <class T>
T& MakeFrom(QQmlComponent& look, QQuickItem& parent)
{
    auto* made = look.beginCreate(look.creationContext());
    auto* item = qobject_cast<T*>(made);
    if (!item) {
        delete made;
        throw std::runtime_error("a background's template fails: " + look.errorString().toStdString());
    }
    item->setParent(&parent);
    item->setParentItem(&parent);
    look.completeCreate();
    return *item;
}

} // namespace

BackgroundLayer& BackgroundComposition::CreateLayer()
{
    return MakeFrom<BackgroundLayer>(*_layerPrefab, *_root);
}

BackgroundLayer& BackgroundComposition::MainLayer()
{
    if (!_backgroundLayer) {
        _backgroundLayer = &CreateLayer();
        connect(_backgroundLayer, &BackgroundLayer::imageChanged, this, &BackgroundComposition::imageChanged);
    }
    return *_backgroundLayer;
}

Task<> BackgroundComposition::SetSprites(BackgroundSprites sprites, bool withAnimation, std::stop_token stop)
{
    // Nothing to show, or the same sprites again, leaves even a running fade alone.
    if (sprites.empty() || sprites == GetSprites())
        co_return;
    auto change = co_await _layersAnimationSystem.Prepare(MainLayer(), std::move(sprites), withAnimation, stop);
    _layersAnimationSystem.SetSpriteAnimated(MainLayer(), std::move(change));
}

Task<> BackgroundComposition::Configure(std::vector<BackLayerGroup> groups, bool withAnimation, std::stop_token stop)
{
    MergePictures(groups);
    const auto firstPictures = std::ranges::find_if(groups, IsPicture);
    const auto* main = firstPictures == groups.end() ? nullptr : &*firstPictures;
    std::optional<AnimatedBackgroundCompositionSystem::Change> change;
    std::vector<std::pair<BackgroundSprites, QImage>> upperPictures;
    // All waiting happens in this loop. From its end on nothing suspends, so no half-made state
    // can be seen or cancelled.
    for (const auto& group : groups) {
        const auto sprites = group.CollectSprites();
        if (&group != main && IsPicture(group))
            upperPictures.emplace_back(sprites, co_await ComposeSprites(sprites, stop));
        else if (&group == main && sprites != GetSprites())
            change = co_await _layersAnimationSystem.Prepare(MainLayer(), sprites, withAnimation, stop);
    }

    // Has to be worked out before SetSpriteAnimated, which replaces the sprites it compares with.
    const bool isSamePlace = main && !GetSprites().empty() && GetSprites().front().Path == main->Layers[0].Sprite.Path;
    if (change)
        _layersAnimationSystem.SetSpriteAnimated(MainLayer(), std::move(*change));
    auto old = std::exchange(_upperLayers, {});
    // In another place no old layer is matched, so all upper layers are made anew and come without
    // a fade of their own.
    const auto find = [&](const QString& path) {
        return isSamePlace ? std::ranges::find(old, path, &UpperLayer::Path) : old.end();
    };
    const auto add = [&](UpperLayer layer) {
        if (withAnimation && isSamePlace && find(layer.Path) == old.end()) // a layer that comes late
            FadeIn(*layer.Item);
        _upperLayers.push_back(std::move(layer));
    };
    auto picture = upperPictures.begin();
    for (const auto& group : groups) {
        if (&group == main)
            continue;
        if (IsPicture(group)) {
            // upperPictures was filled in the order of this loop, one entry for each upper picture
            // group. The iterator must move on even when the composed picture is null, or later
            // groups would get the wrong picture.
            const auto& [sprites, composed] = *picture++;
            if (composed.isNull())
                continue;
            auto& layer = CreateLayer();
            layer.SetSprites(sprites, composed);
            add({sprites.front().Path, {}, {}, &layer});
        } else if (group.PartType == SlideBackInfo::Animation && _animatedLayerService) {
            for (const auto& layer : group.Layers) {
                const auto& [skeleton, settings] = layer.SpineData;
                if (!skeleton)
                    continue;
                const auto same = find(layer.Sprite.Path);
                const bool isSame = same != old.end() && same->Settings == settings;
                if (isSame && same->Edition == layer.Sprite.Edition && same->Item) { // the same animation goes on
                    // New items come after their siblings, so a kept one must be raised too, or
                    // the order of the groups would be lost.
                    PutOnTop(*same->Item);
                    // The emptied entry has no Item, which saves the animation from the Destroy
                    // loop below.
                    _upperLayers.push_back(std::exchange(*same, {}));
                } else {
                    add({layer.Sprite.Path, layer.Sprite.Edition, settings,
                        &_animatedLayerService->CreateSpineAnimation(skeleton, settings, *_root)});
                }
            }
        }
    }
    // The old items go only now, when the new ones are in place, so there is no gap between them.
    for (const auto& layer : old)
        if (layer.Item)
            layer.Item->Destroy();
}

VideoPlayerManager& BackgroundComposition::VideoClipLayer()
{
    if (!_videoClipLayer)
        _videoClipLayer = Ref(&MakeFrom<VideoPlayerManager>(*_videoClipLayerPrefab, *_front));
    return *_videoClipLayer;
}

void BackgroundComposition::DestroyVideoClipLayer(Seconds fade)
{
    // The member is emptied at once: from here on no clip counts as playing, and VideoClipLayer
    // makes a new layer while the old one still fades.
    if (const auto layer = std::exchange(_videoClipLayer, {}))
        Tween(1, 0, fade, [layer](double opacity) {
            layer->setOpacity(opacity);
        }).Then([layer] {
              layer->Destroy();
          }).Start(layer->Life());
}

// Particles that are no longer wanted are disabled but stay in the map. When their id comes back,
// the same item is enabled again and the template is not used a second time.
void BackgroundComposition::SetParticlesLayers(const ParticlesTemplates& containers, bool forceStop)
{
    for (const auto& [id, particles] : _particlesLayers)
        if (!containers.contains(id))
            particles->Disable(forceStop);
    for (const auto& [id, look] : containers) {
        auto& particles = _particlesLayers[id];
        if (!particles)
            particles = &MakeFrom<BackgroundParticlesTypeContainer>(*look, *_front);
        PutOnTop(*particles);
        particles->Enable();
    }
}

} // namespace Code
