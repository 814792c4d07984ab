#pragma once

#include "characters/PersonLayers.h"
#include "platform/Task.h"

#include <QImage>

namespace Code {

// Pictures of people, and the single ones of a story, from wherever its content comes.
class ActorSpritesStorage
{
public:
    // Null, and logged, when it can't be had.
    Task<QImage> GetSpriteByPath(QString imagePath, std::stop_token stop = {});

    // One picture out of a person's layers, as tall as it is shown (0: as tall as it was drawn). A layer that can't be
    // had is left out; null without a body. The last few are kept.
    Task<QImage> GetPerson(PersonLayers layers, int height = 0, std::stop_token stop = {});
};

} // namespace Code
