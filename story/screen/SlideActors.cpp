#include "story/screen/SlideActors.h"

#include "characters/actors/ActorBuilder.h"
#include "platform/FrameLoop.h"

namespace Code {

namespace {

bool HasPicture(const SlideCharacterModel& character)
{
    return character.id != 0 && (character.composite || !character.imagePath.isEmpty());
}

bool IsSameLayer(const SlideCharacterModel& a, const SlideCharacterModel& b, CharacterLayerEnum layer)
{
    const auto *one = a.GetBodyPartByLayerOrNull(layer), *other = b.GetBodyPartByLayerOrNull(layer);
    return one && other ? one->id == other->id : one == other;
}

} // namespace

SlideActors::Change SlideActors::Compare(const SlideModel& before, const SlideModel& now)
{
    using enum CharacterLayerEnum;
    const auto &old = before.character, &next = now.character;
    const auto isSame = [&](CharacterLayerEnum layer) { return IsSameLayer(old, next, layer); };
    const bool isSameLook = old.id == next.id && old.pos == next.pos && old.mirrored == next.mirrored &&
                            old.composite == next.composite && isSame(Body) && isSame(HairStyle) && isSame(Costume) &&
                            isSame(Accessory) && before.force_clothes == now.force_clothes &&
                            before.force_appearance == now.force_appearance &&
                            before.force_accessory == now.force_accessory && before.force_makeup == now.force_makeup &&
                            before.makeup_off == now.makeup_off;
    if (!isSameLook)
        return Change::Whole;
    return isSame(Emotion) && old.emotion == next.emotion && old.imagePath == next.imagePath ? Change::None
                                                                                             : Change::Emotion;
}

void SlideActors::RemoveOld(ActorBuilder& stage, const SlideModel* before, const SlideModel& now, bool withAnimation)
{
    const bool isStaying = before && HasPicture(now.character) && before->character.id == now.character.id &&
                           before->character.pos == now.character.pos && !now.HasBackgroundDelay;
    _isLeaving = stage.HasActor() && !isStaying;
    if (!_isLeaving)
        return;
    stage.RemoveActor(withAnimation);
    _isLeaving = withAnimation;
}

Task<> SlideActors::Show(ActorBuilder& stage, Shared<SlideModel> before, Shared<SlideModel> now, bool isRelationChanged,
    std::stop_token stop)
{
    constexpr Seconds slidingOut = 0.6s;
    if (!HasPicture(now->character))
        co_return;
    const auto change = before && stage.HasActor() ? Compare(*before, *now) : Change::Whole;
    if (change == Change::None && !isRelationChanged)
        co_return;
    if (change == Change::Emotion && !isRelationChanged) {
        co_await stage.ChangeActorEmotionOnSlide(now, stop);
        co_return ThrowIfStopped(stop);
    }
    if (std::exchange(_isLeaving, false))
        co_await Delay(slidingOut, stop);
    co_await stage.BuildActor({.Slide = now}, !stage.HasActor(), stop);
    ThrowIfStopped(stop);
}

} // namespace Code
