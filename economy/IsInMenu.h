#pragma once

#include "platform/Scenes.h"

namespace Code {

// Neither at the login nor in a story.
inline bool IsInMenu(const IScenes& scenes)
{
    return scenes.CurrentPath() == "Scenes/MainMenuScene";
}

} // namespace Code
