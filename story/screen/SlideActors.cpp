/*
 * Brings a slide's person onto the stage with as little change as possible. RemoveOld has to come
 * first and sends away whoever can't stay. Show then compares the slide with the last one it
 * finished, and leaves the person alone, changes the face or builds them anew. The two share
 * _shown, whose person stands there, and _isLeaving, which makes Show wait until the old person is
 * out.
 */
#include "story/screen/SlideActors.h"

#include "characters/actors/ActorBuilder.h"
#include "platform/FrameLoop.h"
#include "story/gameplay/IRelationController.h"
#include "story/model/ActorSide.h"

namespace Code {

namespace {

bool HasPicture(const SlideCharacterModel& character)
{
    return character.id != 0 && (character.composite || !character.imagePath.isEmpty());
}

bool IsSameLayer(const SlideCharacterModel& a, const SlideCharacterModel& b, CharacterLayerEnum layer)
{
    // Two missing parts count as the same, one missing part as a difference.
    const auto *one = a.GetBodyPartByLayerOrNull(layer), *other = b.GetBodyPartByLayerOrNull(layer);
    return one && other ? one->id == other->id : one == other;
}

// Whether the person can stay where they are. Otherwise they go and come again: on another side, turned around, or in
// other clothes that the writer gives them.
bool CanStay(const SlideModel& before, const SlideModel& now)
{
    const auto &old = before.character, &next = now.character;
    const bool isPicture = !next.composite && !next.main; // another one with the same face has other clothes
    // A picture has face and clothes under one path. If the emotion changes too, a new path is put
    // down to the face and the person stays; with the same emotion it means other clothes, and
    // they go.
    const bool areClothesSame =
        isPicture ? old.emotion != next.emotion || old.imagePath == next.imagePath
                  : before.force_clothes == now.force_clothes && IsSameLayer(old, next, CharacterLayerEnum::Costume);
    return old.id == next.id && GetSide(old.pos) == GetSide(next.pos) && old.mirrored == next.mirrored &&
           areClothesSame;
}

} // namespace

SlideActors::Change SlideActors::Compare(const SlideModel& before, const SlideModel& now)
{
    using enum CharacterLayerEnum;
    const auto &old = before.character, &next = now.character;
    const auto isSame = [&](CharacterLayerEnum layer) { return IsSameLayer(old, next, layer); };
    // CanStay alone isn't enough: with another hairstyle, say, the person isn't sent away, but is
    // built anew where they stand.
    const bool isSameLook = CanStay(before, now) && old.composite == next.composite && isSame(Body) &&
                            isSame(HairStyle) && isSame(Accessory) && before.force_appearance == now.force_appearance &&
                            before.force_accessory == now.force_accessory && before.force_makeup == now.force_makeup &&
                            before.makeup_off == now.makeup_off;
    if (!isSameLook)
        return Change::Whole;
    const bool isSameMakeup = !now.force_makeup || old.makeup_id == next.makeup_id;
    const bool isSameFace =
        isSame(Emotion) && old.emotion == next.emotion && old.imagePath == next.imagePath && isSameMakeup;
    return isSameFace ? Change::None : Change::Emotion;
}

void SlideActors::RemoveOld(ActorBuilder& stage, const SlideModel& now, bool withAnimation)
{
    const bool isStaying = _shown && HasPicture(now.character) && CanStay(*_shown, now) && !now.HasBackgroundDelay;
    // Asked before RemoveActor, which changes what is on the stage.
    _isLeaving = !isStaying && withAnimation && stage.HasActor();
    if (!isStaying)
        stage.RemoveActor(withAnimation); // also whoever hasn't come yet
}

void SlideActors::Clear(ActorBuilder& stage)
{
    stage.RemoveActor(false);
    _shown = nullptr;
}

Task<> SlideActors::Show(ActorBuilder& stage, Shared<SlideModel> now, bool withAnimation, std::stop_token stop)
{
    constexpr Seconds slidingOut = 0.6s;
    // Read before the first wait, so points that change while the person is being built make the
    // next Show build them again.
    const int revision = _relations->RelationRevision();
    if (!HasPicture(now->character))
        co_return;
    auto change = _shown && stage.HasActor() ? Compare(*_shown, *now) : Change::Whole;
    // Points decide what people wear, so the slides alone can't tell that nothing has changed. A
    // person who was left half built is built again too.
    if (revision != _shownRevision || !stage.IsComplete())
        change = Change::Whole;
    if (change == Change::Emotion) {
        co_await stage.ChangeActorEmotionOnSlide(now, stop);
    } else if (change == Change::Whole) {
        if (std::exchange(_isLeaving, false))
            co_await Delay(slidingOut, stop);
        co_await stage.BuildActor({.Slide = now}, withAnimation && !stage.HasActor(), stop);
    }
    ThrowIfStopped(stop);
    // A stopped run doesn't get here, so _shown stays with the last slide that was finished.
    _shown = now;
    _shownRevision = revision;
}

} // namespace Code
