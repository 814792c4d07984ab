#pragma once

namespace Code {

class UIElement;

// The game's settings over a running story.
class IInGameSettings
{
public:
    virtual ~IInGameSettings() = default;
    virtual UIElement& Open() = 0;
};

} // namespace Code
