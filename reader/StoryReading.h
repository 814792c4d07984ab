#pragma once

#include "core/AppSettingsConfig.h"
#include "core/ServerAddresses.h"
#include "platform/Container.h"
#include "reader/ChapterReader.h"
#include "story/model/StoryModel.h"

namespace Code {

class IGameplayService;
struct OpenStory;
class WardrobeController;

// A player without a screen: logs in as a guest and reads stories with the game's real services.
class StoryReading
{
public:
    struct Options
    {
        ServerAddresses addresses;
        QString preferences; // their file; empty: remembers for this run only
        AppSettingsConfig settings = {};
    };
    explicit StoryReading(const Options& options);
    ~StoryReading();

    // Logs in and fetches the catalogue.
    Task<> Enter();
    // Again after a change of the language.
    Task<> FetchCatalogue();
    Stories GetStoriesWithChapters();
    // The chapter that comes next, where it was left. False when it can't be played.
    Task<bool> Open(Shared<StoryModel> story);
    // After a chapter's end. False when there is no next one.
    Task<bool> OpenNext();

    // The wardrobe with what the slide asks for; the next slide may depend on what is confirmed there. False where it
    // asks for nothing.
    Task<bool> OpenWardrobe();
    WardrobeController& Wardrobe();

    ChapterReader& Chapter() { return *_reader; }
    const OpenStory& Story();
    // For everything else.
    Container& Services() { return *_story; }

private:
    IGameplayService& Gameplay();
    Task<> LogIn();
    Task<bool> Load();

    std::shared_ptr<Container> _application = Container::Create();
    std::shared_ptr<Container> _story; // the story scene's
    ChapterReader* _reader = nullptr;
};

} // namespace Code
