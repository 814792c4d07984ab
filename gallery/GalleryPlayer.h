#pragma once

#include "story/reader/StoryReading.h"
#include "gallery/GalleryWindow.h"

namespace Code {

// A player in the gallery, logged in at a game server: for what can only be shown with one. Everything is real but the
// window, and stays in the player's preferences and on the server.
class GalleryPlayer
{
public:
    GalleryPlayer(GalleryWindow& gallery, StoryReading::Options options);

private:
    Task<> OpenStory(int storyId);
    Task<> ComeIn();

    GalleryWindow& _gallery;
    const StoryReading::Options _options;
    std::optional<StoryReading> _reading;
    std::shared_ptr<Container> _screens;
};

} // namespace Code
