#pragma once

namespace Code {

// What a picture or sound in memory was loaded for. Groups are let go of together.
enum class AssetsGroups
{
    None = 0, // isn't kept
    MainMenu = 1,
    Story = 2,
    Outfits = 3,
    Stats = 4,
    Mail = 5,
    Seasons = 6
};

} // namespace Code
