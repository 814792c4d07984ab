#pragma once

#include "ui/loading/SimpleLoadingScreen.h"

namespace Code {

struct OpenStory;
class IShownSlots;
class IStoryScreen;

// A part of the story screen: when the subscription changes while a story is read, its slots are loaded again behind
// the screen's own loading sign. The story goes on in the slot in which it was opened.
class StorySlotCacheLoader : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::SimpleLoadingScreen* _inGameLoadingScreen MEMBER _inGameLoadingScreen)
    QML_ELEMENT
public:
    void Construct(const OpenStory& open, IShownSlots& slotsService, IStoryScreen* story);

protected:
    void Awake() override;

private:
    Task<> OnCacheClearedAsync(std::stop_token stop);

    const OpenStory* _open = nullptr;
    IShownSlots* _slotsService = nullptr;
    IStoryScreen* _story = nullptr;
    SimpleLoadingScreen* _inGameLoadingScreen = nullptr;
    Subscription _cacheCleared;
    Routine _reload;
};

} // namespace Code
