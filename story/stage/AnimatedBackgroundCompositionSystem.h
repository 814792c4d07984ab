#pragma once

#include "platform/Routine.h"
#include "platform/Tween.h"
#include "story/stage/BackgroundLayer.h"

#include <map>

namespace Code {

// Changes the pictures of which a background's main layer is made. While the base picture stays, each of the others
// that changes fades by itself, as an item of its own; afterwards all are one picture again.
class AnimatedBackgroundCompositionSystem
{
public:
    // All pictures that a change needs. They are made on workers before anything changes on the screen.
    struct Change
    {
        BackgroundSprites Sprites;
        QImage Composed;
        std::vector<int> Fading;     // numbers of the pictures that fade; none: the change comes at once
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
