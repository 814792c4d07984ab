#pragma once

namespace Code {

// What a picture or sound in memory was loaded for. Everything in a group is released at once.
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
