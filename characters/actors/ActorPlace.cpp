/*
 * Works out where a person stands, first as fractions that don't depend on the screen, then as a
 * rectangle for a given stage and picture. The fractions come from the character's own boundaries
 * if the story has them, otherwise from the height named on the slide.
 */
#include "characters/actors/ActorPlace.h"

#include "characters/CharacterModel.h"
#include "story/model/SlideCharacter.h"

namespace Code {

namespace {

double GetTopBoundaryFromLegacyHeight(const QString& height)
{
    if (height == "short")
        return 0.71;
    return height == "tall" ? 0.91 : ActorWidgetParams().TopBoundaryPercent;
}

// Offsets are written for the side on which a person usually stands: the hero's is the left.
ActorWidgetParams GetParams(const CharacterModel& character, ActorSide side)
{
    // No upper boundary means that none was given, so the defaults hold for all four values.
    if (character.TopBoundary <= 0)
        return {};
    const auto otherSide = character.Main ? ActorSide::Right : ActorSide::Left;
    return {character.TopBoundary, character.BottomBoundary, side == otherSide ? -character.OffsetX : character.OffsetX,
        character.OffsetY};
}

ActorWidgetParams GetParams(const SlideCharacterModel& onSlide, ActorSide side)
{
    ActorWidgetParams params{.TopBoundaryPercent = GetTopBoundaryFromLegacyHeight(onSlide.height)};
    // The default offset points outwards: -0.15 on the left, 0.15 on the right.
    params.HorizontalOffsetPercent *= side == ActorSide::Center ? 0 : side == ActorSide::Right ? 1 : -1;
    return params;
}

} // namespace

ActorPlace GetPlaceOnSlide(const SlideCharacterModel& onSlide, const CharacterModel* character)
{
    const auto side = GetSide(onSlide.pos);
    return {side, onSlide.mirrored, character ? GetParams(*character, side) : GetParams(onSlide, side)};
}

ActorPlace GetPlaceInWardrobe(const CharacterModel* character)
{
    return {ActorSide::Center, false, character ? GetParams(*character, ActorSide::Center) : ActorWidgetParams()};
}

ActorRect GetRect(const ActorPlace& place, double stageHeight, QSizeF picture)
{
    const auto& params = place.Params;
    const double bottom = params.BottomBoundaryPercent * stageHeight;
    // Kept above zero, even if the boundaries are equal or reversed. The picture's own height must
    // not be zero, as the next line divides by it.
    const double height = std::max(params.TopBoundaryPercent * stageHeight - bottom, 0.01);
    const double width = height * picture.width() / picture.height();
    const double rise = std::clamp(params.VerticalOffsetPercent, -1.0, 1.0);
    // With a stage of 1000 and a person 830 high from the bottom, a rise of 0.1 gives 1000 * 0.1 =
    // 100, but -0.1 gives 830 * -0.1 = -83: downwards it is a share of the person, and the lower
    // boundary isn't counted.
    const double y = rise < 0 ? height * rise : bottom + (height + std::abs(stageHeight - height)) * rise;

    const double anchor = place.Side == ActorSide::Center ? 0.5 : place.Side == ActorSide::Right ? 1 : 0;
    // Mirroring turns the picture about its pivot, so the pivot changes sides to keep the picture
    // on the same side of the anchor.
    const double pivot = place.IsFlipped ? 1 - anchor : anchor;
    const double x = place.Side == ActorSide::Center ? 0 : params.HorizontalOffsetPercent * width;
    return {{anchor, 0}, {pivot, 0}, {x, y}, {width, height}};
}

} // namespace Code
