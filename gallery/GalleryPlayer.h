#pragma once

#include "gallery/GalleryCards.h"
#include "gallery/GalleryOutfits.h"
#include "gallery/GalleryWindow.h"
#include "reader/StoryReading.h"

namespace Code {

// A player in the gallery, logged in at a game server: for what can only be shown with one. Everything is real but the
// window, and stays in the player's preferences and on the server.
class GalleryPlayer
{
public:
    GalleryPlayer(GalleryWindow& gallery, StoryReading::Options options);

private:
    struct Visit
    {
        Visit(GalleryWindow& gallery, const StoryReading::Options& options);

        StoryReading Reading;
        std::shared_ptr<Container> Screens; // they stand on the gallery's canvases
    };
    Task<Container*> Welcome();
    Task<> OpenStoryWidgets();
    Task<> OpenOutfits();
    Task<> OpenPreview(OutfitEntry entry, PreviewScreen::ButtonViewType button);
    Task<> OpenPeople(int storyId, int chapter, int points);
    Task<> OpenCard(int storyId, int chapter, Task<> (GalleryCards::*show)());
    // By somebody new. What is read can then be shown on these screens.
    Task<Container*> Read(int storyId, int chapter);
    Task<> Enter(Visit& visit);

    GalleryWindow& _gallery;
    const StoryReading::Options _options;
    std::optional<Visit> _player;
    std::optional<Visit> _guest; // somebody new each time, who has read up to the chapter
};

} // namespace Code
