#pragma once

#include "story/model/ActorSide.h"

#include <QPointF>
#include <QSizeF>

namespace Code {

struct CharacterModel;
struct SlideCharacterModel;

// Where somebody stands, in fractions: of the screen's height, and for the horizontal offset of their own width.
struct ActorWidgetParams
{
    double TopBoundaryPercent = 0.83;
    double BottomBoundaryPercent = 0;
    double HorizontalOffsetPercent = 0.15;
    double VerticalOffsetPercent = 0;

    friend bool operator==(const ActorWidgetParams&, const ActorWidgetParams&) = default;
};

struct ActorPlace
{
    ActorSide Side = ActorSide::Center;
    bool IsFlipped = false;
    ActorWidgetParams Params;
};

// `character` is what the story knows of them; null when it knows nothing: then their height on the slide counts.
ActorPlace GetPlaceOnSlide(const SlideCharacterModel& onSlide, const CharacterModel* character);
// In the middle, facing the player as drawn.
ActorPlace GetPlaceInWardrobe(const CharacterModel* character);

// The same as a rectangle on the stage, with y upwards. The pivot is the corner that stays at the anchor, whichever way
// the picture is turned.
struct ActorRect
{
    QPointF Anchor, Pivot, Position;
    QSizeF Size;
};
ActorRect GetRect(const ActorPlace& place, double stageHeight, QSizeF picture);

} // namespace Code
