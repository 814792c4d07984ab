#pragma once

#include "platform/Routine.h"
#include "platform/Tween.h"
#include "story/stage/BackgroundLayer.h"

#include <map>

namespace Code {

// Changes the pictures of a background's main layer. Over the same base picture each that is another one fades, for as
// long as an item of its own; afterwards all are one picture again.
class AnimatedBackgroundCompositionSystem
{
public:
    // All that is seen of it, made on workers before anything changes.
    struct Change
    {
        BackgroundSprites Sprites;
        QImage Composed;
        std::vector<int> Fading;     // none: it comes at once
        std::map<int, QImage> Still; // what lies between those that fade, by its lowest layer
        bool IsFirst = false;        // there was no picture: it fades in
    };

    static std::vector<int> FindFading(const BackgroundSprites& old, const BackgroundSprites& now);
    Task<Change> Prepare(BackgroundLayer& layer, BackgroundSprites sprites, bool withAnimation, std::stop_token stop);
    // Ends a change that is still going on.
    void SetSpriteAnimated(BackgroundLayer& layer, Change change);
    std::stop_token Life() const { return _life.Token(); }

private:
    BackgroundPicture& Lay(BackgroundPicture& base, int layer);

    std::vector<std::unique_ptr<BackgroundPicture>> _laid;
    Tween _fade;
    Routine _life;
};

} // namespace Code
